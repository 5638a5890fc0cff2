/*
 * Gives two finished interviews a saved caption session each. A scripted talk is a list of turns;
 * addSession walks it with a running clock, stores a transcript line per turn, then the session,
 * and last the interview with the session's artifact attached. The scripts hold no times: these
 * follow from the interview's scheduled start and the length of the texts.
 */
import { upsertSessionArtifact } from "#lib/interviews/sessionArtifacts";
import type { TranscriptLine } from "#lib/records/captions";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { StoredInterview } from "../data";
import type { Server } from "../frame/server";
import { artifactOf } from "../resources/copilotSessions/copilotSessionRecords";

/** The candidate, or the number of the interviewer. */
type Turn = [voice: "me" | "1" | "2", text: string];

const FIRST_CALL: Turn[] = [
  ["1", "Hello, thanks for making the time. Can you hear me all right?"],
  ["me", "Yes, loud and clear. Thanks for having me."],
  ["1", "Good. I have my colleague from the team with me today."],
  ["1", "Could you start by telling us a little about yourself?"],
  [
    "me",
    "Of course. For the last few years I have worked on services that move money, mostly on the parts that must never be wrong.",
  ],
  ["me", "What I enjoy most is taking something that wakes people up at night and making it boring."],
  ["2", "That is a nice way to put it. What was the hardest problem in that work?"],
  [
    "me",
    "Retries. A payment could be sent twice when a reply was lost, and we only found out at the end of the day.",
  ],
  [
    "me",
    "We gave every request a key, stored the answer with it, and compared both ledgers every 10 minutes.",
  ],
  ["2", "How did you roll that out without stopping the old path?"],
  [
    "me",
    "We ran both for three weeks and only logged the differences. When there were none for five days, we switched one region after the other.",
  ],
  ["1", "And why are you looking for something new now?"],
  [
    "me",
    "The system is stable and the team knows it better than I do. I would like to build something from an earlier stage again.",
  ],
  ["1", "That makes sense. Do you have any questions for us?"],
  ["me", "Yes. How is on-call shared, and what would you hope I had finished after 90 days?"],
  ["2", "One week in six, with a day off afterwards. After 90 days we would like you to own one service."],
  ["1", "We will be in touch by Friday about the next round. Thank you."],
  ["me", "Thank you both. I look forward to it."],
];

const PHONE_SCREEN: Turn[] = [
  ["1", "Hi, is this still a good time for a short call?"],
  ["me", "It is, thank you for calling."],
  ["1", "What caught your interest in this role?"],
  [
    "me",
    "The posting describes a small team that talks to its users every week. That is how I did my best work.",
  ],
  ["1", "Tell me about a time you disagreed with a colleague."],
  [
    "me",
    "We disagreed about rewriting a part of the product. We each wrote one page, tried both ideas for two days, and hers was better.",
  ],
  ["1", "When could you start?"],
  ["me", "Four weeks after signing."],
  ["1", "Great. I will send you times for the panel this afternoon."],
];

/**
 * Applied to text.length, so spaces and punctuation count too. A turn of 25 characters takes 1750
 * ms, and with the pause the next begins 4250 ms after it.
 */
const SPOKEN_MS_PER_LETTER = 70;
const PAUSE_MS = 2500;

function addSession({ data }: Server, stored: StoredInterview, turns: readonly Turn[]): void {
  const { orgId, id: interviewId, interview } = stored;
  // scheduleIso has to be a date that parses. Otherwise this is NaN, which would run through the
  // ids and every time below.
  const startedAt = Date.parse(interview.scheduleIso);
  // Built from the interview and its start instead of drawn at random, so the same interview gives
  // the same session and line ids on every run.
  const sessionId = `${interviewId}-${startedAt}`;
  let offsetMs = PAUSE_MS;
  for (const [index, [voice, text]] of turns.entries()) {
    const who =
      voice === "me"
        ? ({ speaker: "candidate" } as const)
        : ({ speaker: "interviewer", sonioxSpeaker: voice } as const);
    // The index keeps the ids apart when one voice speaks more than once.
    const line: TranscriptLine = {
      id: `${sessionId}:${voice}:${index}`,
      text,
      ts: startedAt + offsetMs,
      offsetMs,
      ...who,
    };
    data.copilotLines.put({ orgId, interviewId, sessionId, id: line.id, line });
    offsetMs += text.length * SPOKEN_MS_PER_LETTER + PAUSE_MS;
  }
  const clientId = interview.registeredByClientId;
  // offsetMs already counts the last turn and the pause after it.
  const endedAt = startedAt + offsetMs;
  const session = data.copilotSessions.put({
    orgId,
    interviewId,
    id: sessionId,
    clientId,
    startedAt,
    endedAt,
  });
  // artifactOf is handed the data store, so the lines and the session are put in before it runs.
  data.interviews.put({ ...stored, interview: upsertSessionArtifact(interview, artifactOf(data, session)) });
}

/** The captions of two interviews that have taken place. */
export function addSavedSessions(
  server: Server,
  orgId: string,
  interviews: readonly RegisteredInterview[],
): void {
  for (const [index, turns] of [FIRST_CALL, PHONE_SCREEN].entries()) {
    // The place in the list decides the script: the first interview gets the long call, the second
    // the phone screen. The caller has to pass at least two, as the ! only quiets the type checker
    // and a missing one would throw.
    const interview = interviews[index];
    addSession(server, { orgId, id: interview!.id, interview: interview! }, turns);
  }
}
