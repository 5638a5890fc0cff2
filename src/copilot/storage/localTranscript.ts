import type { TranscriptLine } from "#lib/records/captions";
import { hasTexts, isFiniteNumber, parseJsonOrNull, trimmedText, withoutMissing } from "#lib/values";
import { sessionTranscriptDir } from "./paths";

/** The transcript file of a session. It is the second copy, so none of its failures stops anything. */

export async function initLocalTranscript(
  recordingsRoot: string,
  session: { interviewId: string; sessionId: string; startedAt: number },
): Promise<string | undefined> {
  const sessionDir = sessionTranscriptDir(recordingsRoot, session.interviewId, session.sessionId);
  const made = await window.kestrova?.initInterviewTranscript({ sessionDir, ...session }).catch(() => null);
  return made?.transcriptPath;
}

/** A line as files have it, with its fields in their order. */
export function toFileRecord({ id, speaker, text, ts, offsetMs, sonioxSpeaker }: TranscriptLine) {
  return { type: "line", id, speaker, text, ts, offsetMs, ...(sonioxSpeaker && { sonioxSpeaker }) };
}

async function appendRecord(transcriptPath: string, line: object): Promise<boolean> {
  try {
    await window.kestrova?.appendInterviewTranscriptLine({ transcriptPath, line });
    return true;
  } catch {
    return false;
  }
}

export const appendLocalTranscriptLine = (transcriptPath: string, line: TranscriptLine) =>
  appendRecord(transcriptPath, toFileRecord(line));

/** A file of the session's recording, and the moment of the session at which it begins. */
export interface RecordingFile {
  path: string;
  offsetMs: number;
}

export const appendRecordingFile = (transcriptPath: string, { path, offsetMs }: RecordingFile) =>
  appendRecord(transcriptPath, { type: "recording", path, offsetMs });

async function readRecords(path: string): Promise<unknown[]> {
  try {
    if (!(await window.kestrova?.fileExists(path))) return [];
    const text = new TextDecoder().decode(await window.kestrova?.readFile(path));
    return text.split("\n").map(parseJsonOrNull);
  } catch {
    return [];
  }
}

/** The files in which the recording went on. */
export async function readRecordingFiles(transcriptPath: string): Promise<RecordingFile[]> {
  return (await readRecords(transcriptPath)).flatMap((record) =>
    hasTexts(record, "path") && record.type === "recording" && isFiniteNumber(record.offsetMs)
      ? [{ path: record.path, offsetMs: record.offsetMs }]
      : [],
  );
}

function readLine(record: unknown): TranscriptLine[] {
  if (!hasTexts(record, "id", "text") || record.type !== "line") return [];
  const { id, text, ts, offsetMs } = record;
  if (!id || !text || !isFiniteNumber(offsetMs)) return [];
  const speaker = record.speaker === "candidate" ? "candidate" : "interviewer";
  const sonioxSpeaker = trimmedText(record.sonioxSpeaker) || undefined;
  return [withoutMissing({ id, speaker, text, ts: isFiniteNumber(ts) ? ts : 0, offsetMs, sonioxSpeaker })];
}

/** In the order in which they were said; a line that can't be read is left out alone. */
export async function readLocalTranscript(path: string): Promise<TranscriptLine[]> {
  const lines = (await readRecords(path)).flatMap(readLine);
  return [...new Map(lines.map((line) => [line.id, line])).values()].sort(byOffset);
}

export const byOffset = (a: TranscriptLine, b: TranscriptLine) => a.offsetMs - b.offsetMs;

/** Lines without an offset get one from the earliest time among all. */
export function fillMissingOffsets(lines: TranscriptLine[]): TranscriptLine[] {
  const base = lines.reduce(
    (first, { ts }) => (ts > 0 ? Math.min(first, ts) : first),
    Number.POSITIVE_INFINITY,
  );
  return lines.map((line) =>
    line.offsetMs > 0 ? line : { ...line, offsetMs: Math.max(0, line.ts - base) || 0 },
  );
}
