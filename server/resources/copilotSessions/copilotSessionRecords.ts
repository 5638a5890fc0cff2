import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import type { Store } from "../../frame/store";

/** One stretch of an interview's captions. The interview lists it once it has kept something. */
export interface StoredCopilotSession extends Omit<SessionArtifact, "lineCount" | "captionsOnServer"> {
  orgId: string;
  /** Who started it; nobody else writes into it. */
  clientId: string;
}

export interface StoredCopilotLine {
  orgId: string;
  interviewId: string;
  sessionId: string;
  id: string;
  line: TranscriptLine;
}

export function copilotSessionTables({ collection }: Store) {
  return {
    copilotSessions: collection<StoredCopilotSession>("copilot_sessions", {
      key: ["orgId", "interviewId", "id"],
    }),
    copilotLines: collection<StoredCopilotLine>("copilot_lines", {
      key: ["orgId", "interviewId", "sessionId", "id"],
    }),
  };
}

type Tables = ReturnType<typeof copilotSessionTables>;

export function removeCopilotSessions(data: Tables, orgId: string, interviewId: string): void {
  data.copilotSessions.remove({ orgId, interviewId });
  data.copilotLines.remove({ orgId, interviewId });
}

export function artifactOf(data: Tables, session: StoredCopilotSession): SessionArtifact {
  const { orgId, clientId, ...artifact } = session;
  const lineCount = data.copilotLines.count({
    orgId,
    interviewId: session.interviewId,
    sessionId: session.id,
  });
  return { ...artifact, lineCount, captionsOnServer: lineCount > 0 };
}
