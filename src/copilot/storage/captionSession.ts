import { getSessionOrgId } from "#client/backend/session";
import { apiErrorMessage, apiErrorStatus, isRetryableNetworkError } from "#lib/backend/errors";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import type { SyncTarget } from "#lib/records/session";
import { withoutMissing } from "#lib/values";
import { type CaptionLine, sortCaptionLines } from "../captions/lines";
import type { Reporter } from "../session/reporter";
import { appendLocalTranscriptLine, appendRecordingFile } from "./localTranscript";
import { type Delivery, deliver, forgetUndelivered, keepUndelivered } from "./outbox";
import type { ActiveCaptionSession } from "./storageState";

/** After the last finished line; while people keep talking, a batch leaves at the latest after the longer time. */
const BATCH_DELAY_MS = 1200;
const LONGEST_BATCH_DELAY_MS = 10_000;
const RETRY_DELAY_MS = 3000;

interface CaptionSessionInputs {
  target: SyncTarget;
  record: ActiveCaptionSession;
  /** Its start, where the server could not be told of it yet. */
  opensAt?: number;
  appendSessionLog: Reporter["appendSessionLog"];
  onArtifact(artifact: SessionArtifact): void;
  /** The server refuses its lines, or takes them again. */
  onRefusal(isRefused: boolean): void;
  /** The workspace closes: nothing is tried again after that. */
  signal: AbortSignal;
}

export type CaptionSession = ReturnType<typeof createCaptionSession>;

/**
 * One stretch of captions on its way into the transcript file and to the server. What the server has not got is sent
 * again until it has, also when the next session has begun.
 */
