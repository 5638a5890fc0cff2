import { apiErrorMessage } from "../../lib/backend/errors";
import type { SessionArtifact } from "../../lib/records/interviews";
import type { Readable } from "../../lib/store";
import type { Captions } from "../captions/captions";
import type { AppendSessionLog } from "../captions/lanes";
import { type CaptionSession, createCaptionSession } from "./captionSession";
import { initLocalTranscript } from "./localTranscript";
import { canUseInterviewCopilotApi, startInterviewCopilotSession } from "./requests";

const NO_INTERVIEW_TEXT =
  "No calendar interview is linked - captions appear live but will not be saved to Saved Recordings.";
const NO_SYNC_TEXT =
  "Caption storage requires sync with the backend. Sign in and enable workspace sync, then start again.";

interface CaptionStorageInputs {
  workspace: Readable<{ serverUrl: string; clientId: string }>;
  captions: Pick<Captions, "onLine">;
  appendSessionLog: AppendSessionLog;
  /** "" where there is no folder for recordings. */
  resolveRecordingsRoot(): Promise<string>;
  onSessionArtifactSaved(interviewId: string, artifact: SessionArtifact): void;
}

/** None of it fails: what goes wrong is in the session log, and the captions run on. */
export interface CaptionStorage {
  activeSession(): { interviewId: string; sessionId: string } | null;
  /** Each start opens a session of its own. The one before takes no further lines, whether that succeeds or not. */
  startCaptionStorage(interviewId: string | undefined): Promise<void>;
  /** Stores every line, also the unfinished ones, and reports the session, which stays the active one. */
  flushCaptionPersistence(): Promise<void>;
  /** The same at a pause, with the recording that it saved. */
  saveSessionArtifactSnapshot(recordingPath?: string): Promise<void>;
  /** Ends the session. A recording that a pause linked stays linked. */
  finalizeCaptionSession(recordingPath?: string): Promise<void>;
  stop(): void;
}

const createCopilotSessionId = (interviewId: string, startedAt: number) => `${interviewId}-${startedAt}`;

export function createCaptionStorage(inputs: CaptionStorageInputs): CaptionStorage {
  const { workspace, captions, appendSessionLog, resolveRecordingsRoot, onSessionArtifactSaved } = inputs;
  const life = new AbortController();
  let active: CaptionSession | null = null;
  /** The start under way; one that was overtaken opens nothing. */
  let starting: object | null = null;
  const stopListening = captions.onLine((line, isNew) => active?.takeLine(line, isNew));

  async function openSession(interviewId: string): Promise<CaptionSession> {
    const { serverUrl, clientId } = workspace.get();
    const now = Date.now();
    const sessionId = createCopilotSessionId(interviewId, now);
    const address = { serverUrl, clientId, interviewId, sessionId };
    const startedAt = await startInterviewCopilotSession(address, now);
    const root = await resolveRecordingsRoot().catch(() => "");
    return createCaptionSession({
      address,
      startedAt,
      transcriptPath: root
        ? await initLocalTranscript(root, { sessionId, interviewId, startedAt })
        : undefined,
      appendSessionLog,
      onArtifact: (artifact) => life.signal.aborted || onSessionArtifactSaved(interviewId, artifact),
      signal: life.signal,
    });
  }

  async function startCaptionStorage(interviewId: string | undefined): Promise<void> {
    if (active?.hasUnsentLines()) void active.save(undefined);
    active = null;
    const start = {};
    starting = start;
    const { serverUrl, clientId } = workspace.get();
    if (!interviewId) return appendSessionLog(NO_INTERVIEW_TEXT, "warn");
    if (!canUseInterviewCopilotApi(serverUrl, clientId)) return appendSessionLog(NO_SYNC_TEXT, "error");
    try {
      const session = await openSession(interviewId);
      if (starting === start) active = session;
    } catch (error) {
      if (starting !== start) return;
      console.error("[Copilot] Failed to initialize interview caption session.", error);
      appendSessionLog(apiErrorMessage(error, "Could not start caption storage on the server."), "error");
    }
  }

  async function finalizeCaptionSession(recordingPath?: string): Promise<void> {
    const session = active;
    active = null;
    starting = null;
    if (!session || (await session.save(recordingPath, Date.now()))) return;
    console.error("[Copilot] Failed to finalize caption session on backend.");
    appendSessionLog("Could not finalize captions on the server for this session.", "error");
  }

  const saveSessionArtifactSnapshot = async (recordingPath?: string) =>
    void (await active?.save(recordingPath));

  return {
    activeSession: () => active,
    startCaptionStorage,
    flushCaptionPersistence: () => saveSessionArtifactSnapshot(),
    saveSessionArtifactSnapshot,
    finalizeCaptionSession,
    stop() {
      stopListening();
      life.abort();
    },
  };
}
