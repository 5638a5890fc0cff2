/*
 * Checks the reading of event streams against a server that sends odd, broken or silent ones. The
 * first tests cover a single answer: how blocks are cut and joined, which result counts, and which
 * failures are worth another attempt. The later ones cover the stream that stays open: its new
 * headers on each connection, its end after a refusal, and its return after a loss or a long
 * silence.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import {
  type EventStreamEnvelope,
  isRetryableAiStreamError,
  isRetryableStreamError,
  openReconnectingEventStream,
  postEventStream,
  readEventStream,
} from "./eventStream";
import { getAuthSession } from "./session";
import { openTestWindow, signInAt, startOddServer } from "./testWindow";

/**
 * An `error` without data is no block and ends nothing, and neither does `done`. The two `data:`
 * lines of the message are joined before they are parsed. The last block has no empty line after
 * it, so it is read only from what is left when the body ends.
 */
const STREAM = [
  ": comment",
  "event: heartbeat\ndata: {}",
  "event:error",
  'event: message\nid: 7\ndata:   {"type":"progress",\ndata: "data":"½ Größe 🦅"}',
  "data: not JSON",
  "\n event: later\ndata: {}",
  'data: {"type":"result","data":1}',
  "event: done\ndata: {}",
  'data: {"type":"result","data":{"reply":"yes"}}',
].join("\n\n");

/** Whatever the network makes of a stream, also a break in the middle of a letter or of an empty line. */
it.each([1, 2, 3, 7, 64, 10_000])("reads a stream that comes in pieces of %i bytes", async (size) => {
  // Cut by bytes and not by characters: "½" takes two bytes and the eagle four, so pieces of one
  // byte split them and the decoder has to keep the beginning for the next piece.
  const bytes = Buffer.from(STREAM);
  const told: unknown[] = [];
  const { url, requests } = await startOddServer((response) => {
    for (let at = 0; at < bytes.length; at += size) response.write(bytes.subarray(at, at + size));
    response.end();
  });
  const result = await postEventStream(`${url}/answer`, undefined, {
    onProgress: (data) => told.push(data),
    onResult: (data) => told.push(data),
  });
  expect(result).toEqual({ reply: "yes" });
  // Both results are reported as they come, but only the last is returned.
  expect(told).toEqual(["½ Größe 🦅", 1, { reply: "yes" }]);
  expect(requests[0]).toMatchObject({ address: "POST /answer", body: "{}" });
});

it.each([
  [
    "a busy AI",
    503,
    '{"error":"Busy","code":"AI_BUSY"}',
    { kind: "http", code: "AI_BUSY", message: "Busy" },
    true,
  ],
  ["a refusal", 400, "", { kind: "http", message: "Request failed (400)" }, false],
  ["no result", 200, "data: {}", { kind: "parse", message: "Stream ended without a result event." }, true],
  [
    "no result for the server either",
    200,
    "event: error\ndata: AI stream ended without a result",
    { kind: "parse" },
    true,
  ],
  ["an error in words", 200, "event: error\ndata: No key", { kind: "parse", message: "No key" }, false],
  [
    "an error record",
    200,
    'event: error\ndata: {"message":"Full"}',
    { kind: "parse", message: "Full" },
    false,
  ],
  [
    "a busy AI, told when the stream is open",
    200,
    'event: error\ndata: {"message":"Busy","status":503,"code":"AI_BUSY","retryAfterMs":7000}',
    { kind: "parse", status: 503, code: "AI_BUSY", retryAfterMs: 7000 },
    true,
  ],
  ["an empty error", 200, "event: error\ndata: {}", { kind: "parse", message: "Stream failed." }, false],
])("fails after %s", async (_, status, body, failure, isRetried) => {
  const { url } = await startOddServer((response) => response.writeHead(status).end(body));
  // Turns the rejection into a value, so that its fields and the verdict on a repeat can both be
  // checked. In an open stream that verdict hangs on the code `AI_BUSY` or on the words "stream
  // ended without a result", which is why "No key" is final.
  const error = await postEventStream(url).catch((thrown) => thrown);
  expect(error).toMatchObject(failure);
  expect(isRetryableAiStreamError(error)).toBe(isRetried);
});

