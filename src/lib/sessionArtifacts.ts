import type { SessionArtifact } from "./records/interviews";
import { trimmedText } from "./values";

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
