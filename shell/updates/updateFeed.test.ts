import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it } from "vitest";
import { type FeedPlaces, resolveUpdateFeedUrl } from "./updateFeed";

const resourcesDir = mkdtempSync(join(tmpdir(), "kestrova-feed-"));
writeFileSync(join(resourcesDir, "app-update.yml"), "provider: generic\nurl: https://installed.example/ \n");
afterAll(() => rmSync(resourcesDir, { recursive: true }));

const INVALID = "Invalid update feed URL. Use https://host/path/to/release-folder.";
const environment = { UPDATE_FEED_URL: "https://set.example/app" };

it.each<[from: string, places: Partial<FeedPlaces>, request: object, result: string]>([
  ["the request", { environment }, { feedUrl: " https://a.example/mac// " }, "https://a.example/win"],
  ["the request", {}, { feedUrl: "https://a.example/?key=1" }, "https://a.example/win?key=1"],
  ["the request", {}, { feedUrl: "https://a.example/Win" }, "https://a.example/Win/win"],
  ["the request", { environment }, { feedUrl: "a.example/win" }, INVALID],
  ["the request", { environment }, { feedUrl: 7 }, "Invalid update feed URL."],
  ["the environment", { environment, platform: "linux" }, { feedUrl: " " }, "https://set.example/app/linux"],
  [
    "the second variable",
    { environment: { UPDATE_FEED_URL: "", KESTROVA_UPDATE_FEED_URL: "http://b.example" } },
    {},
    "http://b.example/win",
  ],
  [
    "the installation, as the first variable hides the second",
    {
      environment: { UPDATE_FEED_URL: "ftp://c", KESTROVA_UPDATE_FEED_URL: "http://b.example" },
      resourcesDir,
    },
    {},
    "https://installed.example/win",
  ],
  ["the stored server", {}, {}, "https://stored.example/releases"],
  [
    "the named server",
    {},
    { syncServerUrl: "https://d.example/x/Releases/" },
    "https://d.example/x/Releases",
  ],
  [
    "a server on this machine",
    {},
    { syncServerUrl: "http://127.0.0.1:8787" },
    "http://127.0.0.1:8787/releases",
  ],
  [
    "no server that others can pose as",
    {},
    { syncServerUrl: "http://d.example" },
    "Update feed is not configured.",
  ],
  ["the named server", {}, { syncServerUrl: 7 }, "Invalid Sync Service URL from settings."],
  ["nowhere", { readPersistedSyncServerUrl: () => "" }, {}, "Update feed is not configured."],
])("the feed comes from %s", (_from, places, request, result) => {
  const standard: FeedPlaces = {
    environment: {},
    platform: "win32",
    readPersistedSyncServerUrl: () => "https://stored.example/",
  };
  const { feedUrl, error } = resolveUpdateFeedUrl({ ...standard, ...places }, request);
  expect(feedUrl ?? error).toContain(result);
});
