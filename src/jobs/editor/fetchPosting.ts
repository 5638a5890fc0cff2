import { desktopBridge } from "#client/backend/environment";

const PASTE_IT = "Paste the description below.";

/** The text of a posting, read by the desktop application: pages do not let other pages read them. */
export async function fetchJobPostingText(url: string): Promise<string> {
  const { fetchJobText } = desktopBridge();
  if (!fetchJobText) throw new Error(`Fetching a posting needs the desktop application. ${PASTE_IT}`);
  return fetchJobText(url.trim());
}

/** The reader speaks in sentences where it knows what is wrong. What the network says is for nobody. */
export function fetchFailureText(error: unknown): string {
  const message = error instanceof Error ? error.message.trim() : "";
  if (!message) return "Fetch failed.";
  if (message.endsWith(".")) return message;
  const status = /^HTTP \d+$/.test(message) ? ` (${message})` : "";
  return `That page could not be read${status}. Check the link, or paste the description below.`;
}
