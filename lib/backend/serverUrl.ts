import { trimmedText } from "../values";

/** The form to which every path of the server is appended. */
export function normalizeServerUrl(url: string | null | undefined): string {
  return trimmedText(url).replace(/\/+$/, "");
}

/** Whether an address leads to the server: scheme, host and port decide. */
export function isOnServer(address: string, serverUrl: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(serverUrl)) return false;
  const [target, server] = [new URL(address), new URL(serverUrl)];
  return target.protocol === server.protocol && target.host === server.host;
}
