/**
 * Pictures that only the signed-in user may fetch, which an image element cannot do. Each is loaded once, held in
 * memory for the window's life, and kept on disk for the next start. Its key carries its version: a changed picture
 * has a new key, and the old file is no longer asked for.
 */

import { normalizeServerUrl } from "#lib/backend/serverUrl";
import { trimmedText } from "#lib/values";
import { desktopBridge } from "./backend/environment";
import { authorizationFor, getAuthSession } from "./backend/session";

// Keys

type Time = number | null | undefined;
type Text = string | null | undefined;

/** Without a time the address tells versions apart: its length and both ends, since it may be a whole picture. */
export function avatarVersionTag(updatedAt: Time, source?: Text): string {
  if (updatedAt && updatedAt > 0) return String(updatedAt);
  const address = trimmedText(source);
  return address ? `src:${address.length}:${address.slice(0, 24)}:${address.slice(-12)}` : "0";
}

export const ownAvatarCacheKey = (clientId: Text, updatedAt: Time) =>
  `auth:${trimmedText(clientId) || "self"}:${avatarVersionTag(updatedAt)}`;

export const memberAvatarCacheKey = (orgId: string, clientId: string, updatedAt: Time) =>
  `member:${orgId.trim()}:${clientId.trim()}:${avatarVersionTag(updatedAt)}`;

export const groupAvatarCacheKey = (orgId: string, updatedAt: Time, avatarUrl: Text) =>
  `group:${orgId.trim()}:${avatarVersionTag(updatedAt, avatarUrl)}`;

export const companyLogoCacheKey = (serverUrl: string, domain: string) =>
  `company:v3:${normalizeServerUrl(serverUrl)}:${domain.trim().toLowerCase()}`;

// Memory

const imageUrlCache = new Map<string, string>();
const imageLoadsInFlight = new Map<string, Promise<string | null>>();

/** Never loads. */
export function getCachedImageUrl(key: string): string | null {
  return imageUrlCache.get(key.trim()) ?? null;
}

/** The picture's local address; null when it cannot be had now. Who asks while it loads shares the load. */
export async function loadCachedImageUrl(key: string, loader: () => Promise<Blob>): Promise<string | null> {
  const name = key.trim();
  if (!name) return null;
  const known = imageUrlCache.get(name) ?? imageLoadsInFlight.get(name);
  if (known !== undefined) return known;
  const load = loadImage(name, loader)
    .catch(() => null)
    .finally(() => imageLoadsInFlight.delete(name));
  imageLoadsInFlight.set(name, load);
  return load;
}

async function loadImage(key: string, loader: () => Promise<Blob>): Promise<string> {
  let image = await readCachedImageFromDisk(key);
  if (!image) {
    image = await loader();
    // The next start may fetch it again; this one need not wait.
    saveImageBlob(key, image).catch(() => {});
  }
  const url = URL.createObjectURL(image);
  imageUrlCache.set(key, url);
  return url;
}

export async function loadCachedImageFromUrl(key: string, address: Text): Promise<string | null> {
  const known = getCachedImageUrl(key);
  if (known || !trimmedText(address)) return known;
  return loadCachedImageUrl(key, () => fetchAvatarBlob(address));
}

const GROUP_PICTURE = /^https?:\/\/[^/]+(\/api\/groups\/[^/]+\/avatar(?:\?.*)?)$/;

/** A server behind a proxy doesn't know the address that the window has for it. */
function atOwnServer(url: string): string {
  const [, path] = GROUP_PICTURE.exec(url) ?? [];
  const session = getAuthSession();
  return path && session ? normalizeServerUrl(session.serverUrl) + path : url;
}

/** A picture may lie anywhere, so the token goes along to the session's own server alone. */
export async function fetchAvatarBlob(address: Text): Promise<Blob> {
  const url = atOwnServer(trimmedText(address));
  if (!url) throw new Error("Empty avatar source.");
  const response = await fetch(url, { headers: authorizationFor(url) });
  if (!response.ok) throw new Error(`Avatar fetch failed (${response.status}).`);
  return response.blob();
}

// Disk. Each step may fail, or have no desktop to ask: the picture then comes over the network.

const TYPES_BY_EXTENSION = { jpg: "image/jpeg", png: "image/png", webp: "image/webp", gif: "image/gif" };
type Extension = keyof typeof TYPES_BY_EXTENSION;
const EXTENSIONS = Object.keys(TYPES_BY_EXTENSION) as Extension[];

export function imageExtensionForType(type: string): Extension {
  return EXTENSIONS.find((extension) => type.includes(extension)) ?? "jpg";
}

/** Not every system takes a colon in a file's name. No other character turns into a dot, so keys stay apart. */
export function sanitizeCacheKey(key: string): string {
  return key.replaceAll(":", ".").replace(/[^\w.-]+/g, "_");
}

let cacheDirectory: Promise<string | null> | undefined;

function imageCacheDir(): Promise<string | null> {
  cacheDirectory ??= findCacheDirectory().catch(() => null);
  return cacheDirectory;
}

async function findCacheDirectory(): Promise<string | null> {
  const resumes = await desktopBridge().getResumesDir?.();
  const dataDirectory = resumes?.replaceAll("\\", "/").replace(/\/resumes\/?$/i, "");
  return dataDirectory ? `${dataDirectory}/kestrova/avatar-cache` : null;
}

async function imageCachePath(key: string, extension: Extension): Promise<string | null> {
  const directory = await imageCacheDir();
  return directory && `${directory}/${sanitizeCacheKey(key)}.${extension}`;
}

async function readCachedImageBlob(path: string, type: string): Promise<Blob | null> {
  const { fileExists, readFile } = desktopBridge();
  if (!readFile || !(await fileExists?.(path))) return null;
  return new Blob([new Uint8Array(await readFile(path))], { type });
}

async function readCachedImageFromDisk(key: string): Promise<Blob | null> {
  for (const extension of EXTENSIONS) {
    const path = await imageCachePath(key, extension);
    // After a failure it may still lie there in another format.
    const image = path && (await readCachedImageBlob(path, TYPES_BY_EXTENSION[extension]).catch(() => null));
    if (image) return image;
  }
  return null;
}

async function saveImageBlob(key: string, image: Blob): Promise<void> {
  const path = await imageCachePath(key, imageExtensionForType(image.type));
  if (path) await desktopBridge().saveBlob?.(await image.arrayBuffer(), path);
}
