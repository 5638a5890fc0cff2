import type { RegisteredInterview, SessionArtifact } from "../records/interviews";
import { firstText, trimmedText } from "../values";

export interface SessionMediaKind {
  kind: "recording" | "captions" | "synced";
  label: string;
}

/** What a saved live session kept: its recording, which has the captions too, or these alone, or neither. */
export function sessionMediaKind(
  session: Pick<SessionArtifact, "recordingPath" | "transcriptPath" | "captionsOnServer" | "lineCount">,
): SessionMediaKind {
  if (trimmedText(session.recordingPath)) return { kind: "recording", label: "Recording" };
  const hasCaptions =
    session.captionsOnServer === true || trimmedText(session.transcriptPath) !== "" || session.lineCount > 0;
  return hasCaptions ? { kind: "captions", label: "Captions" } : { kind: "synced", label: "Synced session" };
}

function normalizeSessionArtifact(artifact: SessionArtifact, interviewId: string): SessionArtifact {
  return {
    ...artifact,
    id: firstText(artifact.id, interviewId),
    interviewId: firstText(artifact.interviewId, interviewId),
    captionsOnServer:
      artifact.captionsOnServer === true ||
      artifact.lineCount > 0 ||
      trimmedText(artifact.transcriptPath) !== "",
  };
}

const newestFirst = (a: SessionArtifact, b: SessionArtifact) => b.startedAt - a.startedAt;

export function sortSessionArtifacts(
  interviewId: string,
  artifacts: readonly SessionArtifact[] = [],
): SessionArtifact[] {
  return artifacts.map((artifact) => normalizeSessionArtifact(artifact, interviewId)).sort(newestFirst);
}

type WithSessions = Pick<RegisteredInterview, "id" | "sessionArtifacts">;

export function upsertSessionArtifact<Interview extends WithSessions>(
  interview: Interview,
  artifact: SessionArtifact,
): Interview {
  const others = (interview.sessionArtifacts ?? []).filter(({ id }) => id !== artifact.id);
  const added = { ...artifact, interviewId: firstText(artifact.interviewId, interview.id) };
  return { ...interview, sessionArtifacts: [...others, added].sort(newestFirst) };
}

export function removeSessionArtifact<Interview extends WithSessions>(
  interview: Interview,
  sessionId: string,
): Interview {
  const removedId = sessionId.trim();
  if (!removedId) return interview;
  const sessionArtifacts = (interview.sessionArtifacts ?? []).filter(({ id }) => id !== removedId);
  return { ...interview, sessionArtifacts };
}

/** A session that was paused and never ended has no length. */
export function formatSessionDuration({
  startedAt,
  endedAt = startedAt,
}: Pick<SessionArtifact, "startedAt" | "endedAt">): string {
  const seconds = Math.max(0, Math.round((endedAt - startedAt) / 1000));
  const minutes = Math.floor(seconds / 60);
  if (minutes >= 60) return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return minutes > 0 ? `${minutes}m ${seconds % 60}s` : `${seconds}s`;
}
