/*
 * Runs the stream file against a disk held in a string, where chosen writes fail halfway, and
 * checks what ends up in the file, what is reported and how often. The naming of recordings is
 * tested apart from that.
 */
import { expect, test, vi } from "vitest";
import type { RecordingChunk } from "#bridge";
import { recordingFileBaseName } from "./recording";
import { createStreamFile } from "./streamFile";

/** A disk that takes a byte of a write and then fails, as often as `fails` says. */
async function record(chunks: string[], fails: (write: number) => boolean) {
  // Old content that the first write has to truncate; otherwise it would show up in the result.
  let file = "leftover";
  let writes = 0;
  async function append({ arrayBuffer, truncate, keptBytes }: RecordingChunk): Promise<void> {
    const text = new TextDecoder().decode(arrayBuffer);
    const isFailing = fails(++writes);
    // A failing write leaves one character behind: "head o" is cut back to 5 before "one " is
    // written again. Characters equal bytes only for ASCII chunks.
    file = (truncate ? "" : file.slice(0, keptBytes)) + (isFailing ? text[0] : text);
    if (isFailing) throw new Error("ENOSPC: no space left on device, write");
  }
  const onFailure = vi.fn();
  const stream = createStreamFile("/recordings/.stream.webm", append, onFailure);
  for (const chunk of chunks) stream.add(new Blob([chunk]));
  return { ...(await stream.close()), file, told: onFailure.mock.calls.flat() };
}

test.each([1, 2, 3])(
  "a chunk whose write fails (write %i) is written again, in its place",
  async (failing) => {
    // The empty chunk causes no write, so 5 + 4 + 3 = 12 bytes.
    expect(await record(["head ", "", "one ", "two"], (write) => write === failing)).toEqual({
      file: "head one two",
      writtenBytes: 12,
      failure: null,
      told: ["The disk is full"],
    });
  },
);

test("a recording whose end can't be written is known to be incomplete, and that is told once", async () => {
  expect(await record(["head ", "one ", "two"], (write) => write > 1)).toMatchObject({
    writtenBytes: 5,
    failure: "The disk is full",
    told: ["The disk is full"],
  });
});

test("a recording is named by its interview and its time, with nothing that a file system refuses", () => {
  // Months count from zero: 2 is March.
  const at = new Date(2026, 2, 9, 7, 5);
  const interview = { companyName: " Müller/Söhne: KG ", title: "Staff Engineer (Go)" };
  expect(recordingFileBaseName(interview, at)).toBe(
    "interview-Müller-Söhne-KG-Staff-Engineer-Go-2026-03-09-07.05-mixed",
  );
  expect(recordingFileBaseName({ companyName: "हिन्दी समाचार", title: "" }, at)).toContain("-हिन्दी-समाचार-");
  expect(recordingFileBaseName(null, at)).toBe("interview-2026-03-09-07.05-mixed");
});
