import { describe, expect, it } from "vitest";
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
