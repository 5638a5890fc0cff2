import { makeProgressKey } from "../../../src/lib/jobs/rows";
import { isInterviewEntry } from "../../../src/lib/profiles/access";
import type { JobActivityBucket, JobActivityMap } from "../../../src/lib/records/jobs";
import { firstText } from "../../../src/lib/values";
import type { Data, Member } from "../../data";
import { change } from "../../frame/live";
import { seenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";

/** For which profiles something came of these jobs. Profiles that the member may not see are only counted. */
export function activityOf(data: Data, member: Member, jobIds: readonly string[]): JobActivityMap {
  const { orgId } = member;
  const profiles = data.profiles.list({ orgId });
  const names = new Map<string, string>();
  for (const profile of profiles) {
    const { id, content } = profile;
    if (seenBy(data, member, profile)) names.set(id, firstText(content.name, content.fullName));
  }

  const results = data.applications.held(orgId);
  const interviews = [...data.interviews.held(orgId).values()].filter(isInterviewEntry);
  const bucket = (profileIds: string[]): JobActivityBucket => {
    const visible = profileIds.filter((id) => names.has(id));
    return {
      totalCount: profileIds.length,
      visibleProfiles: visible.map((id) => ({ profileId: id, profileName: names.get(id) ?? "" })),
      hiddenCount: profileIds.length - visible.length,
    };
  };

  const activity = (jobId: string) => {
    const resultOf = (profileId: string) => results.get(makeProgressKey(jobId, profileId));
    const tailored = profiles.map(({ id }) => id).filter(resultOf);
    const invited = new Set(
      interviews.filter(({ rowId }) => rowId === jobId).map(({ profileId }) => profileId),
    );
    if (tailored.length + invited.size === 0) return null;
    return {
      interviews: bucket([...invited]),
      applications: bucket(tailored),
      appliedStatus: {
        applied: bucket(tailored.filter((id) => resultOf(id)?.applied === true)),
        notApplied: bucket(tailored.filter((id) => resultOf(id)?.applied === false)),
      },
      actorRegisteredProfileIds: [...invited].filter((id) => names.has(id)),
    };
  };
  return Object.fromEntries(jobIds.map((jobId) => [jobId, activity(jobId)]));
}

/** To everyone, whoever made the change: the badges of a window know nothing else. */
export function announceActivity({ data, live }: Server, orgId: string, jobIds: readonly string[]): void {
  if (jobIds.length === 0) return;
  live.tell((reader) => {
    const member =
      reader.orgId === orgId ? data.members.find({ orgId, clientId: reader.clientId }) : undefined;
    return member && change("jobs.profileActivity", { activityByJobId: activityOf(data, member, jobIds) });
  });
}
