import { desktopBridge } from "./backend/environment";

/** Opens an address in the system's browser. Fails with the reason when the system refuses. */
export async function openExternalLink(address: string): Promise<void> {
  const url = address.trim();
  if (!url) return;
  const { openExternal } = desktopBridge();
  if (openExternal) await openExternal(url);
  else window.open(url, "_blank", "noopener,noreferrer");
}
