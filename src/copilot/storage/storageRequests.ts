import { callServer } from "#client/backend/callServer";
import type { SessionFiles } from "#lib/api/copilotSessions";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import { asList, isRecord } from "#lib/values";

export type { SessionFiles };

/** Where the caption sessions of one interview are kept. */
export interface SessionsOfInterview {
  serverUrl: string;
  clientId: string;
  interviewId: string;
}

export interface SessionAddress extends SessionsOfInterview {
  sessionId: string;
}

/** Lines that piled up without a connection go in several requests, each small enough for the server. */
const LINES_PER_REQUEST = 200;

const targetOf = ({ serverUrl, clientId }: SessionsOfInterview) => ({ serverUrl, clientId });
const idsOf = ({ interviewId, sessionId }: SessionAddress) => ({ id: interviewId, sessionId });

function artifactIn({ artifact }: { artifact?: SessionArtifact }): SessionArtifact {
  if (!isRecord(artifact)) throw new Error("The server did not answer with the session.");
  return artifact;
}

const linesIn = ({ lines }: { lines?: TranscriptLine[] }) => asList(lines) as TranscriptLine[];

export function canUseInterviewCopilotApi(serverUrl: string, clientId: string): boolean {
  return normalizeServerUrl(serverUrl) !== "" && clientId.trim() !== "";
}

/** A session that the server knows already stays as it is. */
export async function startInterviewCopilotSession(
  session: SessionAddress,
  startedAt: number,
  timeoutMs?: number,
): Promise<void> {
  await callServer(targetOf(session), "POST /api/interviews/:id/copilot-sessions", {
    id: session.interviewId,
    body: { sessionId: session.sessionId, startedAt },
    timeoutMs,
  });
}

export async function appendInterviewCopilotLines(session: SessionAddress, lines: readonly TranscriptLine[]) {
  for (let at = 0; at < lines.length; at += LINES_PER_REQUEST) {
    await callServer(targetOf(session), "POST /api/interviews/:id/copilot-sessions/:sessionId/lines", {
      ...idsOf(session),
      body: { lines: lines.slice(at, at + LINES_PER_REQUEST) },
    });
  }
}

export const linkInterviewCopilotFiles = (session: SessionAddress, body: SessionFiles) =>
  callServer(targetOf(session), "PATCH /api/interviews/:id/copilot-sessions/:sessionId", {
    ...idsOf(session),
    body,
  }).then(artifactIn);

export const endInterviewCopilotSession = (session: SessionAddress, endedAt: number, files: SessionFiles) =>
  callServer(targetOf(session), "POST /api/interviews/:id/copilot-sessions/:sessionId/end", {
    ...idsOf(session),
    body: { endedAt, ...files },
  }).then(artifactIn);

export const fetchInterviewCopilotTranscript = (session: SessionAddress) =>
  callServer(
    targetOf(session),
    "GET /api/interviews/:id/copilot-sessions/:sessionId/transcript",
    idsOf(session),
  ).then(linesIn);

export const fetchInterviewCopilotTranscriptByInterview = (sessions: SessionsOfInterview) =>
  callServer(targetOf(sessions), "GET /api/interviews/:id/copilot-sessions/transcript", {
    id: sessions.interviewId,
  }).then(linesIn);
