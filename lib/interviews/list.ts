/** The list of interviews and holds that a window keeps, and what the server's word does to it. */
import type { RegisteredInterview } from "../records/interviews";
import { isFiniteNumber, isSame, withoutMissing } from "../values";

/** Interviews start and end on the quarters of an hour that the calendar draws. */
export const SLOT_MINUTES = 15;
export const DEFAULT_DURATION_MINUTES = 60;

/** A length as it is stored; nothing for what is no length. */
export function storedDuration(minutes: unknown): number | undefined {
  if (!isFiniteNumber(minutes) || minutes < SLOT_MINUTES) return undefined;
  return Math.round(minutes / SLOT_MINUTES) * SLOT_MINUTES;
}

export function mergeInterviewPatch(
  interview: RegisteredInterview,
  patch: Partial<RegisteredInterview>,
): RegisteredInterview {
  const languages = [patch.meetingLanguages, interview.meetingLanguages].find((list) => list?.length);
  return {
    ...interview,
    ...patch,
    meetingLanguages: [...new Set(languages ?? ["en"])],
    durationMinutes: storedDuration(patch.durationMinutes) ?? interview.durationMinutes,
  };
}

/**
 * The server's record, with what this window knows beyond it: the resume and the description, which never change and
 * which lists leave out, and where the files of a session lie. What says the same stays the same object.
 */
export function withKnown(
  sent: RegisteredInterview,
  known: RegisteredInterview | undefined,
): RegisteredInterview {
  if (!known) return sent;
  const { resumeJson, jobDescription, pipelineEvidence, detailsLoaded } =
    known.detailsLoaded === false ? sent : known;
  const merged = withoutMissing({
    ...sent,
    ...(!sent.profileId && {
      profileId: known.profileId,
      profileName: known.profileName || sent.profileName,
    }),
    resumeJson,
    jobDescription,
    pipelineEvidence,
    detailsLoaded,
    sessionArtifacts: sent.sessionArtifacts?.map((session) => ({
      ...known.sessionArtifacts?.find(({ id }) => id === session.id),
      ...session,
    })),
  });
  const fields = Object.keys({ ...known, ...merged }) as (keyof RegisteredInterview)[];
  return fields.every((field) => isSame(merged[field], known[field])) ? known : merged;
}

/** One record for each id: at the place of the first, with what the last says. */
function dedupeInterviewsById(list: readonly RegisteredInterview[]): RegisteredInterview[] {
  return [...new Map(list.map((interview) => [interview.id, interview])).values()];
}

function compareByStart(a: RegisteredInterview, b: RegisteredInterview): number {
  if (a.scheduleIso !== b.scheduleIso) return a.scheduleIso < b.scheduleIso ? -1 : 1;
  return (a.createdAt ?? 0) - (b.createdAt ?? 0);
}

/** A known record keeps its place; a new one puts the list in order. */
export function upsertRegisteredInterview(
  list: readonly RegisteredInterview[],
  interview: RegisteredInterview,
): RegisteredInterview[] {
  const merged = dedupeInterviewsById([...list, interview]);
  return list.some(({ id }) => id === interview.id) ? merged : merged.sort(compareByStart);
}

/** Takes over what was loaded. Every record keeps its place, so that a load which brings no news changes nothing. */
export function mergeRegisteredInterviews(
  current: readonly RegisteredInterview[],
  loaded: readonly RegisteredInterview[],
): RegisteredInterview[] {
  const byId = new Map(current.map((interview) => [interview.id, interview]));
  for (const interview of loaded) byId.set(interview.id, withKnown(interview, byId.get(interview.id)));
  return [...byId.values()];
}

/** Whether any part of it lies between the two instants. */
export function isInterviewBetween(
  { scheduleIso, durationMinutes }: RegisteredInterview,
  from: number,
  to: number,
): boolean {
  const start = Date.parse(scheduleIso);
  return start < to && start + durationMinutes * 60_000 > from;
}
