import { execFile } from "node:child_process";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { builtinModules } from "node:module";
import { tmpdir } from "node:os";
import { join, posix } from "node:path";
import { promisify } from "node:util";
import { afterAll, beforeAll, expect, test } from "vitest";

/** `npm run package` up to the folder that an installer would wrap, around a script in the place of Electron. */
const folder = mkdtempSync(join(tmpdir(), "kestrova-package-"));
const resources = join(folder, "linux-unpacked", "resources");
const packed = new Map<string, () => string>();

interface ArchiveEntry {
  files?: Record<string, ArchiveEntry>;
  offset: string;
  size: number;
}

/** The archive begins with the sizes of its table of contents, which is JSON. */
function readArchive(bytes: Buffer): void {
  const start = 8 + bytes.readUInt32LE(4);
  const walk = ({ files, offset, size }: ArchiveEntry, path: string) => {
    if (!files) packed.set(path, () => bytes.toString("utf8", start + +offset, start + +offset + size));
    for (const [name, entry] of Object.entries(files ?? {})) walk(entry, posix.join(path, name));
  };
  walk(JSON.parse(bytes.toString("utf8", 16, 16 + bytes.readUInt32LE(12))), "");
}

beforeAll(async () => {
  const runtime = join(folder, "runtime");
  mkdirSync(join(runtime, "resources"), { recursive: true });
  writeFileSync(join(runtime, "electron"), '#!/bin/sh\necho "$@"\n', { mode: 0o755 });
  const places = [`--config.electronDist=${runtime}`, `--config.directories.output=${folder}`];
  await promisify(execFile)(process.execPath, [
    "scripts/package.mjs",
    "--linux",
    "--x64",
    "--dir",
    ...places,
  ]);
  readArchive(readFileSync(join(resources, "app.asar")));
}, 300_000);
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test("its windows are X11's wherever there is one, and can then stay above a call", async () => {
  const start = async (DISPLAY: string) =>
    (
      await promisify(execFile)(join(folder, "linux-unpacked", "kestrova"), ["a b"], {
        env: { ...process.env, DISPLAY },
      })
    ).stdout;
  expect([await start(":0"), await start("")]).toEqual(["--ozone-platform=x11 a b\n", "a b\n"]);
});

const matches = (path: string, pattern: RegExp) =>
  [...packed.get(path)!().matchAll(pattern)].map(([, found]) => found);

test("the main process finds its scripts and icons, and needs no package", () => {
  const { main } = JSON.parse(packed.get("package.json")!());
  const scripts = matches(main, /"([\w.]+\.(?:cjs|min\.js))"/g);
  expect(scripts).toEqual(expect.arrayContaining(["preload.cjs", "overlay.page.cjs", "mermaid.min.js"]));
  expect(scripts.filter((name) => !packed.has(`dist/shell/${name}`))).toEqual([]);
  expect(readdirSync(resources)).toEqual(expect.arrayContaining(["icon.png", "tray.png"]));

  // The socket library looks for its two speed-ups, and goes on without.
  const provided = [...builtinModules, "electron", "bufferutil", "utf-8-validate"];
  expect(
    matches(main, /\brequire\("(?!node:)([^"]+)"\)/g).filter((name) => !provided.includes(name)),
  ).toEqual([]);
});

test("the page finds all that it loads late", () => {
  const reached = new Set(matches("dist/page/index.html", /"\.\/assets\/([^"]+)"/g));
  for (const name of reached) {
    expect(packed.has(`dist/page/assets/${name}`), name).toBe(true);
    if (!/\.(js|css)$/.test(name)) continue;
    const named = /["'`(](?:\.\/)?([\w.-]+-[\w-]{8}\.(?:m?js|css|json|woff2?|png|svg))["'`)]/g;
    for (const next of matches(`dist/page/assets/${name}`, named)) reached.add(next);
  }
  for (const part of ["CopilotView", "realtimeCaptionProcessor", "pdf.worker", "Carlito_400Regular"]) {
    expect([...reached]).toContainEqual(expect.stringContaining(part));
  }
});

test.each([
  { system: "linux", stealth: { supported: false } },
  // Its second list would ask the person again, and know nothing of what they chose before.
  { system: "wayland", stealth: { supported: false }, listings: 1, isUnlocked: true },
  // Without a tray, a window that is closed has to end the application.
  { system: "gnome", stealth: { supported: false }, isHidden: false, clickShows: false },
  // There a click on the tray's icon opens its menu, and the person may keep the microphone to themselves.
  { system: "darwin", stealth: { partial: true }, clickShows: false, heard: [true, false] },
  { system: "win32", stealth: { supported: true } },
])("on $system the main process asks Electron for nothing that it lacks", async (expected) => {
  const { system, listings = 3, ...rest } = expected;
  const place = join(folder, system);
  mkdirSync(place);
  await promisify(execFile)(process.execPath, ["scripts/run.mjs", "e2e/electron/play.ts", system, place]);
  expect(JSON.parse(readFileSync(join(place, "outcome.json"), "utf8"))).toMatchObject({
    refusals: [],
    session: { isThere: true, isTheSame: true, audio: "loopback", listings },
    wayOut: { isRead: true, captions: expect.stringContaining("ECONNREFUSED 127.0.0.1:1)") },
    isOutOfTheWay: true,
    isPicked: true,
    isWrittenAtEnd: true,
    isHidden: true,
    heard: [true, true],
    isUnlocked: false,
    clickShows: true,
    // macOS alone has a permission for it.
    isRefusalExplained: system === "darwin",
    ...rest,
  });
});
