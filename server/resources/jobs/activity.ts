/*
 * Works out which profiles have an interview or an application for given jobs, and words that for
 * each member's view. outcomesOf gathers the facts without regard to who asks, and
 * describeOutcomes then names the profiles a member may see and counts the rest. One path answers
 * a single member, the other tells all connected members of the organisation after a change.
 */
import { makeProgressKey } from "#lib/jobs/rows";
import { isInterviewEntry } from "#lib/profiles/access";
import { labelWithPerson } from "#lib/profiles/names";
import type { JobActivityMap, ProfileActivityBucket } from "#lib/records/jobs";
import { distinctTexts } from "#lib/values";
import type { Data, Member } from "../../data";
import { change } from "../../frame/live";
import { profilesSeenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";

/** The profiles for which something came of a job, whoever asks. */
interface Outcome {
  jobId: string;
  interviewed: string[];
  tailored: string[];
  applied: string[];
  notApplied: string[];
}

function outcomesOf(data: Data, orgId: string, jobIds: readonly string[]): Outcome[] {
  const profileIds = [...data.profiles.held(orgId).keys()];
  const results = data.applications.held(orgId);
  // Every job asked for starts with an empty set. Interviews of other jobs find no set and are
  // passed over, and two interviews of one profile with the same job count once.
  const interviewed = new Map(jobIds.map((jobId) => [jobId, new Set<string>()]));
  for (const interview of data.interviews.held(orgId).values()) {
    if (isInterviewEntry(interview)) interviewed.get(interview.rowId)?.add(interview.profileId);
  }
  return jobIds.map((jobId) => {
    const resultOf = (profileId: string) => results.get(makeProgressKey(jobId, profileId));
    // Any application record counts as tailored, whatever its applied field says. If that field is
    // neither true nor false, the profile is in neither of the two lists below.
    const tailored = profileIds.filter(resultOf);
    return {
      jobId,
      interviewed: [...(interviewed.get(jobId) ?? [])],
      tailored,
      applied: tailored.filter((id) => resultOf(id)?.applied === true),
      notApplied: tailored.filter((id) => resultOf(id)?.applied === false),
    };
  });
}

/** Profiles that the member may not see are only counted. */
function describeOutcomes(data: Data, member: Member, outcomes: readonly Outcome[]): JobActivityMap {
  const names = new Map(
    profilesSeenBy(data, member).map((profile) => [profile.id, labelWithPerson(profile)]),
  );
  const bucket = (profileIds: string[]): ProfileActivityBucket => {
    // With three profiles of which the member sees two, the total is 3, two are named and
    // hiddenCount is 1.
    const visible = profileIds.filter((id) => names.has(id));
    return {
      totalCount: profileIds.length,
      visibleProfiles: visible.map((id) => ({ profileId: id, profileName: names.get(id) ?? "" })),
      hiddenCount: profileIds.length - visible.length,
    };
  };
  // A job with no outcome is still in the map, as null, so a window can tell that its last
  // interview or application is gone. The applied lists needn't be asked, being parts of tailored.
  const describe = ({ interviewed, tailored, applied, notApplied }: Outcome) =>
    tailored.length + interviewed.length === 0
      ? null
      : {
          interviews: bucket(interviewed),
          applications: bucket(tailored),
          appliedStatus: { applied: bucket(applied), notApplied: bucket(notApplied) },
          actorRegisteredProfileIds: interviewed.filter((id) => names.has(id)),
        };
  return Object.fromEntries(outcomes.map((outcome) => [outcome.jobId, describe(outcome)]));
}

export function activityOf(data: Data, member: Member, jobIds: readonly string[]): JobActivityMap {
  return describeOutcomes(data, member, outcomesOf(data, member.orgId, jobIds));
}

/** To everyone, whoever made the change: the badges of a window know nothing else. Blank and repeated ids don't count. */
export function announceActivity({ data, live }: Server, orgId: string, changed: readonly string[]): void {
  const jobIds = distinctTexts(changed);
  if (jobIds.length === 0) return;
  let outcomes: Outcome[] | undefined;
  live.tell((reader) => {
    const member =
      reader.orgId === orgId ? data.members.find({ orgId, clientId: reader.clientId }) : undefined;
    if (!member) return undefined;
    // The costly scan of the organisation runs once, for the first reader who is a member, and is
    // shared by those after. What differs between members, the names, is added per reader.
    outcomes ??= outcomesOf(data, orgId, jobIds);
    return change("jobs.profileActivity", { activityByJobId: describeOutcomes(data, member, outcomes) });
  });
}
