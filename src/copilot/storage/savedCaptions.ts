import { apiErrorMessage, isApiClientError } from "#lib/backend/errors";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import { distinctTexts, firstText } from "#lib/values";
import { candidateSessionPairs, localTranscriptCandidatePaths } from "./candidates";
import { byOffset, fillMissingOffsets, readLocalTranscript } from "./localTranscript";
import {
  appendInterviewCopilotLines,
  canUseInterviewCopilotApi,
  fetchInterviewCopilotTranscript,
  fetchInterviewCopilotTranscriptByInterview,
  type SessionAddress,
} from "./storageRequests";

export interface CaptionLoadResult {
  lines: TranscriptLine[];
  source: "server" | "local" | "none";
  /** Why there are none. */
  error?: string;
}

interface LoadOptions {
  interviewId: string;
  serverUrl: string;
  clientId: string;
  recordingsRoot: string;
}

const TEXTS = {
  signedOut: "Sign in and connect to your workspace backend to load saved captions.",
  notLinked: "This session is not linked to a calendar interview.",
  failed: "Could not load captions from the server.",
  noneStored: "No captions were stored for this session on the server.",
  sessionEmpty:
    "This session was marked as having captions, but the exact session transcript returned none. Run a new Co-pilot session, speak during live captions, then use End Interview so captions sync.",
  fileMissing:
    "Captions were saved on this device but the transcript file is missing or empty. Run a new Co-pilot session, speak during live captions, then use End Interview.",
  serverEmpty:
    "This session was marked as having captions, but the server returned none. Open Co-pilot from the calendar, run a new live session, and use End Interview so captions sync and save locally.",
};

const found = (lines: TranscriptLine[], source: "server" | "local") => ({
  lines: fillMissingOffsets(lines),
  source,
});
const nothing = (error: string): CaptionLoadResult => ({ lines: [], source: "none", error });

/** A server that has no transcript of a whole interview. */
function isRouteNotFoundError(error: unknown): boolean {
  return (
    isApiClientError(error) && error.status === 404 && /^(?:SYSTEM_)?ROUTE_NOT_FOUND$/.test(error.code ?? "")
  );
}

async function readFirstTranscript(paths: readonly string[]): Promise<TranscriptLine[]> {
  for (const path of paths) {
    const lines = await readLocalTranscript(path);
    if (lines.length > 0) return lines;
  }
  return [];
}

/** What was said while the server was away is in the file alone: it is shown, and the server gets it now. */
function withLocalLines(session: SessionAddress, onServer: TranscriptLine[], local: TranscriptLine[]) {
  const known = new Set(onServer.map(({ id }) => id));
  const missing = local.filter(({ id }) => !known.has(id));
  if (missing.length === 0) return onServer;
  // The next review tries again.
  appendInterviewCopilotLines(session, missing).catch(() => {});
  return [...onServer, ...missing].sort(byOffset);
}

/** The captions of a saved session, from wherever they are. It never fails: the result says why there are none. */
export async function loadSessionCaptions(
  artifact: SessionArtifact,
  { serverUrl, clientId, recordingsRoot, ...options }: LoadOptions,
): Promise<CaptionLoadResult> {
  const interviewId = firstText(options.interviewId, artifact.interviewId);
  const localPaths = localTranscriptCandidatePaths(artifact, recordingsRoot, interviewId);
  const local = await readFirstTranscript(localPaths);
  const isSignedIn = canUseInterviewCopilotApi(serverUrl, clientId);
  if (!isSignedIn || !interviewId) {
    return local.length > 0 ? found(local, "local") : nothing(isSignedIn ? TEXTS.notLinked : TEXTS.signedOut);
  }

  let lastError: string | undefined;
  let hasAnswered = false;
  let isAway = false;
  /** Null without an answer. A server that can't be reached is not waited for a second time. */
  async function ask(request: () => Promise<TranscriptLine[]>): Promise<TranscriptLine[] | null> {
    if (isAway) return null;
    try {
      const lines = await request();
      hasAnswered = true;
      return lines;
    } catch (error) {
      isAway = isApiClientError(error) && error.kind !== "http";
      if (!isRouteNotFoundError(error)) lastError = apiErrorMessage(error, TEXTS.failed);
      return null;
    }
  }

  const exact = { serverUrl, clientId, interviewId, sessionId: firstText(artifact.id, interviewId) };
  const pairs = candidateSessionPairs(interviewId, { ...artifact, interviewId });
  let isExactEmpty = false;
  for (const pair of pairs) {
    const session = { serverUrl, clientId, ...pair };
    const lines = await ask(() => fetchInterviewCopilotTranscript(session));
    const isExact = pair.interviewId === interviewId && pair.sessionId === exact.sessionId;
    // Ids and path may be a teammate's choice: the file's lines are never sent into another session than this one.
    if (lines?.length) return found(isExact ? withLocalLines(exact, lines, local) : lines, "server");
    if (lines && isExact) isExactEmpty = true;
  }
  if (local.length > 0) return found(isExactEmpty ? withLocalLines(exact, [], local) : local, "local");

  const wasMarked = artifact.lineCount > 0 || localPaths.length > 0;
  // The captions of the interview's other sessions are not this one's.
  if (isExactEmpty && exact.sessionId !== interviewId) {
    return nothing(wasMarked ? TEXTS.sessionEmpty : (lastError ?? TEXTS.noneStored));
  }
  for (const id of distinctTexts(pairs.map((pair) => pair.interviewId))) {
    const lines = await ask(() => fetchInterviewCopilotTranscriptByInterview({ ...exact, interviewId: id }));
    if (lines?.length) return found(lines, "server");
  }
  if (lastError && !hasAnswered) return nothing(lastError);
  if (wasMarked) return nothing(localPaths.length > 0 ? TEXTS.fileMissing : TEXTS.serverEmpty);
  return nothing(lastError ?? TEXTS.noneStored);
}
