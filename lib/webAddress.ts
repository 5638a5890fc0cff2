/** Browsers take blanks and more in a host's name, where Node does not. No name of the web has them. */
const HOST = /^(?:[\w.-]+|\[[\da-f:.]+\])$/i;

/** The address that somebody typed or pasted, with its "https://" or without; null for what is none. */
export function readWebAddress(typed: string): URL | null {
  const text = typed.trim();
  const address = /^https?:\/\//i.test(text) ? text : `https://${text}`;
  const url = text && URL.canParse(address) ? new URL(address) : null;
  return url && HOST.test(url.hostname) ? url : null;
}

/** The same address gives the same key, however it was written. */
export function normalizeLinkForCompare(address: string): string {
  return address
    .trim()
    .toLowerCase()
    .replace(/^https?:\/\//, "")
    .replace(/^www\./, "")
    .replace(/\/$/, "");
}
