import type { CopilotSessionApi, SessionFiles } from "#lib/api/copilotSessions";
import type { Unchecked } from "#lib/api/kinds";
import { upsertSessionArtifact } from "#lib/interviews/sessionArtifacts";
import { isCalendarHold } from "#lib/profiles/access";
import type { TranscriptLine } from "#lib/records/captions";
import { asRecord, isFiniteNumber, singleSpaced, trimmedText, withoutMissing } from "#lib/values";
import { eachOf } from "../../frame/entries";
import { inPieces } from "../../frame/pieces";
import { refuse } from "../../frame/refusals";
import { requireProfile } from "../../frame/rights";
import type { MemberCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { saveInterview } from "../interviews/interviews";
import { artifactOf, type StoredCopilotSession } from "./copilotSessionRecords";

const LONGEST_ID = 200;
const LONGEST_PATH = 4096;
/** More than somebody says in two hours without a breath. */
const LONGEST_LINE = 200_000;
/** The last moment that a date can tell. */
const LATEST_TIME = 8.64e15;

function readId(value: unknown, what: string): string {
  const id = trimmedText(value);
  if (!id || id.length > LONGEST_ID)
    throw refuse(400, `${what} needs an id of at most ${LONGEST_ID} characters.`);
  return id;
}

function readTime(value: unknown, what: string): number {
  if (isFiniteNumber(value) && value >= 0 && value <= LATEST_TIME) return Math.round(value);
  throw refuse(400, `${what} must be a time in milliseconds.`);
}

function readLine(given: unknown): TranscriptLine {
  const { id, speaker, text, ts, offsetMs, sonioxSpeaker } = asRecord(given);
  const said = singleSpaced(trimmedText(text));
  if (!said || said.length > LONGEST_LINE) throw refuse(400, "A caption's text is missing or too long.");
  if (speaker !== "candidate" && speaker !== "interviewer") {
    throw refuse(400, "A caption is the candidate's or the interviewer's.");
  }
  return withoutMissing({
    id: readId(id, "A caption"),
    speaker,
    text: said,
    ts: readTime(ts, "A caption's ts"),
    offsetMs: readTime(offsetMs, "A caption's offsetMs"),
    sonioxSpeaker: trimmedText(sonioxSpeaker).slice(0, LONGEST_ID) || undefined,
  });
}

/** Where the session's files lie on its owner's device. One that is not named stays as it was. */
function readFiles(body: Unchecked<SessionFiles>) {
  const [recordingPath, transcriptPath] = [body.recordingPath, body.transcriptPath].map((value) => {
    if (trimmedText(value).length > LONGEST_PATH) throw refuse(400, "That path is too long.");
    return trimmedText(value) || undefined;
  });
  return withoutMissing({ recordingPath, transcriptPath });
}

type InterviewCall = Pick<MemberCall, "member" | "session"> & { params: { id: string } };

/** The stored captions of interviews. */
export function copilotSessionRoutes(server: Server): void {
  const { routes, data } = server;

  function requireInterview({ member, params }: InterviewCall, action: "read" | "update") {
    const stored = data.interviews.find({ orgId: member.orgId, id: params.id });
    if (!stored) throw refuse("INTERVIEW_NOT_FOUND");
    requireProfile(data, member, stored.interview.profileId, "copilot", action);
    return stored;
  }

  function ownSession({ member, params }: InterviewCall, id: string): StoredCopilotSession | undefined {
    const session = data.copilotSessions.find({ orgId: member.orgId, interviewId: params.id, id });
    if (session && session.clientId !== member.clientId)
      throw refuse(403, "Someone else recorded this session.");
    return session;
  }

  /** The window sends nothing else after a session, so the interview's list is kept here: also of one never ended. */
  function changeSession(
    call: InterviewCall & { params: { sessionId: string } },
    change: (session: StoredCopilotSession) => StoredCopilotSession,
    { isClosing }: { isClosing: boolean },
  ) {
    const stored = requireInterview(call, "update");
    const session = ownSession(call, call.params.sessionId!);
    if (!session) throw refuse(404, "Caption session not found.");
    const changed = data.copilotSessions.put(change(session));
    const artifact = artifactOf(data, changed);
    if (artifact.lineCount > 0 || artifact.recordingPath) {
      const interview = upsertSessionArtifact(stored.interview, artifact);
      // The others learn of a new session and of how it closed, not of every batch of lines.
      const isListed = stored.interview.sessionArtifacts?.some(({ id }) => id === session.id);
      if (isListed && !isClosing) data.interviews.put({ ...stored, interview });
      else saveInterview(server, { ...stored, interview }, call.session.id);
    }
    return { artifact, lineCount: artifact.lineCount };
  }

  /** By the time at which they were said, which windows don't keep to when they send them. */
  async function transcript(call: InterviewCall & { params: { sessionId?: string } }) {
    const { orgId, id: interviewId } = requireInterview(call, "read");
    const stored = data.copilotLines.each(
      withoutMissing({ orgId, interviewId, sessionId: call.params.sessionId }),
    );
    const places = await inPieces(stored, ({ line, ...place }) => ({ place, ts: line.ts }));
    const inOrder = places.sort((a, b) => a.ts - b.ts);
    return { lines: eachOf(inOrder, ({ place }) => data.copilotLines.find(place)?.line) };
  }

  routes.member<CopilotSessionApi>(
    {
      "POST /api/interviews/:id/copilot-sessions"(call) {
        const { member, body } = call;
        const { orgId, id: interviewId, interview } = requireInterview(call, "update");
        if (isCalendarHold(interview)) throw refuse(400, "A calendar hold has no live sessions.");
        const id = readId(body.sessionId, "A session");
        const startedAt = readTime(body.startedAt, "startedAt");
        const known = ownSession(call, id);
        const session =
          known ?? data.copilotSessions.put({ orgId, interviewId, id, clientId: member.clientId, startedAt });
        const { lineCount } = artifactOf(data, session);
        return { sessionId: id, startedAt: session.startedAt, resumed: Boolean(known), lineCount };
      },

      "POST /api/interviews/:id/copilot-sessions/:sessionId/lines"(call) {
        let appended = 0;
        const takeLines = (session: StoredCopilotSession): StoredCopilotSession => {
          const { lines } = call.body;
          if (!Array.isArray(lines)) throw refuse(400, "The captions must be a list.");
          const { orgId, interviewId, id: sessionId } = session;
          // Until the window says when it ended. After a crash nobody does.
          let { endedAt = session.startedAt } = session;
          for (const line of lines.map(readLine)) {
            // Windows send again what they are not sure of.
            const key = { orgId, interviewId, sessionId, id: line.id };
            if (data.copilotLines.count(key) === 0) appended += 1;
            data.copilotLines.put({ ...key, line });
            endedAt = Math.max(endedAt, line.ts);
          }
          return { ...session, endedAt };
        };
        const { lineCount } = changeSession(call, takeLines, { isClosing: false });
        return { appended, lineCount };
      },

      "PATCH /api/interviews/:id/copilot-sessions/:sessionId": (call) =>
        changeSession(call, (session) => ({ ...session, ...readFiles(call.body) }), { isClosing: true }),

      "POST /api/interviews/:id/copilot-sessions/:sessionId/end": (call) =>
        changeSession(
          call,
          (session) => ({
            ...session,
            ...readFiles(call.body),
            endedAt: readTime(call.body.endedAt, "endedAt"),
          }),
          { isClosing: true },
        ),

      "GET /api/interviews/:id/copilot-sessions/transcript": transcript,
      "GET /api/interviews/:id/copilot-sessions/:sessionId/transcript": transcript,
    },
    {
      // Windows send 200 at once.
      "POST /api/interviews/:id/copilot-sessions/:sessionId/lines": { most: { lines: 1000 } },
      "GET /api/interviews/:id/copilot-sessions/transcript": { inTurn: true },
      "GET /api/interviews/:id/copilot-sessions/:sessionId/transcript": { inTurn: true },
    },
  );
}
