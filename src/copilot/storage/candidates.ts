import type { SessionArtifact } from "#lib/records/interviews";
import { distinctTexts, firstText, trimmedText } from "#lib/values";
import { mayOpenTranscript, sessionTranscriptDir, transcriptFilePath } from "./paths";

/** Where the captions of a saved session may lie: its ids are not always those that they were stored under. */

type Artifact = Pick<SessionArtifact, "id" | "interviewId" | "startedAt" | "transcriptPath">;

/** An interview's id and a time, in seconds or milliseconds. */
const STORAGE_KEY = /^([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})-\d{10,13}$/i;

function parseSessionStorageKey(id: string) {
  const match = STORAGE_KEY.exec(id);
  return match && { storageKey: match[0], interviewUuid: match[1]! };
}

const isSessionIdOfInterview = (id: string, interviewId: string) => id.startsWith(`${interviewId}-`);

function candidateInterviewIds(routeId: string, artifact: Artifact): string[] {
  const [id, ownId] = [trimmedText(artifact.id), trimmedText(artifact.interviewId)];
  const known = distinctTexts([routeId, ownId]);
  const isSessionId = known.some((interviewId) => isSessionIdOfInterview(id, interviewId));
  const fromKeys = [id, ownId, routeId]
    .map(parseSessionStorageKey)
    .filter((key) => key !== null)
    .flatMap(({ interviewUuid, storageKey }) =>
      known.includes(interviewUuid) ? [interviewUuid] : [storageKey, interviewUuid],
    );
  return distinctTexts([...known, isSessionId ? "" : id, ...fromKeys]);
}

function sessionIdsFromStartTime(base: string, startedAt: number): string[] {
  if (!base || !(startedAt > 0)) return [];
  return [`${base}-${Math.floor(startedAt / 1000)}`, `${base}-${Math.round(startedAt)}`];
}

function candidateSessionIds(artifact: Artifact, interviewId: string): string[] {
  const id = trimmedText(artifact.id);
  const fromTime = [interviewId, id].flatMap((base) => sessionIdsFromStartTime(base, artifact.startedAt));
  return distinctTexts([id, interviewId, ...fromTime]);
}

/** The most likely first. */
export function candidateSessionPairs(routeId: string, artifact: Artifact) {
  return candidateInterviewIds(routeId, artifact).flatMap((interviewId) =>
    candidateSessionIds(artifact, interviewId).map((sessionId) => ({ interviewId, sessionId })),
  );
}

export function localTranscriptCandidatePaths(artifact: Artifact, recordingsRoot: string, routeId: string) {
  const interviewId = firstText(routeId, artifact.interviewId);
  const sessionIds = recordingsRoot.trim() && interviewId ? candidateSessionIds(artifact, interviewId) : [];
  const inRoot = sessionIds.map((id) =>
    transcriptFilePath(sessionTranscriptDir(recordingsRoot, interviewId, id)),
  );
  const named = trimmedText(artifact.transcriptPath);
  return distinctTexts([mayOpenTranscript(named, recordingsRoot) && named, ...inRoot]);
}
