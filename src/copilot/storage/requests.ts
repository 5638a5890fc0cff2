import { listIn, recordIn, route } from "../../lib/backend/requests/route";
import { normalizeServerUrl } from "../../lib/backend/serverUrl";
import type { TranscriptLine } from "../../lib/records/captions";
import type { SessionArtifact } from "../../lib/records/interviews";

/** Where the caption sessions of one interview are kept. */
export interface SessionsOfInterview {
  serverUrl: string;
  clientId: string;
  interviewId: string;
}

export interface SessionAddress extends SessionsOfInterview {
  sessionId: string;
}

/** What of a session lies on this device. */
export type SessionFiles = Pick<SessionArtifact, "transcriptPath" | "recordingPath">;

type Ids = [interviewId: string, sessionId: string];

const SESSIONS = "/api/interviews/:id/copilot-sessions";
/** Lines that piled up without a connection go in several requests, each small enough for the server. */
const LINES_PER_REQUEST = 200;

const start = route<[...Ids, startedAt: number]>(`POST ${SESSIONS}`, { body: ["sessionId", "startedAt"] });
const append = route<[...Ids, lines: TranscriptLine[]]>(`POST ${SESSIONS}/:sid/lines`, { body: ["lines"] });
const link = route<[...Ids, files: SessionFiles]>(`PATCH ${SESSIONS}/:sid`, { body: ["..."] });
const end = route<[...Ids, endedAt: number, files: SessionFiles]>(`POST ${SESSIONS}/:sid/end`, {
  body: ["endedAt", "..."],
});
const transcript = route<Ids>(`GET ${SESSIONS}/:sid/transcript`);
const wholeTranscript = route<[interviewId: string]>(`GET ${SESSIONS}/transcript`);

const argumentsOf = ({ serverUrl, clientId, interviewId, sessionId }: SessionAddress) =>
  [serverUrl, clientId, interviewId, sessionId] as const;
const artifactIn = recordIn("artifact", "The server did not answer with the session.")<SessionArtifact>;
const linesIn = listIn("lines")<TranscriptLine>;

export function canUseInterviewCopilotApi(serverUrl: string, clientId: string): boolean {
  return normalizeServerUrl(serverUrl) !== "" && clientId.trim() !== "";
}

/** Answers with the start that the server holds, which differs for a session that it knew already. */
export async function startInterviewCopilotSession(
  session: SessionAddress,
  startedAt: number,
): Promise<number> {
  return Number((await start(...argumentsOf(session), startedAt)).startedAt) || startedAt;
}

/** A line that the server has already is replaced, never doubled. */
export async function appendInterviewCopilotLines(session: SessionAddress, lines: readonly TranscriptLine[]) {
  for (let at = 0; at < lines.length; at += LINES_PER_REQUEST) {
    await append(...argumentsOf(session), lines.slice(at, at + LINES_PER_REQUEST));
  }
}

export const linkInterviewCopilotFiles = (session: SessionAddress, files: SessionFiles) =>
  link(...argumentsOf(session), files).then(artifactIn);

export const endInterviewCopilotSession = (session: SessionAddress, endedAt: number, files: SessionFiles) =>
  end(...argumentsOf(session), endedAt, files).then(artifactIn);

export const fetchInterviewCopilotTranscript = (session: SessionAddress) =>
  transcript(...argumentsOf(session)).then(linesIn);

export const fetchInterviewCopilotTranscriptByInterview = (sessions: SessionsOfInterview) =>
  wholeTranscript(sessions.serverUrl, sessions.clientId, sessions.interviewId).then(linesIn);
