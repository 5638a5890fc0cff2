import type { CompanyApi, CompanyLogoApi } from "#lib/api/companies";
import {
  isValidCompanyDomain,
  type LogoService,
  logoServiceUrls,
  usableCompanyDomain,
} from "#lib/jobs/companyDomains";
import { trimmedText } from "#lib/values";
import { fileTypeOf, isShowable, sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import type { StoredFile } from "../../frame/store";
import { EMPLOYERS } from "./employers";

const MOST_RESULTS = 8;
const LOGO_TIMEOUT_MS = 5000;

export const logoFileId = (domain: string) => `logo:${domain}`;

export function companyRoutes(server: Server): void {
  const { routes, data, files, settings, write } = server;

  /** Those that the workspace knows from its jobs come before the well-known ones. */
  routes.member<CompanyApi>({
    "GET /api/companies/search": ({ member, query }) => {
      const search = trimmedText(query.q).toLowerCase();
      const named = new Map<string, string>();
      for (const { companyName, companyDomain } of data.jobs.held(member.orgId).values())
        if (companyName && companyDomain) named.set(companyDomain, companyName);
      const domains = new Map<string, string>();
      for (const [text, name] of named) {
        const domain = usableCompanyDomain(text);
        if (domain) domains.set(domain, name);
      }
      for (const [name, domain] of EMPLOYERS) if (!domains.has(domain)) domains.set(domain, name);
      const beginsSo = (text: string) => text.toLowerCase().startsWith(search);
      const results = Array.from(domains, ([domain, name]) => ({ name, domain }))
        .filter(({ name, domain }) => [...name.split(/\s+/), name, domain].some(beginsSo))
        .sort((a, b) => Number(beginsSo(b.name)) - Number(beginsSo(a.name)));
      return { results: search ? results.slice(0, MOST_RESULTS) : [] };
    },
  });

  routes.account<CompanyLogoApi>(
    {
      "GET /api/companies/logo/:domain": async ({ params, reply }) => {
        const domain = params.domain.toLowerCase();
        if (!isValidCompanyDomain(domain)) throw refuse(404, "There is no logo for this name.");
        const id = logoFileId(domain);
        const kept = files.open(id);
        const logo = !kept && settings.logoService && (await fetchLogo(domain, settings.logoService));
        if (logo) write(() => files.put(id, logo));
        return sendFile(reply, kept ?? files.open(id));
      },
    },
    { "GET /api/companies/logo/:domain": { waits: true } },
  );
}

/** Undefined when the service has none, or cannot be reached: the window then draws the company's initial. */
async function fetchLogo(domain: string, service: LogoService): Promise<StoredFile | undefined> {
  try {
    const [url = ""] = logoServiceUrls({ domain }, service);
    const answer = await fetch(url, { signal: AbortSignal.timeout(LOGO_TIMEOUT_MS) });
    const bytes = Buffer.from(await answer.arrayBuffer());
    const type = answer.ok ? fileTypeOf(bytes) : undefined;
    return type && isShowable({ type, bytes }) ? { type, name: domain, bytes } : undefined;
  } catch {
    return undefined;
  }
}
