import { getSessionOrgId } from "#client/backend/session";
import { apiErrorStatus } from "#lib/backend/errors";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import type { SyncTarget } from "#lib/records/session";
import { deviceStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asList, hasTexts } from "#lib/values";
import {
  appendInterviewCopilotLines,
  endInterviewCopilotSession,
  linkInterviewCopilotFiles,
  type SessionAddress,
  type SessionFiles,
  startInterviewCopilotSession,
} from "./storageRequests";

/** What the server could not be told outlives the application, and is sent when its workspace opens again. */
const OUTBOX_KEY = "kestrova.copilot-unsent.v1";

/** What a session has to tell the server. */
export interface Delivery extends SessionAddress {
  orgId: string;
  /** The session's start, until the server knows of it. */
  opensAt?: number;
  lines: TranscriptLine[];
  /** At a pause; with a time, at the end. */
  closing: { files: SessionFiles; endedAt?: number } | null;
}

/** Answers a closing with the session as the server has it now. */
export async function deliver(delivery: Delivery): Promise<SessionArtifact | null> {
  const { opensAt, lines, closing } = delivery;
  if (opensAt) await startInterviewCopilotSession(delivery, opensAt);
  await appendInterviewCopilotLines(delivery, lines);
  if (!closing) return null;
  return closing.endedAt
    ? endInterviewCopilotSession(delivery, closing.endedAt, closing.files)
    : linkInterviewCopilotFiles(delivery, closing.files);
}

const readOutbox = () =>
  asList(readStoredJson(OUTBOX_KEY, deviceStorage())).filter(
    (kept) => hasTexts(kept, "sessionId", "interviewId") && Array.isArray(kept.lines),
  ) as Delivery[];

const othersThan = (sessionId: string) => readOutbox().filter((kept) => kept.sessionId !== sessionId);

export function keepUndelivered(delivery: Delivery): void {
  writeStoredJson(OUTBOX_KEY, [...othersThan(delivery.sessionId), delivery], deviceStorage());
}

export function forgetUndelivered(sessionId: string): void {
  writeStoredJson(OUTBOX_KEY, othersThan(sessionId), deviceStorage());
}

export async function sendUndelivered(target: SyncTarget, onArtifact: (artifact: SessionArtifact) => void) {
  const isOwn = ({ serverUrl, clientId, orgId }: Delivery) =>
    serverUrl === target.serverUrl && clientId === target.clientId && orgId === getSessionOrgId();
  for (const kept of readOutbox().filter(isOwn)) {
    try {
      const artifact = await deliver({ ...kept, closing: kept.closing ?? { files: {} } });
      forgetUndelivered(kept.sessionId);
      if (artifact && (artifact.lineCount > 0 || artifact.recordingPath)) onArtifact(artifact);
    } catch (error) {
      // All else is tried again the next time; an interview that is gone takes nothing any more.
      if (apiErrorStatus(error) === 404) forgetUndelivered(kept.sessionId);
    }
  }
}
