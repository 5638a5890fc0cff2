/*
 * Turns loosely typed input into the fields of an interview. Each reader below either cleans a
 * value, returns undefined so that withChanges keeps the old one, or, for an unreadable start,
 * refuses the request. The interview passed in is not altered; a new object comes back.
 */
import type { RegisteredInterview, SessionArtifact } from "../../../src/lib/records/interviews";
import { parseInstant } from "../../../src/lib/time/zones";
import { asList, firstText, isFiniteNumber, isRecord, trimmedText } from "../../../src/lib/values";
import { refuse } from "../../frame/refusals";

type Given = Record<string, unknown>;

/** Interviews start and end on the quarters of an hour that the calendar draws. */
const SLOT_MINUTES = 15;
const OPTIONAL_TEXTS = ["companyName", "meetingLink", "meetingNotes"] as const;

/** Lays over an interview what a form of the calendar, a drag or the Co-pilot sends. */
export function withChanges(interview: RegisteredInterview, given: Given): RegisteredInterview {
  // The form leaves out what was emptied; a drag sends the time alone.
  const isWholeForm = "title" in given && "meetingType" in given;
  // In a whole form a missing companyName means it was emptied, so it becomes undefined. A drag
  // that sends just scheduleIso selects none of these texts and leaves them alone.
  const texts = OPTIONAL_TEXTS.filter((field) => isWholeForm || field in given);
  return {
    ...interview,
    ...Object.fromEntries(texts.map((field) => [field, trimmedText(given[field]) || undefined])),
    title: firstText(given.title, interview.title),
    meetingType: firstText(given.meetingType, interview.meetingType),
    meetingMode: firstText(given.meetingMode, interview.meetingMode),
    meetingLanguages: readLanguages(given.meetingLanguages) ?? interview.meetingLanguages,
    scheduleIso: "scheduleIso" in given ? readStart(given.scheduleIso) : interview.scheduleIso,
    durationMinutes: readDuration(given.durationMinutes) ?? interview.durationMinutes,
    sessionArtifacts:
      "sessionArtifacts" in given ? readSessions(given.sessionArtifacts) : interview.sessionArtifacts,
  };
}

function readLanguages(value: unknown): string[] | undefined {
  // Blank and repeated languages are dropped. If nothing remains the old list stays, so an empty
  // list can't clear it.
  const languages = [...new Set(asList(value).map(trimmedText).filter(Boolean))];
  return languages.length > 0 ? languages : undefined;
}

function readStart(value: unknown): string {
  const start = parseInstant(trimmedText(value) || null);
  // A start that was sent but can't be read stops the change, where a bad duration is merely
  // ignored.
  if (!start) throw refuse("INTERVIEW_INVALID_FIELD");
  return start.toISOString();
}

function readDuration(minutes: unknown): number | undefined {
  if (!isFiniteNumber(minutes) || minutes < SLOT_MINUTES) return undefined;
  // This rounds to the nearest quarter: 50 minutes become 45, and 53 become 60.
  return Math.round(minutes / SLOT_MINUTES) * SLOT_MINUTES;
}

function readSessions(value: unknown): SessionArtifact[] {
  // Entries without a text id are left out silently. Their other fields are not checked here.
  return asList(value).filter(
    (session): session is SessionArtifact & Given => isRecord(session) && typeof session.id === "string",
  );
}
