import { EventEmitter, once } from "node:events";
import { createServer } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { type WebSocket, WebSocketServer } from "ws";
import type { CaptionEvent } from "#bridge";
import { bridgeMembers } from "#bridge/members";
import { buildPageBridge } from "#bridge/page";
import { startOddServer } from "#client/backend/testWindow";
import { relayCaptionEvent } from "./captionFilter";
import { toCaptionBackendWsUrl } from "./captionProtocol";
import { registerCaptionIpcHandlers } from "./registerCaptionIpc";

const MINUTE = 60_000;
const OPEN = { type: "caption.session.open" };
const eventually = (check: () => void) => vi.waitFor(check, { timeout: 15_000 });
const useOwnClock = () => vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/** The real channels behind the real bridge, on a system that names this way to servers. */
function openPage(way = "DIRECT") {
  const ipcMain = new EventEmitter();
  const handlers = new Map<string, (...sent: unknown[]) => unknown>();
  registerCaptionIpcHandlers({
    ipcMain: Object.assign(ipcMain, { handle: handlers.set.bind(handlers) }) as never,
    session: { defaultSession: { resolveProxy: async () => way } },
  });
  const events: CaptionEvent[] = [];
  const sender = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    send: (_channel: string, { event }: { event: CaptionEvent }) => events.push(event),
  });
  const bridge = buildPageBridge(bridgeMembers, {
    invoke: async (channel, ...sent) => handlers.get(channel)?.({ sender }, ...sent),
    send: (channel, ...sent) => ipcMain.emit(channel, { sender }, ...sent),
    sendSync: () => null,
    on: () => {},
    removeListener: () => {},
  });
  onTestFinished(() => void sender.emit("destroyed"));
  return { bridge, events, page: sender };
}

interface Stream {
  socket: WebSocket;
  start: object;
  audio: number[];
  closed: Promise<string>;
  say(message: object): void;
}

/** A page, and a server whose answer to each start is the test's. */
async function openRelay(
  answer: (stream: Stream, count: number) => void = ({ say }) => say(OPEN),
  way?: string,
) {
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  await once(server, "listening");
  onTestFinished(() => server.close());
  const streams: Stream[] = [];
  server.on("connection", (socket) =>
    socket.once("message", (start) => {
      const stream: Stream = {
        socket,
        start: JSON.parse(String(start)),
        audio: [],
        closed: once(socket, "close").then(([code, reason]) => `${code} ${reason}`),
        say: (message) => socket.send(JSON.stringify(message)),
      };
      socket.on("message", (frame: Buffer, isBinary) => isBinary && stream.audio.push(...frame));
      answer(stream, streams.push(stream));
    }),
  );
  const { bridge, ...page } = openPage(way);
  const { port } = server.address() as AddressInfo;
  const serverUrl = `http://127.0.0.1:${port}`;
  const request = { serverUrl, clientId: " ann ", language: "English", languageWhitelist: [] };
  const start = (fields = {}) =>
    bridge.copilotStartRealtimeCaptionStream({ ...request, streamRole: "candidate", ...fields });
  const speak = (sessionId: string, bytes: ArrayLike<number>) =>
    bridge.copilotSendRealtimeCaptionAudio({ sessionId, audioChunk: Uint8Array.from(bytes) });
  return { ...page, bridge, port, streams, start, speak };
}

test("a lane carries audio out and cleaned results back, until it is stopped", async () => {
  const { bridge, events, streams, start, speak } = await openRelay();
  const { sessionId } = await start();
  const [stream] = streams;
  expect(stream.start).toEqual({
    type: "caption.start",
    clientId: "ann",
    language: "en",
    languageHints: ["en"],
    clientReferenceId: sessionId,
    streamRole: "candidate",
  });
  speak(sessionId, [1, 2]);
  stream.say({ type: "soniox.result", tokens: [{ text: "привет" }] });
  stream.say({ type: "soniox.result", tokens: [{ text: " Hi", is_final: true }, { text: "<end>" }] });
  stream.say({ type: "soniox.error", error_message: "Too slow." });
  await eventually(() => expect(events).toHaveLength(3));
  await bridge.copilotStopRealtimeCaptionStream({ sessionId });
  expect(await stream.closed).toBe("1000 capture-stopped");
  expect(stream.audio).toEqual([1, 2]);
  await eventually(() =>
    expect(events).toEqual([
      OPEN,
      { type: "soniox.result", tokens: [{ text: " Hi", is_final: true }, { text: " " }] },
      { type: "caption.error", message: "Too slow." },
      { type: "caption.session.closed", code: 1000, reason: "capture-stopped" },
    ]),
  );
  expect(await bridge.copilotStopRealtimeCaptionStream({ sessionId })).toEqual({ ok: true });
  await expect(bridge.copilotReconnectRealtimeCaptionStream({ sessionId })).rejects.toThrow(
    "not found or expired",
  );
});

