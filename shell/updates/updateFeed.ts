import { readFileSync } from "node:fs";
import { join } from "node:path";
import { asRecord, trimmedText } from "#lib/values";

/** Where an address for the release feed may be written down. */
export interface FeedPlaces {
  environment: NodeJS.ProcessEnv;
  platform: NodeJS.Platform;
  resourcesDir?: string;
  readPersistedSyncServerUrl: () => string;
}

export type FeedResolution = { feedUrl: string; error?: never } | { feedUrl?: never; error: string };

/** The folder of a feed that holds the releases for a system. */
const PLATFORM_RELEASE_FOLDER: Partial<Record<NodeJS.Platform, string>> = {
  win32: "win",
  darwin: "mac",
  linux: "linux",
};

const withoutTrailingSlashes = (text: string) => text.replace(/\/+$/, "");

/** The address when it is one of the web; undefined for anything else. */
function normalizeUpdateFeedUrl(raw: unknown, { appendReleasesSuffix = false } = {}): string | undefined {
  const address = withoutTrailingSlashes(trimmedText(raw));
  if (!/^https?:/i.test(address) || !URL.canParse(address)) return undefined;
  const hasSuffix = /\/releases\/*$/i.test(new URL(address).pathname);
  return appendReleasesSuffix && !hasSuffix ? `${address}/releases` : address;
}

/** The address of the system's own folder in the feed. */
function applyPlatformReleaseFolder(feedUrl: string, platform: NodeJS.Platform): string {
  const url = new URL(feedUrl);
  const segments = url.pathname.split("/").filter(Boolean);
  if (["win", "mac", "linux"].includes(segments.at(-1) ?? "")) segments.pop();
  url.pathname = [...segments, PLATFORM_RELEASE_FOLDER[platform] ?? "win"].join("/");
  return withoutTrailingSlashes(url.href);
}

/** The feed that the installer left behind. */
function readPublishFeedFromAppUpdateYml(resourcesDir: string | undefined): string | undefined {
  if (!resourcesDir) return undefined;
  try {
    const text = readFileSync(join(resourcesDir, "app-update.yml"), "utf8");
    return normalizeUpdateFeedUrl(text.match(/^url:(.*)$/m)?.[1]);
  } catch {
    return undefined;
  }
}

/** What comes from there is installed, and over plain HTTP whoever is on the way could put something else in its place. */
function isSafeSource(address: string): boolean {
  const { protocol, hostname } = new URL(address);
  return protocol === "https:" || /^(localhost|127(\.\d+){3}|\[::1\])$/i.test(hostname);
}

const isGiven = (value: unknown) => value !== undefined && value !== null;

/** The feed to ask for updates: the one in the request, else the first that is written down anywhere. */
export function resolveUpdateFeedUrl(places: FeedPlaces, request: unknown = {}): FeedResolution {
  const { environment, platform, resourcesDir, readPersistedSyncServerUrl } = places;
  const { feedUrl, syncServerUrl } = asRecord(request);
  if (isGiven(feedUrl) && typeof feedUrl !== "string") return { error: "Invalid update feed URL." };
  if (trimmedText(feedUrl)) {
    const explicit = normalizeUpdateFeedUrl(feedUrl);
    return explicit
      ? { feedUrl: applyPlatformReleaseFolder(explicit, platform) }
      : { error: "Invalid update feed URL. Use https://host/path/to/release-folder." };
  }

  const published =
    normalizeUpdateFeedUrl(environment.UPDATE_FEED_URL || environment.KESTROVA_UPDATE_FEED_URL) ??
    readPublishFeedFromAppUpdateYml(resourcesDir);
  if (published) return { feedUrl: applyPlatformReleaseFolder(published, platform) };

  if (isGiven(syncServerUrl) && typeof syncServerUrl !== "string") {
    return { error: "Invalid Sync Service URL from settings." };
  }
  // The server keeps the releases of one system only, in a folder of its own.
  const served = normalizeUpdateFeedUrl(trimmedText(syncServerUrl) || readPersistedSyncServerUrl(), {
    appendReleasesSuffix: true,
  });
  return served && isSafeSource(served)
    ? { feedUrl: served }
    : {
        error:
          "Update feed is not configured. Set UPDATE_FEED_URL for S3/CloudFront releases, or configure Backend URL for legacy server-hosted updates.",
      };
}
