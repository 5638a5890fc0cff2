import { readdirSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it, vi } from "vitest";
import { bytes, inHome, startApplication, textOf } from "../testApplication";

describe("recordings and transcripts", () => {
  it("streams a recording, beginning anew on the first chunk", async () => {
    const { bridge } = startApplication();
    const filePath = inHome("r/mixed.webm");
    await bridge.appendRecordingChunk({ filePath, arrayBuffer: bytes("leftover") });
    await bridge.appendRecordingChunk({ filePath, arrayBuffer: bytes("one"), truncate: true });
    await bridge.appendRecordingChunk({ filePath, arrayBuffer: bytes("two").buffer });
    expect(textOf(filePath)).toBe("onetwo");
    await expect(bridge.appendRecordingChunk()).rejects.toThrow("Invalid recording path.");
    await expect(bridge.appendRecordingChunk({ filePath } as never)).rejects.toThrow(
      "Missing chunk payload.",
    );
  });

  it("drops what a failed write left behind, and never saves a recording over another", async () => {
    const { bridge } = startApplication();
    const streamPath = inHome("r/.stream.webm");
    const save = async (text: string) => {
      await bridge.appendRecordingChunk({
        filePath: streamPath,
        arrayBuffer: bytes("head, ha"),
        truncate: true,
      });
      await bridge.appendRecordingChunk({ filePath: streamPath, arrayBuffer: bytes(text), keptBytes: 6 });
      return bridge.finishRecording({ streamPath, targetPath: inHome("r/call.webm") });
    };
    expect([await save("first"), await save("second")]).toEqual([
      inHome("r/call.webm"),
      inHome("r/call-2.webm"),
    ]);
    expect([textOf(inHome("r/call.webm")), textOf(inHome("r/call-2.webm"))]).toEqual([
      "head, first",
      "head, second",
    ]);
    expect(await bridge.fileExists(streamPath)).toBe(false);
  });

  it("gives what a crash left behind a name that can be seen, and leaves what still grows alone", async () => {
    const { bridge } = startApplication();
    const folder = inHome("videos", "Kestrova-Interview-Recordings");
    const record = (name: string) =>
      bridge.appendRecordingChunk({
        filePath: join(folder, name),
        arrayBuffer: bytes(name),
        truncate: true,
      });
    const crashDuring = (name: string) =>
      utimesSync(join(folder, name), new Date("2026-03-09"), new Date("2026-03-09"));
    await record(".stream-1.webm");
    await record(".stream-2.webm");
    crashDuring(".stream-1.webm");
    await record(".stream-3.webm");
    const recovered = "interview-recovered-2026-03-09";
    const recordings = () => readdirSync(folder).sort();
    expect(recordings()).toEqual([".stream-2.webm", ".stream-3.webm", `${recovered}.webm`]);
    crashDuring(".stream-2.webm");
    startApplication();
    await vi.waitFor(() =>
      expect(recordings()).toEqual([".stream-3.webm", `${recovered}-2.webm`, `${recovered}.webm`]),
    );
  });

  it("writes a transcript line by line, and afresh when it is started again", async () => {
    const { bridge } = startApplication();
    const start = () =>
      bridge.initInterviewTranscript({ sessionDir: inHome("s"), sessionId: "s1", startedAt: 5 });
    const { transcriptPath } = await start();
    const append = (line: unknown) =>
      bridge.appendInterviewTranscriptLine({ transcriptPath, line: line as object });
    await append({ type: "line", text: "Hi" });
    const meta = '{"type":"meta","sessionId":"s1","interviewId":"","startedAt":5}\n';
    expect(textOf(transcriptPath)).toBe(`${meta}{"type":"line","text":"Hi"}\n`);
    for (const line of ["text", null]) {
      await expect(append(line)).rejects.toThrow("Transcript path and line are required.");
    }
    await start();
    expect(textOf(transcriptPath)).toBe(meta);
    await expect(bridge.initInterviewTranscript()).rejects.toThrow("Session directory is required.");
  });
});
