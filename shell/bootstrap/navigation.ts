/** What becomes of a page's wish to go to another address. */
export type NavigationRule = "proceed" | "browser" | "refuse";

function parseAddress(address: string): URL | null {
  return URL.canParse(address) ? new URL(address) : null;
}

export function isWebAddress(address: string): boolean {
  return ["http:", "https:"].includes(parseAddress(address)?.protocol ?? "");
}

/** A document of this machine or of the page's own making; it would open beside a bridge that reads and writes files. */
function isLocalDocument(address: URL | null): boolean {
  return ["file:", "local-media:", "blob:", "data:"].includes(address?.protocol ?? "");
}

function isSameDocument(one: URL | null, other: URL | null): boolean {
  return one?.protocol === other?.protocol && one?.host === other?.host && one?.pathname === other?.pathname;
}

export function ruleForNavigation(current: string, target: string): NavigationRule {
  if (!current || !target) return "proceed";
  const from = parseAddress(current);
  const to = parseAddress(target);
  const sameOrigin = from !== null && from.origin === to?.origin;
  if (!sameOrigin && /^https?:\/\//.test(target)) return "browser";
  return isLocalDocument(to) && !isSameDocument(from, to) ? "refuse" : "proceed";
}
