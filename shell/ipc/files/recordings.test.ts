import { appendFileSync, readdirSync, readFileSync, utimesSync } from "node:fs";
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

  /** Sizes are unknown as the recorder leaves them, or take one byte. */
  const element = (name: string, ...content: Buffer[]) => {
    const all = Buffer.concat(content);
    const size = ["18538067", "1f43b675"].includes(name)
      ? "01ffffffffffffff"
      : (0x80 + all.length).toString(16);
    return Buffer.concat([Buffer.from(name + size, "hex"), all]);
  };
  const hex = (text: string) => Buffer.from(text, "hex");
  const CLUSTER = "1f43b675";
  /** Its blocks by track, time and whether they are whole pictures. What marks a cluster is also in their content. */
  const cluster = (time: string, ...blocks: string[]) =>
    element(CLUSTER, element("e7", hex(time)), ...blocks.map((block) => element("a3", hex(block + CLUSTER))));
  const trackOf = (number: string, type: string) =>
    element("ae", element("d7", hex(number)), element("83", hex(type)));
  const headWith = (...tracks: Buffer[]) =>
    Buffer.concat([
      element("1a45dfa3"),
      element("18538067"),
      element("1549a966", element("2ad7b1", hex("0f4240"))),
      element("1654ae6b", ...tracks),
    ]);
  const SOUND = trackOf("01", "02");
  const clusters = Buffer.concat([
    cluster("00", "81000080", "82000580"),
    cluster("0100", "81000080", "82000900"),
    cluster("0200", "82000080", "82002a00"),
  ]);

  it.each([
    ["a picture", headWith(SOUND, trackOf("02", "01")), [5, 0x200]],
    ["sound alone", headWith(SOUND), [0, 0x100]],
  ])("gives a recording with %s an index and a length, wherever its chunks end", async (_, head, times) => {
    const { bridge } = startApplication();
    const filePath = inHome("r/.stream.webm");
    for (const size of [1, 7, 1000]) {
      const recorded = Buffer.concat([head, clusters]);
      const sent: Buffer[] = [];
      for (let at = 0; at < recorded.length; at += size) sent.push(recorded.subarray(at, at + size));
      let keptBytes = 0;
      for (const [place, arrayBuffer] of sent.entries()) {
        await bridge.appendRecordingChunk({ filePath, arrayBuffer, truncate: place === 0, keptBytes });
        keptBytes += arrayBuffer.length;
      }
      const file = readFileSync(
        await bridge.finishRecording({ streamPath: filePath, targetPath: inHome("r/indexed.webm") }),
      );
      const segmentAt = element("1a45dfa3").length + element("18538067").length;
      const cuesAt = segmentAt + file.readUIntBE(file.indexOf(hex("53ac")) + 6, 6);
      expect(file.toString("hex", cuesAt, cuesAt + 4)).toBe("1c53bb6b");
      const cues: number[] = [];
      for (
        let at = file.indexOf(hex("b310000006"), cuesAt);
        at > 0;
        at = file.indexOf(hex("b310000006"), at + 1)
      ) {
        cues.push(file.readUIntBE(at + 5, 6));
        const clusterAt = segmentAt + file.readUIntBE(file.indexOf(hex("f110000006"), at) + 5, 6);
        expect(file.toString("hex", clusterAt, clusterAt + 4)).toBe(CLUSTER);
      }
      expect(cues).toEqual(times);
      expect(file.readDoubleBE(file.indexOf(hex("4489")) + 6)).toBe(0x22a);
    }
  });

  it("gives what a crash or a full disk cut off the index and length of its whole pictures", async () => {
    const { bridge } = startApplication();
    const whole = Buffer.concat([headWith(SOUND, trackOf("02", "01")), clusters]);
    const record = (filePath: string, arrayBuffer: Buffer) =>
      bridge.appendRecordingChunk({ filePath, arrayBuffer, truncate: true });
    const folder = inHome("videos", "Kestrova-Interview-Recordings");
    const left = join(folder, ".stream-4.webm");
    const torn = element("a3", hex(`82002a00${CLUSTER}`)).subarray(0, -1);
    await record(left, Buffer.concat([whole, torn]));
    utimesSync(left, new Date(2026, 2, 10), new Date(2026, 2, 10));
    await record(inHome("r/.stream.webm"), whole);
    const finish = (name: string) =>
      bridge.finishRecording({ streamPath: inHome("r/.stream.webm"), targetPath: inHome("r", name) });
    const saved = await finish("whole.webm");
    await record(inHome("r/.stream.webm"), Buffer.concat([whole, torn]));
    // The rest was refused, after a part of it.
    appendFileSync(inHome("r/.stream.webm"), torn);
    expect(readFileSync(await finish("full.webm"))).toEqual(readFileSync(saved));
    startApplication();
    const recovered = join(folder, "interview-recovered-2026-03-10.webm");
    await vi.waitFor(() => expect(readFileSync(recovered)).toEqual(readFileSync(saved)));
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
      utimesSync(join(folder, name), new Date(2026, 2, 9), new Date(2026, 2, 9));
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