test.each<[string, (stream: Stream) => void, string]>([
  ["refuses", ({ say }) => say({ type: "caption.error", message: "Not set up." }), "Not set up."],
  ["closes as if all were well", ({ socket }) => socket.close(1000), "closed before ready"],
  ["never answers", () => vi.advanceTimersByTime(MINUTE), "did not start the captions in time"],
])("a start fails, and leaves no socket, when the server %s", async (_, answer, failure) => {
  useOwnClock();
  const { start, streams, events } = await openRelay(answer);
  await expect(start()).rejects.toThrow(failure);
  await streams[0].closed;
  expect(events.at(-1)?.type).toBe("caption.session.closed");
  await expect(start({ clientId: " " })).rejects.toThrow("client id are required");
});

test("a lane is renewed after 57 minutes with its newest audio in order, and ends after 120", async () => {
  useOwnClock();
  const { events, streams, start, speak } = await openRelay(({ say }, count) => count !== 2 && say(OPEN));
  const { sessionId, expiresAt } = await start();
  vi.advanceTimersByTime(57 * MINUTE);
  speak(sessionId, new Uint8Array(28_800).fill(1));
  expect(await streams[0].closed).toBe("1000 session-renewal");
  await eventually(() => expect(streams).toHaveLength(2));
  speak(sessionId, [2, 3]);
  streams[1].say(OPEN);
  await eventually(() => expect(streams[1].audio).toHaveLength(28_800));
  expect(streams[1].audio.slice(-3)).toEqual([1, 2, 3]);
  expect(events.slice(1)).toMatchObject([
    { type: "caption.session.renewed", newSessionId: sessionId, previousExpiresAt: expiresAt },
  ]);

  vi.advanceTimersByTime(57 * MINUTE);
  await eventually(() => expect(events).toHaveLength(3));
  vi.advanceTimersByTime(6 * MINUTE);
  expect(await streams[2].closed).toBe("1000 session-duration-limit");
  await eventually(() => expect(events.at(-1)).toMatchObject({ reason: "session-duration-limit" }));
});

test("a lost lane waits for the page, which gets one connection however often it asks", async () => {
  const { bridge, events, streams, start, speak } = await openRelay(({ say, socket }, count) =>
    count === 2 ? socket.terminate() : say(OPEN),
  );
  const { sessionId } = await start();
  streams[0].socket.terminate();
  await eventually(() => expect(events[1]).toMatchObject({ reason: "realtime-connection-lost" }));
  speak(sessionId, [1]);
  const reconnect = () => bridge.copilotReconnectRealtimeCaptionStream({ sessionId });
  await Promise.all([reconnect(), reconnect()]);
  speak(sessionId, [2]);
  expect(streams).toHaveLength(3);
  expect(events.at(-1)?.type).toBe("caption.session.renewed");
  await eventually(() => expect(streams[2].audio).toEqual([2]));
});

test("what a slow line can't carry in time is left out, from its oldest on", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const { streams, start, speak } = await openRelay();
  const { sessionId } = await start();
  streams[0].socket.pause();
  vi.advanceTimersByTime(3000);
  speak(sessionId, new Uint8Array(28_800).fill(1));
  speak(sessionId, [2, 3]);
  streams[0].socket.resume();
  await eventually(() => expect(streams[0].audio).toHaveLength(28_800));
  expect(streams[0].audio.slice(-3)).toEqual([1, 2, 3]);
});

test("a server that stops answering without a word is a lost one", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const { events, streams, start } = await openRelay();
  await start();
  vi.advanceTimersByTime(5000);
  streams[0].socket.pause();
  vi.advanceTimersByTime(20_000);
  await eventually(() => expect(events.at(-1)).toMatchObject({ reason: "realtime-connection-lost" }));
  expect(events.at(-2)).toMatchObject({ message: "The server no longer answers" });
});

