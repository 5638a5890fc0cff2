import { useState } from "react";
import { downloadFile } from "#client/backend/callServer";
import { LOGO_SERVICE } from "#client/backend/environment";
import { companyLogoCacheKey, loadCachedImageUrl } from "#client/imageCache";
import { companyInitialColor } from "#client/jobs/colors";
import { apiErrorStatus } from "#lib/backend/errors";
import {
  companyInitial,
  guessLogoDomain,
  isTinyImage,
  isValidCompanyDomain,
  type LogoSize,
  logoServiceUrls,
  resolveCompanyDomain,
} from "#lib/jobs/companyDomains";
import { useCachedImage } from "../avatars/avatarImages";
import { classNames } from "../classNames";

const SIZE_CLASSES: Readonly<Record<LogoSize, string>> = {
  xs: "size-6 rounded-[7px] text-[12px]",
  sm: "size-6.5 rounded-[7px] text-[13px]",
  brand: "size-7 rounded-[8px] text-[14px]",
  input: "size-8 rounded-[9px] text-[15px]",
  md: "size-12 rounded-[13px] text-l",
};

/** When the server said that it has no logo. Each page of jobs would ask it again for most companies. */
const knownMissing = new Map<string, number>();
const ASK_AGAIN_MS = 10 * 60_000;

/** The local address of the logo that the server has; null when it has none. */
export async function loadBackendCompanyLogo(serverUrl: string, domain: string): Promise<string | null> {
  if (!serverUrl.trim() || !isValidCompanyDomain(domain)) return null;
  const name = domain.trim().toLowerCase();
  const key = companyLogoCacheKey(serverUrl, name);
  if (Date.now() - (knownMissing.get(key) ?? 0) < ASK_AGAIN_MS) return null;
  return loadCachedImageUrl(key, async () => {
    try {
      const address = "GET /api/companies/logo/:domain";
      const { arrayBuffer, mimeType } = await downloadFile({ serverUrl }, address, { domain: name });
      return new Blob([arrayBuffer], { type: mimeType });
    } catch (error) {
      if (apiErrorStatus(error) === 404) knownMissing.set(key, Date.now());
      throw error;
    }
  });
}

interface CompanyTile {
  company: string;
  size?: LogoSize;
  /** Over the size's own box. */
  className?: string;
}

/** Stands in for a missing logo, in a colour that the name always gets. */
export function CompanyInitialBadge({ company, size = "md", className }: CompanyTile) {
  const name = company.trim();
  return (
    <span
      aria-hidden={!name || undefined}
      data-tooltip={name || undefined}
      style={{ background: companyInitialColor(name) }}
      className={classNames(
        "inline-grid shrink-0 select-none place-items-center font-bold text-on-tile leading-none",
        SIZE_CLASSES[size],
        className,
      )}
    >
      {companyInitial(name)}
    </span>
  );
}

interface CompanyLogoProps extends Omit<CompanyTile, "company"> {
  company?: string;
  /** Where it is known; else it is guessed from the name. */
  domain?: string;
  serverUrl: string;
  /** For jobs, where a guess must not lead to the logo of a job board. */
  jobRowDomainOnly?: boolean;
}

export function CompanyLogo({
  company = "",
  domain,
  serverUrl,
  jobRowDomainOnly = false,
  ...tile
}: CompanyLogoProps) {
  const chooseDomain = jobRowDomainOnly ? resolveCompanyDomain : guessLogoDomain;
  const chosen = chooseDomain({ company, domain }) ?? "";
  const logoDomain = isValidCompanyDomain(chosen) ? chosen : "";
  const logoKey = serverUrl.trim() && logoDomain && companyLogoCacheKey(serverUrl, logoDomain);
  // For another company all is tried anew.
  return (
    <LogoPicture
      key={logoKey || logoDomain}
      company={company}
      domain={logoDomain}
      logoKey={logoKey}
      serverUrl={serverUrl}
      {...tile}
    />
  );
}

interface LogoPictureProps extends CompanyTile {
  domain: string;
  logoKey: string;
  serverUrl: string;
}

function LogoPicture({ company, domain, logoKey, serverUrl, size = "md", className }: LogoPictureProps) {
  const { avatarUrl: serverLogo } = useCachedImage(logoKey, () => loadBackendCompanyLogo(serverUrl, domain));
  const [failed, setFailed] = useState<readonly string[]>([]);
  const source = [serverLogo, ...logoServiceUrls({ domain, size }, LOGO_SERVICE)].find(
    (address) => address && !failed.includes(address),
  );
  if (!source) return <CompanyInitialBadge company={company} size={size} className={className} />;

  const tryNext = () => setFailed((addresses) => [...addresses, source]);
  return (
    <img
      key={source}
      src={source}
      alt=""
      loading="lazy"
      decoding="async"
      onError={tryNext}
      onLoad={({ currentTarget: logo }) => {
        if (isTinyImage(logo.naturalWidth, logo.naturalHeight)) tryNext();
        // Without a word to React, which would draw again for each logo of a table.
        else logo.style.background = "";
      }}
      // A transparent logo lies on white, which would flash where none is drawn yet.
      style={{ background: companyInitialColor(company.trim()) }}
      className={classNames("shrink-0 bg-on-tile object-contain", SIZE_CLASSES[size], className)}
    />
  );
}
