/** Which profiles have an interview for a job, and which could have one. */
import { parseProgressKey } from "#lib/jobs/rows";
import { canSeeInterview, isInterviewEntry } from "#lib/profiles/access";
import { interviewProfiles } from "#lib/profiles/shares";
import type { ResultsByProgressKey } from "#lib/records/applications";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { JobProfileActivity, JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import { isManualRowId } from "#lib/resume/content";
import { firstText, trimmedText } from "#lib/values";

type Interviews = readonly RegisteredInterview[];
type Profiles = readonly ResumeProfile[];

/** The id of a job of the table. A hold has none, and an interview without a job a made-up one. */
export function isLiveJobRowId(rowId: string | undefined): boolean {
  return trimmedText(rowId) !== "" && !isManualRowId(rowId);
}

/**
 * Names in records are matched against this value by resolveProfileRef and
 * profilesWithRegisteredInterview, so a change of the order here changes which profiles they find.
 */
export function profileDisplayName(profile: Pick<ResumeProfile, "name" | "fullName"> | undefined): string {
  return firstText(profile?.name, profile?.fullName);
}

type ProfileRef = Partial<Pick<RegisteredInterview, "profileId" | "profileName">>;

/** A name counts only where it is one profile's alone. */
export function resolveProfileRef(
  candidates: Profiles,
  { profileId, profileName }: ProfileRef,
): ResumeProfile | undefined {
  const name = trimmedText(profileName);
  // The check for a blank name keeps a reference without one from matching profiles that have no
  // name either.
  const named = candidates.filter((profile) => name && profileDisplayName(profile) === name);
  // The id decides even if the name points elsewhere. If two profiles are called "Ada" and the id
  // fits neither, the answer is undefined rather than a guess.
  return (
    candidates.find(({ id }) => id === trimmedText(profileId)) ?? (named.length === 1 ? named[0] : undefined)
  );
}

/** Whose interview it is. Some records name their profile only. */
export function findInterviewProfile(
  { profileId, profileName }: ProfileRef,
  profiles: Profiles,
): ResumeProfile | undefined {
  const wanted = trimmedText(profileName);
  // More lenient than resolveProfileRef: the name may be either of a profile's two names, and the
  // first match wins when several share it.
  return (
    profiles.find(({ id }) => id === profileId) ??
    profiles.find(({ name, fullName }) => wanted && [name.trim(), fullName.trim()].includes(wanted))
  );
}

export function profilesWithResultsForRow(
  row: Pick<JobRow, "id">,
  results: ResultsByProgressKey,
  profiles: Profiles,
): string[] {
  return Object.keys(results).flatMap((key) => {
    // A key that can't be parsed yields no row id and so belongs to no row. Results of profiles
    // that aren't in the list drop out below.
    const { rowId, profileId = "" } = parseProgressKey(key) ?? {};
    return rowId === row.id && results[key] && profiles.some(({ id }) => id === profileId) ? [profileId] : [];
  });
}

export function interviewCandidateProfiles(
  row: JobRow,
  profiles: Profiles,
  selectedProfileIds: readonly string[],
  results: ResultsByProgressKey,
  clientId: string,
): string[] {
  const allowed = new Set(interviewProfiles(profiles, clientId).map(({ id }) => id));
  const tailored = profilesWithResultsForRow(row, results, profiles);
  // The set keeps each id once, in order of first mention: tailored, selected, then the row's
  // override. With a tailored, b and a selected, c in the override, and only a and c allowed, the
  // result is a, c.
  const named = new Set([...tailored, ...selectedProfileIds, ...(row.profileIdsOverride ?? [])]);
  return [...named].filter((id) => allowed.has(id));
}

/** Those that the person may see, the last registered first. */
export function registeredInterviewsForRow(
  interviews: Interviews,
  rowId: string,
  clientId: string,
  profiles: Profiles,
): RegisteredInterview[] {
  // The filter makes a new array, so the sort doesn't reorder the caller's list.
  return interviews
    .filter((one) => one.rowId === rowId && isInterviewEntry(one) && canSeeInterview(one, profiles, clientId))
    .sort((a, b) => b.createdAt - a.createdAt);
}

export function profilesWithRegisteredInterview(
  interviews: Interviews,
  rowId: string,
  profiles: Profiles,
  clientId: string,
): Set<string> {
  // Looks only among the profiles that this person may interview with, and takes the first of that
  // name. A blank or unknown name gives a falsy value, which ends as an empty list below and adds
  // nothing to the set.
  const idByName = (name: string) =>
    name && interviewProfiles(profiles, clientId).find((profile) => profileDisplayName(profile) === name)?.id;
  return new Set(
    registeredInterviewsForRow(interviews, rowId, clientId, profiles).flatMap(
      ({ profileId, profileName }) => trimmedText(profileId) || idByName(trimmedText(profileName)) || [],
    ),
  );
}

export function hasRegisteredInterview(
  interviews: Interviews,
  rowId: string,
  profileId: string,
  profiles: Profiles,
  clientId: string,
): boolean {
  // Goes through all interviews on each call. To ask about many profiles of one row, build the set
  // once with profilesWithRegisteredInterview.
  return profilesWithRegisteredInterview(interviews, rowId, profiles, clientId).has(profileId);
}

export type RowInterviewAction = "register" | "open-calendar";

/** What the interview button of a job does. */
export function resolveRowInterviewAction(given: {
  row: Pick<JobRow, "id">;
  profiles: Profiles;
  activeProfileId: string;
  currentClientId: string;
  registeredInterviews: Interviews;
  jobProfileActivity: JobProfileActivity | null | undefined;
}): RowInterviewAction {
  const { row, profiles, currentClientId } = given;
  // One of the two sources is enough for a profile to count as registered. Missing activity adds
  // nothing.
  const registered = new Set([
    ...(given.jobProfileActivity?.actorRegisteredProfileIds ?? []),
    ...profilesWithRegisteredInterview(given.registeredInterviews, row.id, profiles, currentClientId),
  ]);
  const own = interviewProfiles(profiles, currentClientId).map(({ id }) => id);
  // A registered profile that isn't the person's own doesn't count, even if it is the active one.
  const covered = own.filter((id) => registered.has(id));
  // With own profiles a and b and only a registered, the calendar opens while a is active, and b
  // can still be registered. With both registered it opens whichever is active. The check for more
  // than zero matters to a person without profiles, where 0 of 0 would otherwise pass as complete.
  const isCovered =
    covered.includes(given.activeProfileId) || (covered.length > 0 && covered.length === own.length);
  return isCovered ? "open-calendar" : "register";
}
