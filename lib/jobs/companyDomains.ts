import { searchable } from "../plainLetters";
import { ownEntry, trimmedText } from "../values";

/** Job boards and hiring services: postings live there, so their logos are never a company's own. */
export const JOB_BOARD_HOSTS: readonly string[] = [
  "greenhouse.io",
  "lever.co",
  "jobs.lever.co",
  "ashbyhq.com",
  "myworkdayjobs.com",
  "smartrecruiters.com",
  "bamboohr.com",
  "icims.com",
  "jobvite.com",
  "workable.com",
  "breezy.hr",
  "recruitee.com",
  "teamtailor.com",
  "applytojob.com",
];

export const PLACEHOLDER_DOMAINS: readonly string[] = [
  "unknown",
  "unknown.com",
  "localhost",
  "example.com",
  "example.org",
];

export const COMPANY_LEGAL_SUFFIX_RE =
  /\b(?:inc|incorporated|l\.?l\.?c|ltd|limited|corp|corporation|co|company|gmbh|plc|sa|ag|bv|nv|se|pty|pvt)\b/gi;

/** Words at the end of a company's name that its domain usually leaves out. */
const GENERIC_LAST_WORDS = new Set([
  "business",
  "services",
  "service",
  "solutions",
  "group",
  "holdings",
  "global",
  "international",
  "technologies",
  "technology",
]);

/** How many pixels to ask for, by the size at which a logo is shown. */
export const LOGO_SIZE_PX = { xs: 32, sm: 40, input: 56, brand: 44, md: 128 } as const;
export type LogoSize = keyof typeof LOGO_SIZE_PX;

/** Logo services answer an unknown company with a dot or a blank pixel. */
export const TINY_IMAGE_MAX_PX = 16;

const MAX_DOMAIN_LENGTH = 253;
const DOMAIN = /^[a-z0-9][a-z0-9.-]*\.[a-z]{2,}$/;

interface CompanyHints {
  company?: string;
  domain?: string;
}

function withoutWww(host: string): string {
  return host
    .trim()
    .toLowerCase()
    .replace(/^www\./, "");
}

export function isJobBoardHost(host: string): boolean {
  const name = withoutWww(host);
  return JOB_BOARD_HOSTS.some((board) => name === board || name.endsWith(`.${board}`));
}

export function isValidCompanyDomain(text: string): boolean {
  const name = withoutWww(text);
  return (
    name.length <= MAX_DOMAIN_LENGTH &&
    DOMAIN.test(name) &&
    !PLACEHOLDER_DOMAINS.includes(name) &&
    !/^\d+\.com$/.test(name)
  );
}

/** The domain in lower case when it can be a company's own. */
export function usableCompanyDomain(text: string | null | undefined): string | null {
  const domain = trimmedText(text).toLowerCase();
  return isValidCompanyDomain(domain) && !isJobBoardHost(domain) ? domain : null;
}

/** A company's likely domain, from its web address or its name. */
export function guessCompanyDomain(nameOrAddress: string): string | null {
  const address = nameOrAddress
    .trim()
    .toLowerCase()
    .replace(/^https?:\/\//, "")
    .replace(/^www\./, "")
    .replace(/[/?#].*$/s, "")
    .trim();
  if (DOMAIN.test(address)) return address;

  // "Müller" is muller, and not m.
  const words = searchable(nameOrAddress.replace(COMPANY_LEGAL_SUFFIX_RE, " "))
    .replace(/[^a-z0-9-]+/g, " ")
    .trim()
    .split(" ");
  while (words.length > 1 && GENERIC_LAST_WORDS.has(words[words.length - 1]!)) words.pop();
  const name = words[0]!.replaceAll("-", "");
  const domain = `${name}.com`;
  return name && domain.length <= MAX_DOMAIN_LENGTH ? domain : null;
}

/** The domain whose logo to show where a wrong guess does little harm. */
export function guessLogoDomain({ company, domain }: CompanyHints): string | null {
  return usableCompanyDomain(domain) ?? guessCompanyDomain(company ?? "");
}

/** The same for job rows, where a guess must not show a job board's logo. */
export function resolveCompanyDomain(hints: CompanyHints): string | null {
  return usableCompanyDomain(guessLogoDomain(hints));
}

/** The domain known for a row: its own, the stored row's, or the one found for it since. */
export function resolveRowCompanyDomain(
  row: { rowId: string; companyDomain?: string },
  domainOverrides: Readonly<Record<string, string>>,
  storedRows: Readonly<Record<string, { companyDomain?: string }>>,
): string | null {
  return (
    usableCompanyDomain(row.companyDomain) ??
    usableCompanyDomain(ownEntry(storedRows, row.rowId)?.companyDomain) ??
    usableCompanyDomain(ownEntry(domainOverrides, row.rowId))
  );
}

/** Settings of the public service that draws a company's logo for its domain. */
export interface LogoService {
  baseUrl: string;
  /** Publishable; without one the service is not asked. */
  token: string;
}

export function logoServiceUrls(
  { size = "md", ...hints }: CompanyHints & { size?: LogoSize },
  service: LogoService,
): string[] {
  const domain = trimmedText(hints.domain) || guessLogoDomain(hints);
  if (!domain || !isValidCompanyDomain(domain) || !service.token) return [];
  const query = new URLSearchParams({
    token: service.token,
    size: String(LOGO_SIZE_PX[size]),
    format: "png",
    fallback: "404",
  });
  return [`${service.baseUrl}/${encodeURIComponent(domain)}?${query}`];
}

export function isTinyImage(naturalWidth: number, naturalHeight: number): boolean {
  const isTiny = (pixels: number) => pixels > 0 && pixels <= TINY_IMAGE_MAX_PX;
  return isTiny(naturalWidth) && isTiny(naturalHeight);
}

/** The letter that stands in for a missing logo. */
export function companyInitial(name: string): string {
  const [initial] = name
    .trim()
    .replace(/^the\s+/i, "")
    .match(/[a-z0-9]/i) ?? ["?"];
  return initial.toUpperCase();
}
