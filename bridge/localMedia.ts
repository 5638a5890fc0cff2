const LOCAL_MEDIA_PREFIX = "local-media://file/";

/** The address under which a page can show or play a local file; "" without a path. */
export function getLocalMediaUrl(path: string): string {
  const trimmed = typeof path === "string" ? path.trim() : "";
  return trimmed && LOCAL_MEDIA_PREFIX + encodeURIComponent(trimmed.replaceAll("\\", "/"));
}

/** The path behind such an address; null for any other address. */
export function getLocalMediaPath(url: string): string | null {
  if (!url.startsWith(LOCAL_MEDIA_PREFIX)) return null;
  try {
    return decodeURIComponent(url.slice(LOCAL_MEDIA_PREFIX.length));
  } catch {
    return null;
  }
}
