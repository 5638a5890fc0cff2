import { describe, expect, onTestFinished, test, vi } from "vitest";
import type { KestrovaBridge } from "#bridge";
import { openTestWindow, signInAt, startOddServer } from "#client/backend/testWindow";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import { createStore } from "#lib/store";
import type { CaptionLine } from "../captions/captionsState";
import { createContext } from "../context";
import type { CopilotInputs } from "../copilotInputs";
import { createCaptionStorage } from "./captionStorage";
import { exportCaptions } from "./exportCaptions";
import { readLocalTranscript, readRecordingFiles } from "./localTranscript";
import { mayOpenRecording, mayOpenTranscript } from "./paths";
import { loadSessionCaptions } from "./savedCaptions";

const eventually = (check: () => void) => vi.waitFor(check, { timeout: 15_000 });
const stored = (id: string, offsetMs: number): TranscriptLine => ({
  id,
  speaker: "candidate",
  text: id,
  ts: 1000 + offsetMs,
  offsetMs,
});
const asFile = (lines: object[]) =>
  lines.map((line) => `${JSON.stringify({ type: "line", ...line })}\n`).join("");

/** A device with a disk, and a server that can be away. */
async function openDevice(bridge: Partial<KestrovaBridge> = {}) {
  const files = new Map<string, string>();
  const server = {
    isAway: false,
    isRefusing: false,
    sessions: new Map<string, { lines: TranscriptLine[] }>(),
  };
  openTestWindow({
    bridge: {
      initInterviewTranscript: async (start) => ({ transcriptPath: `${start?.sessionDir}/transcript.jsonl` }),
      async appendInterviewTranscriptLine(entry) {
        const { transcriptPath = "", line } = entry ?? {};
        files.set(transcriptPath, `${files.get(transcriptPath) ?? ""}${JSON.stringify(line)}\n`);
        return true as const;
      },
      fileExists: async (path) => files.has(path),
      readFile: async (path) => new TextEncoder().encode(files.get(path)),
      ...bridge,
    },
  });
  const { url, requests } = await startOddServer((response, { address, body }) => {
    if (server.isAway) return response.destroy();
    if (server.isRefusing) return response.writeHead(403).end('{"error":"You may no longer edit this."}');
    const { clientId, lines = [], sessionId, ...fields } = JSON.parse(body || "{}");
    const [, interviewId, id = sessionId] =
      /interviews\/(\w+)\/copilot-sessions(?:\/([\w-]+))?/.exec(address) ?? [];
    const session = server.sessions.get(id) ?? { lines: [] };
    if (body)
      server.sessions.set(id, Object.assign(session, fields, { lines: [...session.lines, ...lines] }));
    const artifact = { id, interviewId, ...fields, lineCount: session.lines.length };
    response.end(JSON.stringify({ lines: session.lines, artifact }));
  });
  signInAt(url);
  for (const level of ["warn", "error"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const target = { serverUrl: url, clientId: "client-1" };

  function openStorage() {
    const artifacts: SessionArtifact[] = [];
    const saveSessionArtifact = (_id: string, artifact: SessionArtifact) => artifacts.push(artifact);
    const interviews = { ...createStore({}), saveSessionArtifact };
    const inputs = { workspace: createStore(target), profiles: createStore([]), interviews };
    const context = createContext(inputs as unknown as CopilotInputs, {});
    const storage = createCaptionStorage(context, context.state.storage, async () => "C:\\Videos");
    onTestFinished(storage.stop);
    const say = (id: string, fields: Partial<CaptionLine> = {}, isNew = true) =>
      storage.takeLine(
        { id, text: id, ts: Date.now(), speaker: "candidate", pending: false, ...fields },
        isNew,
      );
    const log = () => context.state.session.get().sessionLog.map(({ message }) => message);
    const status = () => context.state.session.get().status;
    const activeSession = () => context.state.storage.get().activeSession;
    return { ...storage, say, artifacts, log, status, activeSession };
  }
  const onServer = () => [...server.sessions.values()].map(({ lines }) => lines.map(({ text }) => text));
  const onDisk = () =>
    [...files.values()].map((text) =>
      text
        .trim()
        .split("\n")
        .map((line) => JSON.parse(line).text),
    );
  return { files, server, requests, target, openStorage, onServer, onDisk };
}

describe("during a call", () => {
  test("finished lines are stored once in both places, and an unfinished one reaches the server at the pause", async () => {
    const { openStorage, onServer, onDisk } = await openDevice();
    const storage = openStorage();
    await storage.startCaptionStorage("first");
    storage.say("a");
    storage.say("b");
    storage.say("c", { pending: true });
    await eventually(() => expect(onServer()).toEqual([["a", "b"]]));
    await Promise.all([storage.flushCaptionPersistence(), storage.saveSessionArtifactSnapshot("/one.webm")]);
    await storage.finalizeCaptionSession();
    expect([onServer(), onDisk()]).toEqual([[["a", "b", "c"]], [["a", "b"]]]);
    expect(storage.artifacts.at(-1)).toMatchObject({
      interviewId: "first",
      lineCount: 3,
      captionsOnServer: true,
      endedAt: expect.any(Number),
      recordingPath: "/one.webm",
      transcriptPath: expect.stringMatching(/^C:\/Videos\/sessions\/first\/first-\d+\/transcript\.jsonl$/),
    });
  });

  test("a recording that is saved late joins its own session, which stays ended", async () => {
    const { openStorage, server } = await openDevice();
    const storage = openStorage();
    await storage.startCaptionStorage("first");
    const link = storage.recordingLinker();
    server.isAway = true;
    await storage.finalizeCaptionSession();
    server.isAway = false;
    await storage.startCaptionStorage("second");
    await link("/late.webm");
    const [first, second] = server.sessions.values();
    expect(first).toMatchObject({ recordingPath: "/late.webm", endedAt: expect.any(Number) });
    expect(second).not.toHaveProperty("recordingPath");
  });

  test("the transcript file tells where the recording went on, also when that is saved after the session", async () => {
    const { openStorage, files } = await openDevice();
    const storage = openStorage();
    await storage.startCaptionStorage("first");
    const { startedAt } = storage.activeSession()!;
    storage.say("a");
    const link = storage.recordingFileLinker();
    await storage.finalizeCaptionSession("/one.webm");
    await storage.startCaptionStorage("second");
    await link("/two.webm", startedAt + 5000);
    const [transcript] = files.keys();
    expect(await readRecordingFiles(transcript!)).toEqual([{ path: "/two.webm", offsetMs: 5000 }]);
    expect(await readLocalTranscript(transcript!)).toHaveLength(1);
  });

  test("no line is filed under another session, also when that could not be opened at once", async () => {
    const { openStorage, server, onServer } = await openDevice();
    const storage = openStorage();
    await storage.startCaptionStorage("first");
    storage.say("a");
    await storage.startCaptionStorage("second");
    storage.say("a", { speaker: "interviewer" }, false);
    storage.say("b");
    await storage.flushCaptionPersistence();
    server.isAway = true;
    await storage.startCaptionStorage("third");
    server.isAway = false;
    storage.say("c");
    await storage.finalizeCaptionSession();
    await eventually(() => expect(onServer()).toEqual([["a"], ["b"], ["c"]]));
  });

  test("a server that refuses the lines only later is told of, and so is that it takes them again", async () => {
    const { openStorage, server, onServer } = await openDevice();
    const storage = openStorage();
    server.isAway = true;
    await storage.startCaptionStorage("first");
    Object.assign(server, { isAway: false, isRefusing: true });
    storage.say("a");
    await eventually(() => expect(storage.status()).toBe("Captions are not being saved."));
    expect(storage.log().at(-1)).toBe("You may no longer edit this.");
    expect(storage.activeSession()).toMatchObject({ isRefused: true });
    server.isRefusing = false;
    storage.say("b");
    await eventually(() => expect(storage.status()).toBe("Captions are being saved again."));
    expect(onServer()).toEqual([["a", "b"]]);

    // The next call hears nothing of what is refused to the last one.
    server.isAway = true;
    storage.say("c");
    await storage.finalizeCaptionSession();
    server.isAway = false;
    await storage.startCaptionStorage("second");
    server.isRefusing = true;
    await eventually(() => expect(storage.log().at(-1)).toBe("You may no longer edit this."));
    expect(storage.status()).toBe("Captions are being saved again.");
  });

  test("a session that kept nothing is not reported", async () => {
    const storage = (await openDevice()).openStorage();
    await storage.startCaptionStorage("first");
    await storage.finalizeCaptionSession();
    expect(storage.artifacts).toEqual([]);
  });

  test.each(["it is back", "the application starts again"])(
    "what the server missed is sent when %s",
    async (when) => {
      const { openStorage, server, onServer } = await openDevice();
      let storage = openStorage();
      await storage.startCaptionStorage("first");
      server.isAway = true;
      storage.say("a");
      await storage.finalizeCaptionSession("/one.webm");
      expect(storage.artifacts).toMatchObject([{ lineCount: 1, captionsOnServer: false }]);
      expect(storage.log().at(-1)).toContain("Could not finalize");
      server.isAway = false;
      if (when !== "it is back") {
        storage.stop();
        storage = openStorage();
      }
      await eventually(() => expect(onServer()).toEqual([["a"]]));
      await eventually(() => expect(localStorage.getItem("kestrova.copilot-unsent.v1")).toBe("[]"));
      expect([...server.sessions.values()]).toMatchObject([
        { recordingPath: "/one.webm", endedAt: expect.any(Number) },
      ]);
    },
  );
});

describe("a saved session", () => {
  const artifact = {
    id: "first-1000",
    interviewId: "first",
    startedAt: 1000,
    lineCount: 2,
    captionsOnServer: true,
  };
  const path = "/videos/sessions/first/first-1000/transcript.jsonl";

  async function openReview() {
    const device = await openDevice();
    const load = (fields = {}) =>
      loadSessionCaptions(
        { ...artifact, ...fields },
        { ...device.target, interviewId: "first", recordingsRoot: "/videos" },
      );
    return { ...device, load };
  }

  test("is shown with the lines that only the file has, and the server gets them", async () => {
    const { files, server, load, onServer } = await openReview();
    server.sessions.set(artifact.id, { lines: [stored("a", 10)] });
    files.set(
      path,
      `{"type":"meta"}\nbroken\n${asFile([stored("b", 20), { ...stored("a", 10), text: "older" }])}`,
    );
    expect(await load()).toEqual({ lines: [stored("a", 10), stored("b", 20)], source: "server" });
    await eventually(() => expect(onServer()).toEqual([["a", "b"]]));
  });

  test("is read from the file while the server is away; without either, the reason is told", async () => {
    const { files, server, load } = await openReview();
    server.sessions.set("transcript", { lines: [stored("of another session", 1)] });
    expect((await load()).error).toContain("the exact session transcript returned none");
    server.isAway = true;
    expect((await load()).error).toContain("fetch failed");
    files.set("/secrets.txt", asFile([stored("secret", 1)]));
    files.set(path, asFile([{ ...stored("b", 20), offsetMs: 0 }, stored("a", 0)]));
    const { lines, source } = await load({ transcriptPath: "/secrets.txt" });
    expect([source, lines.map(({ id, offsetMs }) => [id, offsetMs])]).toEqual([
      "local",
      [
        ["b", 20],
        ["a", 0],
      ],
    ]);
  });

  test("is found under the id that its start time gives", async () => {
    const { server, load } = await openReview();
    server.sessions.set("first-1", { lines: [stored("a", 10)] });
    expect((await load({ id: "first" })).lines).toEqual([stored("a", 10)]);
  });

  test.each([
    ["txt", "[01:05] Candidate: a\n\n[1:02:03] Interviewer: b"],
    [
      "jsonl",
      '"ts":66000,"offsetMs":65000}\n{"type":"line","id":"b","speaker":"interviewer","text":"b","ts":3724000,"offsetMs":3723000,"sonioxSpeaker":"2"}\n',
    ],
  ] as const)("is exported as %s", async (format, ending) => {
    let written = "";
    await openDevice({
      showSaveFileDialog: async (options) => ({ cancelled: false, filePath: `/out/${options?.defaultPath}` }),
      async saveBlob(bytes) {
        written = new TextDecoder().decode(bytes);
        return { ok: true };
      },
    });
    const lines = [
      stored("a", 65_000),
      { ...stored("b", 3_723_000), speaker: "interviewer", sonioxSpeaker: "2" } as const,
    ];
    const session = { ...artifact, startedAt: Date.UTC(2024, 4, 1, 14, 30) };
    const { filePath } = await exportCaptions(session, { interviewLabel: "Acme Inc./Lead", format, lines });
    expect(filePath).toBe(`/out/Acme_Inc_Lead-captions-2024-05-01-14-30.${format}`);
    expect(written.slice(-ending.length)).toBe(ending);
  });
});

test.each([
  ["/home/ann/Videos/", true],
  ["D:\\Videos\\", true],
  ["\\\\nas\\ann\\calls\\", true],
  ["\\\\nas\\ann\\calls-of-others\\", false],
  ["\\\\nas\\ann\\calls\\..\\..\\bob\\", false],
  ["//evil/share/", false],
  ["/\\evil\\share\\", false],
  ["\\??\\UNC\\evil\\share\\", false],
  ["https://evil.example/", false],
])("a session's files in %j may be opened: %s", (folder, mayOpen) => {
  const root = "\\\\nas\\ann\\calls";
  expect(mayOpenRecording(`${folder}a.webm`, root)).toBe(mayOpen);
  expect(mayOpenTranscript(`${folder}transcript.jsonl`, root)).toBe(mayOpen);
  expect([mayOpenRecording(`${folder}a.exe`, root), mayOpenTranscript(`${folder}id_rsa`, root)]).toEqual([
    false,
    false,
  ]);
});
