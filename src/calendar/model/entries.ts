/** Interviews, holds and Google's events as the calendar draws them: placed in its zone, with whose they are. */
import { findInterviewProfile, isLiveJobRowId, profileDisplayName } from "#client/interviews/rows";
import { addDaysToDayKey, dayKeyInZone, minutesOfDayInZone } from "#client/time/zones";
import { makeProgressKey } from "#lib/jobs/rows";
import { searchable } from "#lib/plainLetters";
import {
  canEditInterview,
  canOpenInterviewInCopilot,
  canOpenJobsForProfile,
  canRemoveInterview,
  canReviewInterviewSessions,
  isCalendarHold,
  isExternalInterview,
} from "#lib/profiles/access";
import { joinedNames, personBeside } from "#lib/profiles/names";
import type { GoogleCalendarEvent } from "#lib/records/google";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { ownEntry } from "#lib/values";
import type { CalendarWorkspace, InterviewedJobsState } from "../calendarInputs";
import { googleEventDurationMinutes, interviewDurationMinutes, snapDuration } from "./times";

export const MEETING_MODE_OPTIONS = [
  { value: "desktop-call", label: "Desktop call" },
  { value: "video-call", label: "Video call" },
  { value: "phone-call", label: "Phone call" },
  { value: "on-site", label: "On-site" },
];

/**
 * A mode that is not in the list is shown as it is written.
 */
export function meetingModeLabel(mode: string): string {
  return MEETING_MODE_OPTIONS.find(({ value }) => value === mode)?.label ?? mode;
}

/** Where something stands on the grid. */
export interface AgendaItem {
  id: string;
  /**
   * The instant, used to put a day's items in order. Where an item is drawn depends on `dayKey`
   * and `startMinutes`, which belong to the calendar's zone.
   */
  startMs: number;
  /** "" when its start cannot be read. */
  dayKey: string;
  startMinutes: number;
  durationMinutes: number;
}

export interface InterviewPermissions {
  canEdit: boolean;
  canDelete: boolean;
  canAttend: boolean;
  canReviewCaptions: boolean;
  canOpenJob: boolean;
  isExternal: boolean;
}

export interface Entry extends AgendaItem, InterviewPermissions {
  interview: RegisteredInterview;
  isHold: boolean;
  profile: ResumeProfile | undefined;
  profileKey: string;
  profileName: string;
  /** Whom the profile is for, where its name doesn't say so. */
  person: string;
}

export const nameWithPerson = ({ profileName, person }: Entry) => joinedNames(profileName, person);

/**
 * Three readings of one start: the zone changes the day and the minutes, never the instant. An
 * unreadable start makes `startMs` NaN; `groupByDay` drops such an item by its empty day before it
 * sorts.
 */
function placeOf(startIso: string, timeZone: string) {
  return {
    startMs: Date.parse(startIso),
    dayKey: dayKeyInZone(startIso, timeZone),
    startMinutes: minutesOfDayInZone(startIso, timeZone),
  };
}

/** What the legend hides its profile by. */
export function profileKeyOf({ profileId, profileName }: RegisteredInterview): string {
  // An empty id falls back to the name, too, which `??` would not do.
  return profileId || profileName;
}

/**
 * Permissions are worked out here, once for each entry, for the given client and role; a change of
 * either, or of the profiles or the zone, calls for new entries.
 */
export function entryOf(
  interview: RegisteredInterview,
  profiles: readonly ResumeProfile[],
  { clientId, currentOrgRole, timeZone }: Omit<CalendarWorkspace, "serverUrl">,
): Entry {
  const profile = findInterviewProfile(interview, profiles);
  // When no profile is found, the name kept on the interview stands in and `person` is empty. The
  // access checks are still asked, with an undefined profile.
  return {
    id: interview.id,
    ...placeOf(interview.scheduleIso, timeZone),
    durationMinutes: interviewDurationMinutes(interview),
    interview,
    isHold: isCalendarHold(interview),
    profile,
    profileKey: profileKeyOf(interview),
    profileName: profileDisplayName(profile) || interview.profileName,
    person: profile ? personBeside(profile) : "",
    canEdit: canEditInterview(interview, profile, clientId, currentOrgRole),
    canDelete: canRemoveInterview(interview, profile, clientId, profiles),
    canAttend: canOpenInterviewInCopilot(interview, profile, clientId),
    canReviewCaptions: canReviewInterviewSessions(interview, profile, clientId),
    canOpenJob: isLiveJobRowId(interview.rowId) && canOpenJobsForProfile(profile, clientId),
    isExternal: isExternalInterview(interview, profile, clientId),
  };
}