export function createCaptionSession(inputs: CaptionSessionInputs) {
  const { target, record, appendSessionLog, onArtifact, onRefusal, signal } = inputs;
  const { interviewId, sessionId, startedAt, transcriptPath } = record;
  const address = { ...target, orgId: getSessionOrgId(), interviewId, sessionId };
  const ownIds = new Set<string>();
  /** With whose it is: after a swap the line is written again, and the file's last word holds. */
  const written = new Map<string, CaptionLine["speaker"]>();
  const unwritten = new Map<string, CaptionLine>();
  const unsent = new Map<string, CaptionLine>();
  /** What a pause or the end has to tell the server, until it is told. Each makes a new one, which takes the last one's place. */
  let closing: Delivery["closing"] = null;
  let { opensAt } = inputs;
  let recordingPath: string | undefined;
  let endedAt: number | undefined;
  /** The last batch didn't arrive, and the person was told. */
  let isFailing = false;
  /** The server said that it won't take them. */
  let isRefused = false;
  /** The outbox has what the server hasn't. */
  let isKept = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitsSince: number | undefined;
  // The main process does not order appends that overlap, and the server should not have to.
  let writing = Promise.resolve();
  let sending = Promise.resolve(true);

  const toTranscriptLine = ({ id, speaker, text, ts, sonioxSpeaker }: CaptionLine): TranscriptLine =>
    withoutMissing({ id, speaker, text, ts, offsetMs: Math.max(0, ts - startedAt), sonioxSpeaker });

  function persistAllLocalCaptionLines(): Promise<void> {
    writing = writing.then(async () => {
      if (!transcriptPath) return;
      for (const line of unwritten.values()) {
        if (!(await appendLocalTranscriptLine(transcriptPath, toTranscriptLine(line)))) return;
        written.set(line.id, line.speaker);
        unwritten.delete(line.id);
      }
    });
    return writing;
  }

  /** With the server's own record, or as far as this device knows it. A session that kept nothing is none. */
  function report(onServer: SessionArtifact | null): void {
    const serverCount = onServer?.lineCount ?? 0;
    const lineCount = Math.max(serverCount, written.size);
    if (lineCount === 0 && !recordingPath) return;
    const known = withoutMissing({ id: sessionId, startedAt, endedAt, transcriptPath, recordingPath });
    onArtifact({ ...onServer, ...known, interviewId, lineCount, captionsOnServer: serverCount > 0 });
  }

  function collectUnsentCaptionLines({ includePending }: { includePending: boolean }): CaptionLine[] {
    return [...unsent.values()].filter(({ pending }) => includePending || !pending);
  }

  function deliveryOf(lines: CaptionLine[]): Delivery {
    return { ...address, opensAt, lines: sortCaptionLines(lines).map(toTranscriptLine), closing };
  }

  function keep(): void {
    isKept = true;
    keepUndelivered(deliveryOf(collectUnsentCaptionLines({ includePending: true })));
  }

  async function send(): Promise<void> {
    // Words that a stop or a lost connection left unfinished will never be finished: they go as they are.
    const lines = collectUnsentCaptionLines({ includePending: closing !== null });
    const delivery = deliveryOf(lines);
    const artifact = await deliver(delivery);
    opensAt = undefined;
    for (const line of lines) if (unsent.get(line.id) === line) unsent.delete(line.id);
    const hasClosedMeanwhile = closing !== delivery.closing;
    if (!hasClosedMeanwhile) {
      closing = null;
      if (isKept) forgetUndelivered(sessionId);
      isKept = false;
    }
    if (artifact) report(artifact);
  }

  function syncLater(delay: number): void {
    clearTimeout(timer);
    timer = setTimeout(() => signal.aborted || void syncCaptionLinesToServer(), delay);
  }

  /** Whether the server has all now. It waits for a batch that is under way. */
  function syncCaptionLinesToServer(): Promise<boolean> {
    clearTimeout(timer);
    waitsSince = undefined;
    sending = sending.then(async () => {
      try {
        await send();
        if (isRefused) onRefusal(false);
        isFailing = false;
        isRefused = false;
        return true;
      } catch (error) {
        keep();
        if (!isFailing) {
          isFailing = true;
          console.warn("[Copilot] Failed to sync caption lines to backend.", error);
          appendSessionLog("Caption sync to the server failed - retrying on the next batch.", "warn");
        }
        if (isRetryableNetworkError(error)) syncLater(RETRY_DELAY_MS);
        else if (!isRefused && apiErrorStatus(error)) {
          isRefused = true;
          appendSessionLog(apiErrorMessage(error), "error");
          onRefusal(true);
        }
        return false;
      }
    });
    return sending;
  }

  function scheduleCaptionSync(): void {
    waitsSince ??= Date.now();
    syncLater(Math.min(BATCH_DELAY_MS, waitsSince + LONGEST_BATCH_DELAY_MS - Date.now()));
  }

  /** The session is linked to one recording. Where that went on in another file is in the transcript file. */
  function addRecordingFile(path: string, beganAt: number): Promise<void> {
    writing = writing.then(async () => {
      if (transcriptPath) await appendRecordingFile(transcriptPath, { path, offsetMs: beganAt - startedAt });
    });
    return writing;
  }

  function persistLocalCaptionLine(line: CaptionLine): void {
    if (!transcriptPath || written.get(line.id) === line.speaker) return;
    unwritten.set(line.id, line);
    void persistAllLocalCaptionLines();
  }

  function handleFinalCaptionLine(line: CaptionLine): void {
    persistLocalCaptionLine(line);
    scheduleCaptionSync();
  }

  /** A line belongs to the session in which it first appeared, and to no later one. */
  function takeLine(line: CaptionLine, isNew: boolean): void {
    if (isNew) ownIds.add(line.id);
    if (!ownIds.has(line.id)) return;
    if (!line.text) {
      unsent.delete(line.id);
      return;
    }
    unsent.set(line.id, line);
    if (!line.pending) handleFinalCaptionLine(line);
  }

  /** Stores all there is and reports the session: as paused, or with its end. Recording and end stay once given. */
  async function save(recording?: string | null, end?: number): Promise<boolean> {
    endedAt ??= end;
    recordingPath = recording?.trim() || recordingPath;
    await persistAllLocalCaptionLines();
    closing = { files: { transcriptPath, recordingPath }, endedAt };
    // The application may be quitting, and waits for a slow server only so long.
    keep();
    const isOnServer = await syncCaptionLinesToServer();
    if (!isOnServer) report(null);
    return isOnServer;
  }

  return { record, takeLine, addRecordingFile, save, hasUnsentLines: () => unsent.size > 0 };
}
