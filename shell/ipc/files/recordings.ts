import { createReadStream } from "node:fs";
import {
  appendFile,
  truncate as cutBack,
  mkdir,
  open,
  readdir,
  rename,
  stat,
  writeFile,
} from "node:fs/promises";
import { dirname, join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { App, IpcMain } from "electron";
import { handleResult } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { localDayKey } from "#lib/time/zonedDates";
import { asRecord, asText, isFiniteNumber, trimmedText } from "#lib/values";
import { bytesOf, requirePath } from "../received";
import { freePath } from "./names";
import { readRecordingsFolder } from "./settingsFiles";
import { beginWebm, finishWebm, followWebm, reopenWebm, type WebmIndex } from "./webmIndex";

/** The first line of a transcript; an id that was not given is "". */
interface TranscriptMetaLine {
  type: "meta";
  sessionId: string;
  interviewId: string;
  startedAt: number;
}

const jsonLine = (record: unknown) => `${JSON.stringify(record)}\n`;

/** A full disk takes half a line, to which the next one would be glued. */
async function appendWhole(path: string, text: string): Promise<void> {
  const { size } = await stat(path).catch(() => ({ size: 0 }));
  try {
    await appendFile(path, text);
  } catch (failure) {
    await cutBack(path, size).catch(() => {});
    throw failure;
  }
}

const LONGEST_HEAD = 64 * 1024;
const LONGEST_PIECE = 1024 * 1024;

/** A full disk or a crash cuts a recording off within a picture, past which no player gets: the index takes that place. */
async function writeIndex(path: string, grown: WebmIndex): Promise<void> {
  const index = { ...grown, length: grown.wholeTo };
  const file = await open(path, "r+");
  try {
    await file.truncate(index.length);
    for (const { at, bytes } of finishWebm(index)) await file.write(bytes, 0, bytes.length, at);
  } catch {
    // Without room for the index, the recording is kept without one.
    await file.truncate(index.length);
  } finally {
    await file.close();
  }
}

const SCANNER_PATIENCE_MS = 10_000;

/** Windows refuses as long as another program, such as a virus scanner, reads the file. */
async function renameWhenFree(path: string, target: string): Promise<void> {
  for (const end = Date.now() + SCANNER_PATIENCE_MS; ; await wait(250)) {
    try {
      return await rename(path, target);
    } catch (failure) {
      const { code = "" } = failure as NodeJS.ErrnoException;
      if (!["EACCES", "EBUSY", "EPERM"].includes(code) || process.platform !== "win32" || Date.now() > end)
        throw failure;
    }
  }
}

/** What a crash cut off has neither index nor length. */
async function indexLeftRecording(path: string): Promise<void> {
  let index: WebmIndex | null = null;
  for await (const piece of createReadStream(path, { highWaterMark: LONGEST_PIECE })) {
    index = index ? followWebm(index, piece) : reopenWebm(piece);
    if (!index) return;
  }
  if (index?.cues.length) await writeIndex(path, index);
}

/** A file that still grows was written to just now. */
const LEFT_AFTER_MS = 60_000;

/** After a crash a recording stays behind under its hidden name. It gets one that can be seen. */
async function showLeftRecordings(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    if (!/^\.stream-.*\.webm$/.test(name)) continue;
    const path = join(folder, name);
    const { mtime } = await stat(path);
    if (Date.now() - mtime.getTime() < LEFT_AFTER_MS) continue;
    await indexLeftRecording(path).catch(() => {});
    await rename(
      path,
      freePath(join(folder, `interview-recovered-${localDayKey(mtime)}.webm`), (number) => `-${number}`),
    );
  }
}

export interface RecordingsDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle">;
}

/** The two files that grow during a live interview. The page sends the next piece when the last one is written. */
export function registerRecordings({ app, ipcMain }: RecordingsDependencies): void {
  const showLeft = () => showLeftRecordings(readRecordingsFolder(app)).catch(() => {});
  // Once more for what was still written to a moment before the start.
  for (const delay of [0, LEFT_AFTER_MS]) setTimeout(showLeft, delay).unref();

  /** Of the recordings that grow, by their paths: the index, or all that was written, as long as the head isn't whole. */
  const growing = new Map<string, WebmIndex | Buffer>();

  handleResult(
    ipcMain,
    bridgeMembers.appendRecordingChunk,
    "Failed to append recording chunk.",
    async (chunk) => {
      const { filePath, arrayBuffer, truncate, keptBytes } = asRecord(chunk);
      const path = requirePath(trimmedText(filePath), "Invalid recording path.");
      const bytes = bytesOf(arrayBuffer);
      if (!bytes) throw new Error("Missing chunk payload.");
      await mkdir(dirname(path), { recursive: true });
      // Nothing of an old recording may stand in the way of this one.
      if (truncate === true) await showLeftRecordings(dirname(path)).catch(() => {});
      const kept = isFiniteNumber(keptBytes) ? keptBytes : undefined;
      const known = truncate === true ? Buffer.alloc(0) : growing.get(path);
      if (Buffer.isBuffer(known)) {
        // A recorder that waits for its first picture begins with a few bytes.
        const all = Buffer.concat([known.subarray(0, kept), bytes]);
        const begun = beginWebm(all);
        await writeFile(path, begun?.bytes ?? all);
        if (begun || all.length < LONGEST_HEAD) growing.set(path, begun?.index ?? all);
        else growing.delete(path);
        return;
      }
      // The page doesn't know of the room in the head.
      if (kept !== undefined) await cutBack(path, kept + (known?.room ?? 0));
      await appendFile(path, bytes);
      if (known) growing.set(path, followWebm(known, Buffer.from(bytes)));
    },
  );
  // Renamed, not copied: a long interview is gigabytes.
  handleResult(
    ipcMain,
    bridgeMembers.finishRecording,
    "Failed to save mixed interview recording.",
    async (recording) => {
      const { streamPath, targetPath } = asRecord(recording);
      const path = freePath(requirePath(targetPath, "Invalid recording path."), (number) => `-${number}`);
      const source = requirePath(streamPath, "Invalid recording path.");
      const index = growing.get(source);
      growing.delete(source);
      if (index && "cues" in index && index.cues.length > 0) await writeIndex(source, index).catch(() => {});
      await renameWhenFree(source, path);
      return path;
    },
  );
  handleResult(
    ipcMain,
    bridgeMembers.initInterviewTranscript,
    "Failed to initialize interview transcript.",
    async (transcript) => {
      const { sessionDir, sessionId, interviewId, startedAt } = asRecord(transcript);
      const folder = requirePath(trimmedText(sessionDir), "Session directory is required.");
      await mkdir(folder, { recursive: true });
      const transcriptPath = join(folder, "transcript.jsonl");
      const meta: TranscriptMetaLine = {
        type: "meta",
        sessionId: asText(sessionId),
        interviewId: asText(interviewId),
        startedAt: Number(startedAt) || Date.now(),
      };
      await writeFile(transcriptPath, jsonLine(meta));
      return { transcriptPath };
    },
  );
  handleResult(
    ipcMain,
    bridgeMembers.appendInterviewTranscriptLine,
    "Failed to append interview transcript line.",
    async (entry) => {
      const { transcriptPath, line } = asRecord(entry);
      const refusal = "Transcript path and line are required.";
      const path = requirePath(trimmedText(transcriptPath), refusal);
      if (typeof line !== "object" || line === null) throw new Error(refusal);
      await appendWhole(path, jsonLine(line));
    },
  );
}
