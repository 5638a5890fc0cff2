/*
 * Serves a real file of ten bytes from a temporary folder and checks status, body and range header
 * of each reply. The folder is made as the module loads and removed after the last test.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it } from "vitest";
import { getLocalMediaUrl } from "#bridge/localMedia";
import { serveLocalMedia } from "./localMedia";

const folder = mkdtempSync(join(tmpdir(), "kestrova-media-"));
/**
 * The space, percent sign, dash and accents must survive the way into the address and back.
 */
const recording = join(folder, "call 50% – été.webm");
// Each digit is its own offset, so a body shows which bytes were sent.
writeFileSync(recording, "0123456789");
afterAll(() => rmSync(folder, { recursive: true }));

// Both ends of a range are inclusive: "2-4" becomes the slice from 2 up to 5. "-3" starts at 10 -
// 3 = 7, and two ranges at once get the whole file.
it.each([
  [undefined, 200, "0123456789", null],
  ["bytes=0-", 206, "0123456789", "bytes 0-9/10"],
  ["bytes=2-4", 206, "234", "bytes 2-4/10"],
  ["bytes=8-99", 206, "89", "bytes 8-9/10"],
  ["bytes=-3", 206, "789", "bytes 7-9/10"],
  ["bytes=10-", 416, "", "bytes */10"],
  ["bytes=0-1,4-5", 200, "0123456789", null],
])("plays the range %s", async (range, status, content, contentRange) => {
  const headers = range ? { range } : undefined;
  const reply = await serveLocalMedia(new Request(getLocalMediaUrl(recording), { headers }));
  expect(reply.status).toBe(status);
  expect(await reply.text()).toBe(content);
  expect(reply.headers.get("content-range")).toBe(contentRange);
});

it.each([
  ["a file that is not there", getLocalMediaUrl(join(folder, "gone.webm"))],
  ["a folder", getLocalMediaUrl(folder)],
  ["a relative path", getLocalMediaUrl("package.json")],
  ["another address", "local-media://other/x"],
])("does not find %s", async (_case, address) => {
  expect((await serveLocalMedia(new Request(address))).status).toBe(404);
});
