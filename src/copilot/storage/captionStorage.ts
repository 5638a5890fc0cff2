import { apiErrorMessage, isRetryableNetworkError } from "#lib/backend/errors";
import type { SessionArtifact } from "#lib/records/interviews";
import type { SyncTarget } from "#lib/records/session";
import { patchStore, type Store } from "#lib/store";
import type { CaptionLine } from "../captions/captionsState";
import type { CopilotContext } from "../context";
import { UNSAVED_TEXT } from "../session/sessionState";
import { type CaptionSession, createCaptionSession } from "./captionSession";
import { initLocalTranscript } from "./localTranscript";
import { sendUndelivered } from "./outbox";
import { startInterviewCopilotSession } from "./storageRequests";
import type { StorageState } from "./storageState";

const NO_INTERVIEW_TEXT =
  "No calendar interview is linked - captions appear live but will not be saved to Saved Recordings.";
const NO_SYNC_TEXT =
  "Caption storage requires sync with the backend. Sign in and enable workspace sync, then start again.";

/** The call begins without a server that is away. It is told of the session with the first lines. */
const OPENING_TIMEOUT_MS = 3000;

type RecordingPath = string | null | undefined;

/** None of it fails: what goes wrong is in the session log, and the captions run on. */
export interface CaptionStorage {
  /** Each start opens a session of its own. The one before takes no further lines, whether that succeeds or not. */
  startCaptionStorage(interviewId: string | null): Promise<void>;
  takeLine(line: CaptionLine, isNew: boolean): void;
  /** Stores every line, also the unfinished ones, and reports the session, which stays the active one. */
  flushCaptionPersistence(): Promise<void>;
  /** The same at a pause, with the recording that it saved. */
  saveSessionArtifactSnapshot(recordingPath?: RecordingPath): Promise<void>;
  /** Ends the session. A recording that a pause linked stays linked. */
  finalizeCaptionSession(recordingPath?: RecordingPath): Promise<void>;
  /** For a recording that is saved later: it is linked to the session that is active now, whatever became of that. */
  recordingLinker(): (recordingPath: RecordingPath) => Promise<unknown>;
  /** For a recording that goes on in another file. */
  recordingFileLinker(): (path: string, beganAt: number) => Promise<unknown>;
  stop(): void;
}

const createCopilotSessionId = (interviewId: string, startedAt: number) => `${interviewId}-${startedAt}`;

export function createCaptionStorage(
  { inputs, syncTarget, appendSessionLog, tellInCall }: Omit<CopilotContext, "state">,
  storage: Store<StorageState>,
  resolveRecordingsRoot: () => Promise<string>,
): CaptionStorage {
  const life = new AbortController();
  let active: CaptionSession | null = null;
  /** Counts the changes of session: a start that was overtaken opens nothing. */
  let turn = 0;

  function setActive(session: CaptionSession | null): void {
    turn += 1;
    active = session;
    patchStore(storage, { activeSession: session?.record ?? null });
  }

  function onArtifact(artifact: SessionArtifact): void {
    if (!life.signal.aborted) inputs.interviews.saveSessionArtifact(artifact.interviewId, artifact);
  }

  async function openSession(target: SyncTarget, interviewId: string): Promise<CaptionSession> {
    const startedAt = Date.now();
    const record = { sessionId: createCopilotSessionId(interviewId, startedAt), interviewId, startedAt };
    let opensAt: number | undefined;
    try {
      await startInterviewCopilotSession({ ...target, ...record }, startedAt, OPENING_TIMEOUT_MS);
    } catch (error) {
      if (!isRetryableNetworkError(error)) throw error;
      opensAt = startedAt;
    }
    const root = await resolveRecordingsRoot().catch(() => "");
    const session = createCaptionSession({
      target,
      opensAt,
      record: { ...record, transcriptPath: root ? await initLocalTranscript(root, record) : undefined },
      appendSessionLog,
      onArtifact,
      onRefusal(isRefused) {
        // The call may be over, and the next one has a session of its own.
        if (active !== session) return;
        tellInCall(isRefused ? UNSAVED_TEXT : "Captions are being saved again.");
        patchStore(storage, { activeSession: { ...session.record, isRefused } });
      },
      signal: life.signal,
    });
    return session;
  }

  async function startCaptionStorage(interviewId: string | null): Promise<void> {
    if (active?.hasUnsentLines()) void active.save();
    setActive(null);
    const ownTurn = turn;
    const target = syncTarget();
    if (!interviewId) return appendSessionLog(NO_INTERVIEW_TEXT, "warn");
    if (!target) return appendSessionLog(NO_SYNC_TEXT, "error");
    try {
      const session = await openSession(target, interviewId);
      if (turn === ownTurn) setActive(session);
    } catch (error) {
      if (turn !== ownTurn) return;
      console.error("[Copilot] Failed to initialize interview caption session.", error);
      appendSessionLog(apiErrorMessage(error, "Could not start caption storage on the server."), "error");
    }
  }

  /** The next start opens another session, so this stretch is over. */
  async function saveSessionArtifactSnapshot(recordingPath?: RecordingPath): Promise<void> {
    await active?.save(recordingPath, Date.now());
  }

  async function finalizeCaptionSession(recordingPath?: RecordingPath): Promise<void> {
    const session = active;
    setActive(null);
    if (!session || (await session.save(recordingPath, Date.now()))) return;
    console.error("[Copilot] Failed to finalize caption session on backend.");
    appendSessionLog("Could not finalize captions on the server for this session.", "error");
  }

  const ownTarget = syncTarget();
  if (ownTarget) void sendUndelivered(ownTarget, onArtifact);

  return {
    startCaptionStorage,
    takeLine: (line, isNew) => active?.takeLine(line, isNew),
    flushCaptionPersistence: () => saveSessionArtifactSnapshot(),
    saveSessionArtifactSnapshot,
    finalizeCaptionSession,
    recordingLinker() {
      const session = active;
      return async (recordingPath) => recordingPath && session?.save(recordingPath);
    },
    recordingFileLinker() {
      const session = active;
      return async (path, beganAt) => session?.addRecordingFile(path, beganAt);
    },
    stop: () => life.abort(),
  };
}
