/** The address that somebody typed or pasted, with its "https://" or without; null for what is none. */
export function readWebAddress(typed: string): URL | null {
  const text = typed.trim();
  const address = /^https?:\/\//i.test(text) ? text : `https://${text}`;
  return text && URL.canParse(address) ? new URL(address) : null;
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
