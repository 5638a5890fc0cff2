import { openAsBlob } from "node:fs";
import { stat } from "node:fs/promises";
import { extname, isAbsolute } from "node:path";
import type { CustomScheme } from "electron";
import { getLocalMediaPath } from "#bridge/localMedia";

export const localMediaScheme: CustomScheme = {
  scheme: "local-media",
  privileges: { standard: true, secure: true, supportFetchAPI: true, stream: true },
};

const mediaTypes: Record<string, string> = {
  ".gif": "image/gif",
  ".jpeg": "image/jpeg",
  ".jpg": "image/jpeg",
  ".m4a": "audio/mp4",
  ".mp3": "audio/mpeg",
  ".mp4": "video/mp4",
  ".ogg": "audio/ogg",
  ".pdf": "application/pdf",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".wav": "audio/wav",
  ".webm": "video/webm",
  ".webp": "image/webp",
};

export interface ByteRange {
  start: number;
  /** The first byte that no longer belongs to it. */
  end: number;
}

/** The one range that a request asks for; null for the whole file, "outside" when the file is too short. */
function requestedRange(header: string | null, size: number): ByteRange | "outside" | null {
  const [, first, last] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? [];
  if (!first && !last) return null;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(size, Number(last) + 1) : size;
  return start < end ? { start, end } : "outside";
}

/** Answers a `local-media` address with its file, in part when asked: a player seeks by byte ranges. */
export async function serveLocalMedia(request: Request): Promise<Response> {
  const path = getLocalMediaPath(request.url);
  const file = path && isAbsolute(path) ? await stat(path).catch(() => null) : null;
  if (!path || !file?.isFile()) return new Response(null, { status: 404 });

  const range = requestedRange(request.headers.get("range"), file.size);
  if (range === "outside") {
    return new Response(null, { status: 416, headers: { "content-range": `bytes */${file.size}` } });
  }
  const { start, end } = range ?? { start: 0, end: file.size };
  const headers = new Headers({
    "accept-ranges": "bytes",
    "content-length": String(end - start),
    "content-type": mediaTypes[extname(path).toLowerCase()] ?? "application/octet-stream",
  });
  if (range) headers.set("content-range", `bytes ${start}-${end - 1}/${file.size}`);
  const content = await openAsBlob(path);
  return new Response(content.slice(start, end), { status: range ? 206 : 200, headers });
}