it("comes back to a stream that the server ended, as whoever is signed in then", async () => {
  openTestWindow();
  const { url, requests } = await startOddServer((response, { headers }) => {
    response.write(`data: {"type":"snapshot","data":"${headers["x-organization-id"]}"}\n\n`);
    if (requests.length === 1) response.end();
    else response.on("close", onLeave);
  });
  // Replaced by the promise below before any request is made, so the second response gets the real
  // one.
  let onLeave = () => {};
  const hasLeft = new Promise<void>((resolve) => {
    onLeave = resolve;
  });

  signInAt(url);
  const seen: unknown[] = [];
  await new Promise<void>((resolve) => {
    // The 200 is raised to the lower limit of 1000, so the second connection comes after about a
    // second.
    const stream = openReconnectingEventStream(`${url}/feed`, {
      minReconnectMs: 200,
      onEnvelope({ data }: EventStreamEnvelope) {
        seen.push(data);
        // The open connection keeps its old headers. Only the next one is built from the new
        // session, hence `org-2` in the second snapshot.
        signInAt(url, { orgId: "org-2" });
        if (seen.length < 2) return;
        stream.close();
        resolve();
      },
    });
  });
  // Shows that `close` really ends the connection: the server sees it go.
  await hasLeft;
  expect(seen).toEqual(["org-1", "org-2"]);
  expect(requests[0].headers).toMatchObject({ authorization: "Bearer token-1", "x-client-id": "client-1" });
});

// Of the HTTP errors only 429 and those from 500 up are worth connecting again; another refusal
// would only be repeated.
it.each([
  [401, false],
  [404, false],
  [429, true],
  [500, true],
])("after status %i it comes back: %s", async (status, comesBack) => {
  const { url } = await startOddServer((response) => response.writeHead(status).end());
  expect(isRetryableStreamError(await readEventStream(url).catch((error) => error))).toBe(comesBack);
});

it("learns that the session is over", async () => {
  openTestWindow();
  const refusal = JSON.stringify({ code: "AUTH_TOKEN_EXPIRED" });
  const { url } = await startOddServer((response) => response.writeHead(401).end(refusal));
  signInAt(url);
  await readEventStream(url).catch(() => {});
  expect(getAuthSession()).toBeNull();
});

it("takes an error of the server as its last word, and a lost connection as none", async () => {
  const errors: string[] = [];
  const { url } = await startOddServer((response, { address }) => {
    // Hangs up once the first bytes are written, so that the loss meets a stream already under
    // way. No `error` event came, so `onError` stays silent.
    if (address === "GET /lost") response.write("data", () => response.destroy());
    else response.end("event: error\ndata: Closed");
  });
  const read = (path: string) =>
    readEventStream(url + path, { onError: (text) => errors.push(text) }).catch((error) => error);
  expect(isRetryableStreamError(await read("/lost"))).toBe(true);
  expect(isRetryableStreamError(await read("/closed"))).toBe(false);
  expect(errors).toEqual(["Closed"]);
});

it.each([
  ["on which the heartbeats stop", "event: heartbeat\ndata: {}\n\ndata: {}\n\n"],
  ["that never brings anything", ""],
])("takes a connection %s for lost, and says so before", async (_what, blocks) => {
  // `setImmediate` stays real, because the loop below needs it to let the network move between the
  // faked seconds.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { url, requests } = await startOddServer((response) => {
    if (blocks) response.write(blocks);
  });
  const onSilence = vi.fn();
  // Where blocks are sent, time must not move before they are read, since the heartbeat starts the
  // count of silence anew. Where nothing is sent, the count began with the request.
  await new Promise<void>((resolve) => {
    const stream = openReconnectingEventStream(url, { onSilence, onEnvelope: () => resolve() });
    onTestFinished(stream.close);
    if (!blocks) resolve();
  });
  let seconds = 0;
  for (; requests.length < 2; seconds++) {
    vi.advanceTimersByTime(1000);
    await new Promise(setImmediate);
    // By now 41 seconds have passed: more than the 30 after which silence is reported, less than
    // the 60 after which the connection is given up.
    if (seconds === 40) expect(onSilence).toHaveBeenCalledOnce();
  }
  // 60 seconds of silence and the first pause of 5 make 65 before the second request.
  expect(seconds).toBeGreaterThanOrEqual(65);
});
