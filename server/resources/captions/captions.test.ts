import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import WebSocket from "ws";
import { type Json, signUp, startTestServer } from "../../testing";
import type { CaptionSettings } from "./recogniser";
import { BREAKS, startTestSoniox } from "./testSoniox";

const eventually = <Result>(check: () => Result) => vi.waitFor(check, { timeout: 25_000 });

async function startCaptionServer(captions: CaptionSettings) {
  const { url, printed } = await startTestServer({ captions });
  const ann = await signUp(url, "Ann Lee");
  const { clientId } = ann;
  const address = `${url.replace("http", "ws")}/api/captions/realtime/stream`;

  async function connect(origin = "10.0.0.1") {
    const socket = new WebSocket(address, { headers: { "X-Forwarded-For": origin } });
    onTestFinished(() => socket.terminate());
    const heard: Json[] = [];
    socket.on("message", (text) => heard.push(JSON.parse(String(text))));
    const closed = once(socket, "close").then(([code, reason]) => [code, String(reason)]);
    await once(socket, "open");
    return { socket, heard, closed };
  }

  /** Settles with the server's first word. */
  async function startLane(fields: object = {}, origin?: string) {
    const lane = await connect(origin);
    const start = { clientId, language: "en", languageHints: ["en"], clientReferenceId: "lane-1", ...fields };
    lane.socket.send(JSON.stringify({ type: "caption.start", ...start }));
    await once(lane.socket, "message");
    return lane;
  }
  return { address, printed, connect, startLane, ann };
}

async function withSoniox() {
  const { url, streams, stop } = await startTestSoniox();
  onTestFinished(stop);
  return { streams, ...(await startCaptionServer({ soniox: { key: "secret-key", url } })) };
}

