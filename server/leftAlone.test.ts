import { once } from "node:events";
import { createServer, get } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { stopWhenLeftAlone } from "./leftAlone";

test("a server whose starter has gone ends a minute after the last request and the last open feed", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const http = createServer((request, response) => {
    response.write("…");
    if (request.url === "/health") response.end();
  }).listen(0, "127.0.0.1");
  await once(http, "listening");
  onTestFinished(() => void http.close());
  const address = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
  const connections = () =>
    new Promise<number>((resolve) => http.getConnections((_, count) => resolve(count)));
  const stop = vi.fn();
  const passMinute = async () => {
    vi.advanceTimersByTime(60_000);
    await connections();
  };
  const askHealth = async () => {
    await (await fetch(`${address}/health`, { headers: { Connection: "close" } })).text();
    await vi.waitFor(async () => expect(await connections()).toBe(0));
  };

  stopWhenLeftAlone(http, stop);
  for (let minute = 0; minute < 3; minute++) {
    await askHealth();
    await passMinute();
  }
  const feed = get(`${address}/feed`).on("error", () => {});
  await once(feed, "response");
  await passMinute();
  await passMinute();
  feed.destroy();
  await vi.waitFor(async () => expect(await connections()).toBe(0));
  expect(stop).not.toHaveBeenCalled();
  await passMinute();
  expect(stop).toHaveBeenCalledOnce();
});
