import { expect, test } from "vitest";
import { signUp, startTestServer } from "../testing";
import { fileTypeOf, isShowable } from "./files";
import type { Server } from "./server";

/** How each begins when it has 6,000 by 5,000 pixels; the whole files have 1 to 170 KB. */
const HUGE = {
  png: "iVBORw0KGgoAAAANSUhEUgAAF3AAABOICAIAAABhuK8=",
  gif: "R0lGODlhcBeIE/cfMQAAAA==",
  "webp, lossless": "UklGRqwEAABXRUJQVlA4TKAEAAAvb9fhBAfQ//73v/8=",
  webp: "UklGRubQAABXRUJQVlA4INrQAAAwsBidASpwF4gTPpE=",
  jpeg: "/9j/4AAQSkZJRgABAgAAAQABAAD//8AAEQgTiBdwAwEiAAIRAAMRAA==",
  "gif that calls itself one pixel": "R0lGODlhAQABAAAAACH5BAAAAAAALAAAAACAPoA+AAICRAEAOw==",
  "jpeg with marks that have no length": "/9j/Af/Q/8AAEQgTiBdwAwEiAAIRAAMRAA==",
};
/** And with 300 by 200. */
const USUAL = {
  png: "iVBORw0KGgoAAAANSUhEUgAAASwAAADICAIAAADdvUs=",
  gif: "R0lGODlhLAHIAPcfMQAAAA==",
  "webp, lossless": "UklGRiQAAABXRUJQVlA4TBgAAAAvK8ExAAfQ//73v/8=",
  webp: "UklGRqYAAABXRUJQVlA4IJoAAABwEACdASosAcgAPpE=",
  jpeg: "/9j/4AAQSkZJRgABAgAAAQABAAD//8AAEQgAyAEsAwEiAAIRAAMRAA==",
};

test("a small file can be a picture that no window can show", () => {
  const showable = (pictures: Record<string, string>) =>
    Object.entries(pictures).filter(([, start]) => {
      const bytes = Buffer.from(start, "base64");
      return isShowable({ type: fileTypeOf(bytes) ?? "", bytes });
    });
  expect(showable(HUGE)).toEqual([]);
  expect(showable(USUAL)).toHaveLength(5);
  const cutShort = Buffer.from(USUAL.png, "base64").subarray(0, 20);
  expect(isShowable({ type: "image/png", bytes: cutShort })).toBe(false);
});

test("a file comes piece by piece, and the connection ends when it is deleted meanwhile", async () => {
  let server = {} as Server;
  const { url } = await startTestServer({
    async fill(opened) {
      server = opened;
    },
  });
  const ann = await signUp(url, "Ann Lee");
  const id = `avatar:${ann.clientId}`;
  const bytes = Buffer.alloc(20_000_000, "Kestrova ");
  server.write(() => server.files.put(id, { type: "application/pdf", name: "long.pdf", bytes }));
  const read = () => fetch(`${url}/api/auth/avatar`, { headers: ann.headers() });

  const whole = await read();
  expect(whole.headers.get("Content-Length")).toBe(String(bytes.length));
  expect(bytes.equals(Buffer.from(await whole.arrayBuffer()))).toBe(true);
  const broken = await read();
  server.write(() => server.files.remove(id));
  await expect(broken.arrayBuffer()).rejects.toThrow();
  expect((await read()).status).toBe(404);
});
