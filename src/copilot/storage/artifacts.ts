import type { SessionArtifact } from "../../lib/records/interviews";
import { firstText, trimmedText } from "../../lib/values";

export function normalizeSessionArtifact(artifact: SessionArtifact, interviewId: string): SessionArtifact {
  const { captionsOnServer, lineCount, transcriptPath } = artifact;
  return {
    ...artifact,
    id: firstText(artifact.id, interviewId),
    interviewId: firstText(artifact.interviewId, interviewId),
    captionsOnServer: captionsOnServer === true || lineCount > 0 || trimmedText(transcriptPath) !== "",
  };
}

/** The newest first. */
export function sortSessionArtifacts(
  interviewId: string,
  artifacts: readonly SessionArtifact[] = [],
): SessionArtifact[] {
  return artifacts
    .map((artifact) => normalizeSessionArtifact(artifact, interviewId))
    .sort((a, b) => b.startedAt - a.startedAt);
}

/** "1h 2m", "2m 5s" or "42s". */
export function formatSessionDuration({ startedAt, endedAt = startedAt }: SessionArtifact): string {
  const seconds = Math.max(0, Math.round((endedAt - startedAt) / 1000)) || 0;
  const minutes = Math.floor(seconds / 60);
  if (minutes >= 60) return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
  return minutes > 0 ? `${minutes}m ${seconds % 60}s` : `${seconds}s`;
}