describe("with a Soniox key", () => {
  test("sound goes to the service and its words come back, until the window stops", async () => {
    const { streams, startLane, printed } = await withSoniox();
    const { socket, heard, closed } = await startLane({
      streamRole: "interviewer",
      languageHints: ["en", "de"],
    });
    expect(heard).toEqual([{ type: "caption.session.open", expiresAt: expect.any(Number) }]);

    socket.send(Buffer.alloc(0));
    socket.send(Buffer.from([1, 2, 3, 4]));
    const [{ request, received, say }] = streams;
    await eventually(() => expect(received[1]).toEqual(Buffer.from([1, 2, 3, 4])));
    expect(request.headers.authorization).toBe("Bearer secret-key");
    expect(JSON.parse(String(received[0]))).toEqual({
      model: "stt-rt-v6",
      audio_format: "pcm_s16le",
      sample_rate: 24000,
      num_channels: 1,
      language_hints: ["en", "de"],
      enable_endpoint_detection: true,
      enable_speaker_diarization: true,
      client_reference_id: "lane-1",
    });

    const tokens = [{ text: "Hello", is_final: true, speaker: "2" }];
    say({ tokens: [...tokens, { text: "<fin>", is_final: true }, null, { text: 7 }] });
    await eventually(() => expect(heard[1]).toEqual({ type: "soniox.result", tokens, finished: false }));

    socket.send(JSON.stringify({ type: "caption.stop" }));
    socket.close(1000, "capture-stopped");
    expect(await closed).toEqual([1000, "capture-stopped"]);
    await eventually(() => expect(received.at(-1)).toBe(""));
    expect(JSON.stringify([heard, printed])).not.toContain("secret-key");
  });

  test("the last words of a stream that the service finishes are not lost in its end", async () => {
    const { streams, startLane } = await withSoniox();
    const { heard, closed } = await startLane();
    const tokens = [{ text: "Goodbye", is_final: true }];
    streams[0].say({ tokens, finished: true });
    expect(await closed).toEqual([1000, "finished"]);
    expect(heard.slice(1)).toMatchObject([
      { tokens, finished: false },
      { tokens: [], finished: true },
    ]);
  });

  test("a pause finishes the sentence, but not more often than the service likes", async () => {
    const { streams, startLane } = await withSoniox();
    const { socket } = await startLane();
    const commands: string[] = [];
    const moments: number[] = [];
    streams[0].socket.on("message", (frame, isBinary) => {
      // The stream ends with an empty frame.
      if (isBinary || !String(frame)) return;
      commands.push(JSON.parse(String(frame)).type);
      moments.push(Date.now());
    });
    socket.send(Buffer.alloc(2160));
    socket.send(Buffer.alloc(1024, 1));
    await eventually(() => expect(commands).toEqual(["keepalive", "finalize"]));
    socket.send(Buffer.alloc(1024, 1));
    socket.send(Buffer.alloc(1024, 1));
    await eventually(() => expect(commands).toEqual(["keepalive", "finalize", "finalize"]));
    expect(moments[2] - moments[1]).toBeGreaterThan(1500);
  });

  test.each(Object.entries(BREAKS))(
    "after %s a stream begins anew, with the sound that has no final word yet",
    async (_, end) => {
      const { streams, startLane } = await withSoniox();
      const { socket, heard } = await startLane();
      // A tenth of a second each.
      const [settled, open, later] = [1, 2, 3].map((byte) => Buffer.alloc(4800, byte));
      socket.send(settled);
      socket.send(open);
      const soundOf = (stream: number) =>
        streams[stream]?.received.filter((frame) => typeof frame !== "string");
      await eventually(() => expect(soundOf(0)).toHaveLength(2));
      const tokens = [
        { text: "Hello", is_final: true },
        { text: " a", is_final: false },
      ];
      streams[0].say({ tokens, final_audio_proc_ms: 100 });
      await eventually(() => expect(heard).toHaveLength(2));
      end(streams[0]);
      await eventually(() => expect(soundOf(1)).toEqual([open]));
      // Its sentence is finished, though nobody speaks.
      await eventually(() => expect(streams[1].received).toContain('{"type":"finalize"}'));
      socket.send(later);
      await eventually(() => expect(soundOf(1)).toEqual([open, later]));
      // The first word of a stream has no blank before it.
      streams[1].say({ tokens: [{ text: "again", is_final: true }] });
      await eventually(() => expect(heard.at(-1).tokens).toEqual([{ text: " again", is_final: true }]));
      expect(heard.map(({ type }) => type)).toEqual([
        "caption.session.open",
        "soniox.result",
        "soniox.result",
      ]);
    },
  );

  test.each([
    [
      { error_code: 401, error_message: "Incorrect API key provided." },
      [1000, "finished"],
      "KESTROVA_SERVER_SONIOX_KEY",
    ],
    [{ error_code: 400, error_message: "Invalid model specified." }, [1000, "finished"], "Invalid model"],
    [{ error_code: 429, error_message: "Too many." }, [1011, ""], "concurrent requests limit"],
  ])("after %j the window knows whether to come back", async (error, end, text) => {
    const { streams, startLane } = await withSoniox();
    const { heard, closed } = await startLane();
    streams[0].say({ tokens: [] });
    streams[0].say(error);
    expect(await closed).toEqual(end);
    expect(heard[1]).toEqual({
      type: "caption.error",
      message: expect.stringContaining(text),
      ...(end[0] === 1000 && { isFinal: true }),
    });
  });

  test("however often it breaks, a stream that goes on writing needs no window", async () => {
    const { streams, startLane } = await withSoniox();
    const { heard } = await startLane();
    vi.useFakeTimers({ toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    for (const time of [0, 1, 2, 3]) {
      await eventually(() => expect(streams[time]?.received).toHaveLength(1));
      vi.setSystemTime(Date.now() + 3000);
      streams[time].say({ tokens: [{ text: `${time}`, is_final: true }] });
      await eventually(() => expect(heard).toHaveLength(time + 2));
      streams[time].socket.terminate();
    }
    await eventually(() => expect(streams).toHaveLength(5));
  });

  test("a connection that can't be mended within seconds is one for the window to make", async () => {
    const { streams, startLane } = await withSoniox();
    const { heard, closed } = await startLane();
    streams[0].say({ tokens: [{ text: "Hello", is_final: true }] });
    await eventually(() => expect(heard).toHaveLength(2));
    const cutting = setInterval(() => streams.at(-1)!.socket.terminate(), 20);
    expect(await closed).toEqual([1011, ""]);
    clearInterval(cutting);
    expect(streams.length).toBeGreaterThan(3);

    const silent = await startLane();
    streams.at(-1)!.socket.terminate();
    expect(await silent.closed).toEqual([1011, ""]);
  });
});

describe("the socket has no token, so", () => {
  test("no web page may open it", async () => {
    const { address } = await withSoniox();
    const [error] = await once(new WebSocket(address, { origin: "null" }), "error");
    expect(error.message).toContain("403");
  });

  test("it starts nothing for a stranger, for nonsense or for somebody who says nothing", async () => {
    const { streams, startLane, connect } = await withSoniox();
    const silent = await connect();
    const lanes = [silent, await startLane({ clientId: "nobody" }), await startLane({ clientId: {} })];
    lanes.push(await startLane({ type: "transcript.read" }));
    for (const { closed, heard } of lanes) {
      expect(await closed).toEqual([1008, ""]);
      expect(heard).toEqual([{ type: "caption.error", message: expect.any(String) }]);
    }
    expect(streams).toEqual([]);
  });

  test("a client has few streams, and a frame that is too large ends one", async () => {
    const { startLane } = await withSoniox();
    const lanes = await Promise.all(Array.from({ length: 6 }, () => startLane()));
    expect((await startLane()).heard[0].message).toContain("too many");
    lanes[0].socket.send(Buffer.alloc(100_000));
    expect(await lanes[0].closed).toEqual([1009, ""]);
    expect((await startLane()).heard[0].type).toBe("caption.session.open");
  });
});

describe("a stranger keeps nobody from their captions,", () => {
  test("with sockets that say nothing", async () => {
    const { connect, startLane } = await withSoniox();
    const silent = await Promise.all(Array.from({ length: 100 }, () => connect("10.0.0.9")));
    expect((await startLane()).heard[0].type).toBe("caption.session.open");
    expect(await Promise.race(silent.map(({ closed }) => closed))).toEqual([1006, ""]);
  });

  test("with streams in their name, as long as their window is open", async () => {
    const { ann, startLane } = await withSoniox();
    const foreign = await Promise.all(Array.from({ length: 6 }, () => startLane({}, "10.0.0.9")));
    expect((await startLane()).heard[0].message).toContain("too many");
    // The test's own requests come from this machine, as does a stream without a proxy's word.
    await ann.openFeed();
    const own = await Promise.all(Array.from({ length: 6 }, () => startLane({}, "127.0.0.1")));
    expect(own.map(({ heard }) => heard[0].type)).toEqual(Array(6).fill("caption.session.open"));
    expect(await Promise.all(foreign.map(({ closed }) => closed))).toEqual(Array(6).fill([1001, ""]));
    expect((await startLane({}, "127.0.0.1")).heard[0].message).toContain("too many");
    expect((await startLane({}, "10.0.0.9")).heard[0].message).toContain("too many");
  });
});

/** The recogniser and the voice are Debian's. */
describe.runIf(existsSync("/usr/bin/apt-get"))("without a key", () => {
  test("what is said becomes a finished line, though no silence follows it", async () => {
    const { startLane } = await startCaptionServer({});
    const { socket, heard } = await startLane();
    expect(heard[0].notice).toContain("Basic English captions");
    const speech = ["-f", "lavfi", "-i", "flite=text='Why do you want to work here':voice=rms"];
    const audio = execFileSync("ffmpeg", ["-v", "error", ...speech, "-ar", "24000", "-f", "s16le", "-"]);
    socket.send(Buffer.alloc(2160));
    for (let at = 0; at < audio.length; at += 8192) socket.send(audio.subarray(at, at + 8192));
    await eventually(() => expect(heard.at(-1).tokens?.[0].is_final).toBe(true));
    expect(heard.at(-1).tokens[0].text).toMatch(/^Why .*want to work.*\?$/);
    expect(heard[1].tokens[0].is_final).toBe(false);
  });

  test.each([
    ["nothing is installed", { basicModel: "/nowhere" }, ["en"], "install the packages"],
    ["the model can't be loaded", { basicModel: import.meta.dirname }, ["en"], "install the packages"],
    ["the interview is not in English", {}, ["ja"], "English only"],
  ])("the start says what to set up when %s", async (_, settings, languageHints, advice) => {
    const { startLane } = await startCaptionServer(settings);
    const { heard } = await startLane({ languageHints, language: languageHints[0] });
    expect(heard).toEqual([{ type: "caption.error", message: expect.stringContaining(advice) }]);
    expect(heard[0].message).toContain("KESTROVA_SERVER_SONIOX_KEY");
  });
});
