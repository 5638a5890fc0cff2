import { ATS_PLATFORMS, type AtsPlatform } from "../../records/ats";
import type { JobRow } from "../../records/jobs";
import { readWebAddress } from "../../webAddress";

/** In the order in which the job table offers them. */
export const atsPlatforms = ATS_PLATFORMS;

/** What a posting's host and path hold when one of these services shows it. The first that fits wins. */
const atsPlatformUrlPatterns: readonly [platform: AtsPlatform, page: RegExp][] = [
  ["Ashby", /ashbyhq\.com/i],
  ["Lever", /jobs\.lever\.co|[a-z0-9-]\.lever\.co\//i],
  ["Greenhouse", /boards\.greenhouse\.io|greenhouse\.io\/.{0,500}\/jobs/i],
  ["Workday", /myworkdayjobs\.com/i],
  ["Rippling", /(?:ats|jobs)\.rippling\.com|rippling\.com\/careers/i],
  ["Workable", /apply\.workable\.com|[a-z0-9-]\.workable\.com\//i],
  ["iCIMS", /[a-z0-9-]\.icims\.com/i],
];

export function atsPlatformLabel(platform: AtsPlatform): string {
  return platform === "Others" ? "Other / unknown" : platform;
}

export function matchAtsPlatformName(text: string): AtsPlatform | undefined {
  const name = text.trim().toLowerCase();
  return atsPlatforms.find((platform) => platform.toLowerCase() === name);
}

export function detectAtsPlatformFromUrl(text: string): AtsPlatform {
  const url = readWebAddress(text);
  const page = url ? url.hostname + url.pathname : text;
  return atsPlatformUrlPatterns.find(([, pattern]) => pattern.test(page))?.[0] ?? "Others";
}

/** The platform a row names, else the one that its link gives away. */
export function resolveJobPlatform(row: Partial<Pick<JobRow, "jobPlatform" | "url">>): AtsPlatform {
  return matchAtsPlatformName(row.jobPlatform ?? "") ?? detectAtsPlatformFromUrl(row.url ?? "");
}
