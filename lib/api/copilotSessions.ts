import type { TranscriptLine } from "../records/captions";
import type { SessionArtifact } from "../records/interviews";

/** What of a session lies on its owner's device. */
export type SessionFiles = Partial<Pick<SessionArtifact, "transcriptPath" | "recordingPath">>;

interface ChangedSession {
  artifact: SessionArtifact;
  lineCount: number;
}

/** The stored captions of an interview. */
export interface CopilotSessionApi {
  /** A session that the server knows already goes on, with the start that it had. */
  "POST /api/interviews/:id/copilot-sessions": {
    body: { sessionId: string; startedAt: number };
    reply: { sessionId: string; startedAt: number; resumed: boolean; lineCount: number };
  };
  /** A line that the server has already is replaced, never doubled. */
  "POST /api/interviews/:id/copilot-sessions/:sessionId/lines": {
    body: { lines: readonly TranscriptLine[] };
    reply: { appended: number; lineCount: number };
  };
  /** A file that is not named stays as it was. */
  "PATCH /api/interviews/:id/copilot-sessions/:sessionId": { body: SessionFiles; reply: ChangedSession };
  "POST /api/interviews/:id/copilot-sessions/:sessionId/end": {
    body: SessionFiles & { endedAt: number };
    reply: ChangedSession;
  };
  /** Of all its sessions. */
  "GET /api/interviews/:id/copilot-sessions/transcript": { reply: { lines: TranscriptLine[] } };
  "GET /api/interviews/:id/copilot-sessions/:sessionId/transcript": { reply: { lines: TranscriptLine[] } };
}
