import type { InterviewDetails, NewInterview } from "#lib/api/interviews";
import type { Based, Unchecked } from "#lib/api/kinds";
import { readNewId } from "#lib/ids";
import { DEFAULT_DURATION_MINUTES, storedDuration } from "#lib/interviews/list";
import { isCalendarHold, isInterviewEntry } from "#lib/profiles/access";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { EMPTY_RESUME, isManualRowId } from "#lib/resume/content";
import { normalizeResumeTextDeep } from "#lib/resume/text";
import { parseInstant } from "#lib/time/zonedDates";
import { asRecord, distinctTexts, firstText, isRecord, trimmedText } from "#lib/values";
import type { Data, Member } from "../../data";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { limitSize, refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { findJob } from "../jobs/jobRecords";

/** All but its resume and description goes to every window that has the calendar. */
const LONGEST_DETAILS = 100_000;

/** The calendar draws an interview in the column of one day. */
const LONGEST_MINUTES = 24 * 60;
/** Its days have four digits for the year, in every zone. */
const [EARLIEST_YEAR, LATEST_YEAR] = [1970, 9998];

/** An interview or a calendar hold as the forms of the calendar describe it; with a parent, its next round. */
export function newInterview(
  server: Server,
  { orgId, clientId }: Member,
  profile: ResumeProfile,
  given: Unchecked<NewInterview>,
  parent: RegisteredInterview | undefined,
): RegisteredInterview {
  const { data, now } = server;
  const isHold = given.calendarKind === "reservation";
  const rowId = isHold ? "" : firstText(parent?.rowId, given.rowId, `manual-${now()}`);
  const { id: profileId } = profile;
  const isFirstOfJob = !isHold && !parent && !isManualRowId(rowId);
  if (isFirstOfJob && hasInterview(data, orgId, rowId, profileId)) {
    throw refuse(409, "This profile already has an interview registered for this job.");
  }
  if (parent) checkNextRound(data, orgId, parent, { profileId, isHold });
  // The server has what an interview of a job is prepared from, and keeps it even when the job goes.
  const row = isFirstOfJob ? findJob(server, orgId, rowId).row : data.jobs.find({ orgId, id: rowId })?.row;
  const result = data.applications.find({ orgId, jobId: rowId, profileId })?.result;
  const resumeJson = isRecord(given.resumeJson) ? normalizeResumeTextDeep(given.resumeJson) : undefined;

  const blank: RegisteredInterview = {
    id: readNewId(given.id),
    ...(isHold && { calendarKind: "reservation" }),
    registeredByClientId: clientId,
    rowId,
    title: isHold ? "Reserved" : "Interview",
    ...(parent && { chainRootId: parent.chainRootId ?? parent.id, parentInterviewId: parent.id }),
    roundNumber: parent ? (parent.roundNumber ?? 1) + 1 : 1,
    companyDomain: row?.companyDomain ?? parent?.companyDomain,
    profileId,
    profileName: firstText(given.profileName, profile.name, profile.fullName, "Profile"),
    personalNote: trimmedText(given.personalNote) || undefined,
    meetingType: isHold ? "Reservation" : "Initial Screen",
    meetingMode: "desktop-call",
    meetingLanguages: ["en"],
    scheduleIso: "",
    durationMinutes: DEFAULT_DURATION_MINUTES,
    createdAt: now(),
    sourceUrl: firstText(given.sourceUrl, row?.url) || undefined,
    resumeJson: resumeJson ?? result?.resumeJson ?? parent?.resumeJson ?? EMPTY_RESUME,
    jobDescription: firstText(given.jobDescription, row?.jobDescription, parent?.jobDescription),
    pipelineEvidence: result?.pipelineEvidence ?? parent?.pipelineEvidence,
  };
  // Without a start there is no interview.
  const details = { ...given, scheduleIso: given.scheduleIso ?? "" };
  return checkedInterview(withSent(blank, detailReaders, details), blank);
}

/** The rounds of an interview are a chain: each has one successor at most, for the same profile. */
function checkNextRound(
  data: Data,
  orgId: string,
  parent: RegisteredInterview,
  { profileId, isHold }: { profileId: string; isHold: boolean },
): void {
  if (isHold || !isInterviewEntry(parent)) throw refuse(400, "A calendar hold has no rounds.");
  if (parent.profileId !== profileId)
    throw refuse(400, "A next round belongs to the profile of the round before it.");
  const interviews = [...data.interviews.held(orgId).values()];
  if (interviews.some(({ parentInterviewId }) => parentInterviewId === parent.id)) {
    throw refuse(409, "Next round already registered.");
  }
}

function hasInterview(data: Data, orgId: string, rowId: string, profileId: string): boolean {
  return [...data.interviews.held(orgId).values()].some(
    (interview) =>
      interview.rowId === rowId && interview.profileId === profileId && isInterviewEntry(interview),
  );
}

const mayBeEmpty = (sent: unknown) => trimmedText(sent) || undefined;
const neverEmpty = (sent: unknown, known: string) => firstText(sent, known);

const detailReaders: Readers<InterviewDetails> = {
  title: neverEmpty,
  companyName: mayBeEmpty,
  meetingType: neverEmpty,
  meetingMode: neverEmpty,
  meetingLanguages: (sent, known) => readLanguages(sent) ?? known,
  meetingLink: mayBeEmpty,
  meetingNotes: mayBeEmpty,
  scheduleIso: readStart,
  durationMinutes: (sent, known) => readDuration(sent) ?? known,
};

/** Lays over an interview what a form of the calendar or a drag sends. */
export function withChanges(
  interview: RegisteredInterview,
  { base, replace, ...given }: Unchecked<InterviewDetails & Based<InterviewDetails>>,
): RegisteredInterview {
  const seen = withSent(interview, detailReaders, asRecord(base));
  const edited = withSent(seen, detailReaders, given);
  return checkedInterview(settleEdits({ base: seen, edited }, interview, replace), interview);
}

function checkedInterview(changed: RegisteredInterview, before: RegisteredInterview): RegisteredInterview {
  // By this meeting type it would pass for a hold: no reminder, no Co-pilot, and its job free for another.
  if (isCalendarHold(changed) !== isCalendarHold(before))
    throw refuse(400, "An interview cannot become a calendar hold.");
  const { resumeJson, jobDescription, pipelineEvidence, sessionArtifacts, ...details } = changed;
  limitSize(details, LONGEST_DETAILS, "The interview's title, link or notes are too long.");
  return changed;
}

function readDuration(value: unknown): number | undefined {
  const minutes = storedDuration(value);
  if (minutes && minutes > LONGEST_MINUTES)
    throw refuse(400, "An interview or a hold lasts 24 hours at most.");
  return minutes;
}

function readLanguages(value: unknown): string[] | undefined {
  const languages = distinctTexts(value);
  return languages.length > 0 ? languages : undefined;
}

function readStart(value: unknown): string {
  const start = parseInstant(trimmedText(value) || null);
  const year = start?.getUTCFullYear() ?? 0;
  if (!start || year < EARLIEST_YEAR || year > LATEST_YEAR) throw refuse("INTERVIEW_INVALID_FIELD");
  return start.toISOString();
}