test("where the system names proxies, captions go through the first that is there, and say when it refuses", async () => {
  const asked: (string | undefined)[] = [];
  const proxy = createServer().on("connect", ({ url = "" }, socket) => {
    asked.push(url);
    if (url.startsWith("elsewhere")) return socket.end("HTTP/1.1 403 Forbidden\r\n\r\n");
    const line = connect(Number(url.split(":")[1]), "127.0.0.1", () => {
      socket.write("HTTP/1.1 200 Connection established\r\n\r\n");
      socket.pipe(line).pipe(socket);
    });
  });
  await once(proxy.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void proxy.close());
  const silent = createServer().on("connect", () => {});
  await once(silent.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void silent.close());
  const [gone, there] = [silent, proxy].map(
    (server) => `PROXY 127.0.0.1:${(server.address() as AddressInfo).port}`,
  );
  const way = `PROXY 127.0.0.1:1;${gone};${there};DIRECT`;
  const { port, start, speak, streams } = await openRelay(undefined, way);
  const { sessionId } = await start({ serverUrl: `http://jobs.invalid:${port}` });
  speak(sessionId, [1, 2]);
  await eventually(() => expect(streams[0].audio).toEqual([1, 2]));
  expect(asked).toEqual([`jobs.invalid:${port}`]);
  await expect(start({ serverUrl: "http://elsewhere.invalid" })).rejects.toThrow("refused: 403 Forbidden");
});

test("at the recogniser's limit a lane can't be connected again", async () => {
  const { bridge, events, streams, start } = await openRelay();
  const { sessionId } = await start();
  streams[0].say({ type: "caption.error", message: "Concurrent Requests Limit reached" });
  await eventually(() => expect(events).toHaveLength(2));
  await expect(bridge.copilotReconnectRealtimeCaptionStream({ sessionId })).rejects.toThrow(
    "already been closed",
  );
});

test.each(["did-navigate", "render-process-gone", "destroyed"])(
  "a page's lanes end with it: %s",
  async (going) => {
    const { page, streams, start } = await openRelay();
    await start();
    page.emit(going);
    expect(await streams[0].closed).toBe("1000 capture-stopped");
  },
);

test("the stream is at the server's host, whatever its address goes on with", () => {
  expect(toCaptionBackendWsUrl("https://sync.example:8443/base?a=1#b")).toBe(
    "wss://sync.example:8443/api/captions/realtime/stream",
  );
});

test.each([
  ["прив", ["en"], "прив"],
  ["привет", ["en", "es"], undefined],
  ["привет", ["ru"], "привет"],
  ["привет", ["ja", "ru"], "привет"],
  ["Kubernetes", ["ja"], "Kubernetes"],
  ["привет", ["zh"], undefined],
  ["こんにちは", ["en", "ja"], "こんにちは"],
  ["résumé", ["en"], "résumé"],
  ["مرحبا بك", ["nl"], undefined],
  ["   ", ["en"], " "],
  ["Transcribe only in English. And more", ["en"], undefined],
  ["Handle mixed-language speech naturally", ["en"], undefined],
])("the token %j in %j becomes %j", (text, languages, kept) => {
  const result = { type: "soniox.result", tokens: [{ text }] };
  expect(relayCaptionEvent(result, languages)).toEqual(kept && { ...result, tokens: [{ text: kept }] });
});

test("a recorded piece is transcribed with the key, also when the service is busy at first", async () => {
  const { bridge } = openPage();
  const { sessionId } = await bridge.copilotStartCaptionSession({ language: "de" });
  const chunk = { sessionId, audioChunk: Uint8Array.of(1), mimeType: "audio/mpeg" };
  vi.stubEnv("OPENAI_API_KEY", "");
  await expect(bridge.copilotTranscribeCaptionChunk(chunk)).rejects.toThrow("OPENAI_API_KEY");

  const { url, requests } = await startOddServer((response) =>
    response.writeHead(requests.length === 1 ? 503 : 200).end('{"text":"Guten  Tag"}'),
  );
  vi.stubEnv("OPENAI_API_KEY", "key");
  vi.stubEnv("OPENAI_BASE_URL", url);
  expect(await bridge.copilotTranscribeCaptionChunk(chunk)).toEqual({ text: "Guten Tag" });
  expect(requests[1].headers.authorization).toBe("Bearer key");
  expect(requests[1].body).toMatch(/\.mp3".*gpt-4o-transcribe.*\bde\b/s);
  await bridge.copilotEndCaptionSession({ sessionId });
  await expect(bridge.copilotTranscribeCaptionChunk(chunk)).rejects.toThrow("not found or expired");
});