/** Descriptions are not held here: the server looks through them. The text is in lower case. */
export function entryHoldsText(entry: Entry, text: string): boolean {
  const { interview, profileName, person } = entry;
  // Includes the name stored on the interview beside the one shown, so both can be found. The line
  // breaks keep a match from running from the end of one field into the next.
  const fields = [interview.title, profileName, person, interview.profileName, interview.sourceUrl];
  return searchable(fields.join("\n")).includes(searchable(text));
}

/** Each day's in the order of their starts. */
export function groupByDay<Item extends AgendaItem>(items: readonly Item[]): ReadonlyMap<string, Item[]> {
  const days = new Map<string, Item[]>();
  // `filter` makes a new array, so sorting leaves the caller's list alone. Since the whole list is
  // sorted before it is split, each day's list comes out in order. Events of whole days have
  // `startMs` 0 and so precede the day's timed ones.
  for (const item of items.filter(({ dayKey }) => dayKey).sort((a, b) => a.startMs - b.startMs)) {
    const day = days.get(item.dayKey);
    if (day) day.push(item);
    else days.set(item.dayKey, [item]);
  }
  return days;
}

/** The analytics count an interview through its application. While nothing is known of the job, nothing is said. */
export function isInterviewOutsideAnalytics(
  interview: RegisteredInterview,
  { resultsByRowAndProfile, jobProfileActivityByRowId }: InterviewedJobsState,
): boolean {
  const { rowId, profileId } = interview;
  const activity = ownEntry(jobProfileActivityByRowId, rowId);
  // All of these answer false: a job of which nothing is known, a hold, an interview without a
  // profile id, a row that is no live job.
  if (!activity || isCalendarHold(interview) || !profileId || !isLiveJobRowId(rowId)) return false;
  // A result recorded for this very row and profile is enough to count the interview.
  if (ownEntry(resultsByRowAndProfile, makeProgressKey(rowId, profileId))) return false;
  const { applications, appliedStatus } = activity;
  // True if the profile is in none of the three lists of visible profiles; being in one of them
  // makes the interview count.
  return ![applications, appliedStatus.applied, appliedStatus.notApplied].some(({ visibleProfiles }) =>
    visibleProfiles.some((profile) => profile.profileId === profileId),
  );
}

// Google's events

export function googleCalendarKey(integrationId: string): string {
  return `google:${integrationId}`;
}

export interface GoogleItem extends AgendaItem {
  event: GoogleCalendarEvent;
  calendarKey: string;
  /**
   * Read from the event's own end, while `durationMinutes` is snapped for drawing. For an event
   * from 23:00 to 1:00 this is 60, less than its start at 1380, so the difference of the two is
   * not its length.
   */
  endMinutes: number;
  color: string;
}

function googleEventToAgendaItem(event: GoogleCalendarEvent, color: string, timeZone: string): GoogleItem {
  const { startIso, endIso } = event;
  const calendarKey = googleCalendarKey(event.integrationId);
  const place = placeOf(startIso, timeZone);
  const durationMinutes = snapDuration(googleEventDurationMinutes(event));
  // An event without an end gets one from its start and the snapped duration.
  const endMinutes = endIso ? minutesOfDayInZone(endIso, timeZone) : place.startMinutes + durationMinutes;
  return {
    id: `${calendarKey}:${event.id}`,
    ...place,
    durationMinutes,
    endMinutes,
    event,
    calendarKey,
    color,
  };
}

/**
 * An event of whole days has dates and no instants: it stands on each of them that is shown, whatever the zone. Any
 * other stands where it starts.
 */
export function placeGoogleEvent(
  event: GoogleCalendarEvent,
  color: string,
  timeZone: string,
  shownDays: readonly string[],
): GoogleItem[] {
  // Serves a timed event as it is, and an event of whole days as the pattern for its copies, whose
  // day and start are overwritten.
  const item = googleEventToAgendaItem(event, color, timeZone);
  if (!event.allDay) return [item];
  const { startIso, endIso } = event;
  const first = startIso.slice(0, 10);
  // The end date is the first day after the event: from the 1st to the 3rd, it stands on the 1st
  // and the 2nd. An end that is empty or not after the start counts as one day.
  const after = endIso > startIso ? endIso.slice(0, 10) : addDaysToDayKey(first, 1);
  const days = shownDays.filter((dayKey) => dayKey >= first && dayKey < after);
  // The copies share one id, which is therefore unique within a day but not across the days of a
  // view. When none of the event's days is shown, the list is empty.
  return days.map((dayKey) => ({ ...item, dayKey, startMs: 0, startMinutes: 0 }));
}
