import type { DesktopCapturer, Display } from "electron";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { takeScreenshots } from "./screenshots";

beforeEach(() => void vi.spyOn(console, "log").mockReturnValue());
afterEach(() => vi.restoreAllMocks());

const display = (id: number, x: number) =>
  ({ id, scaleFactor: 2, bounds: { x, y: 0, width: 1280, height: 800 } }) as Display;
/** The second in the list stands on the left. */
const displays = [display(1, 0), display(2, -1280)];

/** A screen as the system lists it; without a picture when that could not be taken. */
const screen = (display_id: string, picture = "") => ({
  id: `screen:${display_id}`,
  display_id,
  thumbnail: { isEmpty: () => !picture, toDataURL: () => picture },
});

const capture = (getSources: (options: object) => Promise<object[]>) =>
  takeScreenshots({ getSources } as unknown as DesktopCapturer, displays, displays[0]);

it.each([
  ["its own", [screen("1", "a"), screen("2", "b")], { 1: "a", 2: "b" }],
  [
    "the one at its place where the system names no displays",
    [screen("", "a"), screen("", "b")],
    { 1: "b", 2: "a" },
  ],
  [
    "that of the primary display where its own is missing",
    [screen("2"), screen("1", "b")],
    { 1: "b", 2: "b" },
  ],
])("a display gets %s", async (_what, sources, expected) => {
  expect(Object.fromEntries(await capture(async () => sources))).toEqual(expected);
});

it("asks for full resolution, a second time with windows, and tells why it failed first", async () => {
  const asked: object[] = [];
  const refusing = capture(async (options) => {
    asked.push(options);
    throw new Error(`no ${asked.length}`);
  });
  await expect(refusing).rejects.toThrow("Screen capture failed: no 1");
  const thumbnailSize = { width: 2560, height: 1600 };
  expect(asked).toEqual([
    { types: ["screen"], thumbnailSize },
    { types: ["screen", "window"], thumbnailSize },
  ]);
  await expect(capture(async () => [screen("1")])).rejects.toThrow("Got 1 sources but none with thumbnails.");
});
