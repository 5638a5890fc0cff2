/*
 * Exercises the picture cache from its keys down to its disk files, along with the checks on an
 * avatar file. A start of the page is played by loading the cache module afresh, while the map
 * behind testDisk lives on as the disk. Each test that loads or fetches opens its test window
 * first, because the cache asks that window's bridge and session while it works.
 */
import { expect, it, vi } from "vitest";
import { AVATAR_MAX_BYTES, ownAvatarUrl, validateAvatarFile } from "./avatars";
import { openTestWindow, signInAt, startOddServer } from "./backend/testWindow";
import { avatarVersionTag, fetchAvatarBlob, groupAvatarCacheKey, ownAvatarCacheKey } from "./imageCache";

/** The page's memory is empty at every start; the disk is not. */
async function startPage() {
  // Without this the import would return the module already loaded, with its maps of known
  // pictures still filled.
  vi.resetModules();
  return import("./imageCache");
}

function testDisk(files = new Map<string, Uint8Array>()) {
  return {
    files,
    bridge: {
      // Backslashes, a capital and a closing slash: the cache must still cut this down to
      // C:/Users/ann/Kestrova.
      getResumesDir: async () => "C:\\Users\\ann\\Kestrova\\Resumes\\",
      fileExists: async (path: string) => files.has(path),
      // The cache asks fileExists first, so the entry is there.
      readFile: async (path: string) => files.get(path)!,
      saveBlob: async (bytes: ArrayBuffer | Uint8Array, path: string) => {
        files.set(path, new Uint8Array(bytes));
        return { ok: true as const };
      },
    },
  };
}

it("fetches a picture once: for all who ask, and for the next start", async () => {
  const { files, bridge } = testDisk();
  openTestWindow({ bridge });
  const picture = new Blob(["picture"], { type: "image/webp" });
  const load = vi.fn(async () => picture);

  const first = await startPage();
  const key = first.memberAvatarCacheKey("org 1/a", "ann", 7);
  // The padded key trims to the same name, and the first call enters its load in the in-flight map
  // before the second looks there.
  const [one, other] = await Promise.all([
    first.loadCachedImageUrl(key, load),
    first.loadCachedImageUrl(` ${key} `, load),
  ]);
  expect(one).toMatch(/^blob:/);
  expect([other, first.getCachedImageUrl(key)]).toEqual([one, one]);
  // Colons became dots, while the blank and the slash in "org 1/a" became underscores. The ending
  // follows from the blob's type.
  const path = "C:/Users/ann/Kestrova/kestrova/avatar-cache/member.org_1_a.ann.7.webp";
  // The cache doesn't wait for its own save, so the file may appear after the address is returned.
  await vi.waitFor(() => expect([...files.keys()]).toEqual([path]));

  const next = await startPage();
  const url = await next.loadCachedImageUrl(key, load);
  expect(await (await fetch(url!)).text()).toBe("picture");
  expect(load).toHaveBeenCalledTimes(1);
});

it("tries again after a failure, also without a disk", async () => {
  openTestWindow();
  const { loadCachedImageUrl } = await startPage();
  // A failed load leaves neither an address nor a load in flight, so the next call runs its own
  // loader.
  expect(await loadCachedImageUrl("a", () => Promise.reject(new Error("offline")))).toBeNull();
  expect(await loadCachedImageUrl("a", async () => new Blob(["x"]))).toMatch(/^blob:/);
  expect(await loadCachedImageUrl(" ", async () => new Blob(["x"]))).toBeNull();
});

it("shows the user's token to the user's server alone", async () => {
  openTestWindow();
  const [own, other] = [await startOddServer(), await startOddServer()];
  signInAt(own.url);
  await fetchAvatarBlob(` ${own.url}/a.png`);
  await fetchAvatarBlob(`${other.url}/b.png`);
  // Behind a proxy, the server gives out an address that nobody reaches.
  await fetchAvatarBlob("http://127.0.0.1:1/api/groups/g1/avatar?v=2");
  // The list goes by server, not by call: the third fetch stands second because it was redirected
  // to the own server.
  const said = [...own.requests, ...other.requests].map(({ address, headers }) => [
    address,
    headers.authorization,
  ]);
  expect(said).toEqual([
    ["GET /a.png", "Bearer token-1"],
    ["GET /api/groups/g1/avatar?v=2", "Bearer token-1"],
    ["GET /b.png", undefined],
  ]);
});

it("names each version of a picture", () => {
  // 22 characters of prefix, 40 and 12 make the 74 in the tag; its first 24 characters end in two
  // of the As.
  const address = `data:image/png;base64,${"A".repeat(40)}${"B".repeat(12)}`;
  expect(avatarVersionTag(0, address)).toBe("src:74:data:image/png;base64,AA:BBBBBBBBBBBB");
  expect([ownAvatarCacheKey(" ", null), groupAvatarCacheKey(" g ", 5, address)]).toEqual([
    "auth:self:0",
    "group:g:5",
  ]);
  expect(ownAvatarUrl("http://server/", "", null)).toBe("http://server/api/auth/avatar?v=self%3A0");
});

// The limit itself still passes. The BMP is also too large, yet the complaint is about its type,
// which shows which check comes first.
it.each([
  ["image/png", AVATAR_MAX_BYTES, null],
  ["image/png", AVATAR_MAX_BYTES + 1, "Avatar must be smaller than 1 MB."],
  ["image/bmp", 2 * AVATAR_MAX_BYTES, "Avatar must be a JPEG, PNG, WebP, or GIF image."],
  ["image/png", 0, "Choose an avatar image."],
])("takes an avatar of type %s and %i bytes: %s", (type, size, fault) => {
  expect(validateAvatarFile({ type, size })).toBe(fault);
});
