import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import { isInterviewEntry } from "#lib/profiles/access";
import { labelWithPerson } from "#lib/profiles/names";
import { analyticsProfiles } from "#lib/profiles/shares";
import type { ApplicationResult } from "#lib/records/applications";
import type { RegisteredInterview } from "#lib/records/interviews";
import { JOB_REGION_CODES, type JobRow } from "#lib/records/jobs";
import { distinctTexts, trimmedText } from "#lib/values";
import type { Data, Member } from "../../data";
import { refuse } from "../../frame/refusals";
import { profilesSeenBy, requireProfile } from "../../frame/rights";
import { type Clock, clockIn } from "./clock";
import { type Period, readPeriod, type ScopeTexts, startOfDay } from "./period";

/** One thing that happened to a job, and one row of a detail table. */
export interface Fact {
  /** The instant by which it is counted. */
  at: number;
  job: JobRow;
  profileId?: string;
  result?: ApplicationResult;
  interview?: RegisteredInterview;
  /** Of an application: all rounds that it led to, whenever they were registered. */
  rounds?: readonly RegisteredInterview[];
  /** Of an interview. */
  nextRound?: RegisteredInterview;
}

/** What happened in the period and the regions that were asked for. Only the group's lists ignore the profiles. */
export interface Facts {
  period: Period;
  clock: Clock;
  /** Of the profiles that the person may read for analytics. No other is ever named. */
  profileNames: ReadonlyMap<string, string>;
  jobs: Fact[];
  groupApplications: Fact[];
  applications: Fact[];
  resumes: Fact[];
  interviews: Fact[];
}

export function readableProfileNames(data: Data, member: Member): Map<string, string> {
  const profiles = analyticsProfiles(profilesSeenBy(data, member), member.clientId);
  return new Map(profiles.map((profile) => [profile.id, labelWithPerson(profile) || "Profile"]));
}

export function gatherFacts(
  data: Data,
  member: Member,
  query: ScopeTexts,
  { timeZone, now }: { timeZone: string; now: number },
): Facts {
  const period = readPeriod(query, timeZone, now);
  const profileNames = readableProfileNames(data, member);
  const chosenId = trimmedText(query.profileId);
  if (chosenId) requireProfile(data, member, chosenId, "analytics", "read");
  const isChosen = (id: string) => profileNames.has(id) && (!chosenId || id === chosenId);

  let firstAt = Number.POSITIVE_INFINITY;
  /** Notes the first record as well, with which "all" begins. */
  const isInPeriod = (at: number | undefined): at is number => {
    if (at === undefined || at < (period.fromMs ?? 0) || at > period.toMs) return false;
    firstAt = Math.min(firstAt, at);
    return true;
  };

  const jobsById = jobsInRegions(data.jobs.held(member.orgId), query.location);
  const jobs: Fact[] = [];
  for (const job of jobsById.values()) {
    if (isInPeriod(job.createdAtMs)) jobs.push({ at: job.createdAtMs, job });
  }

  const interviews: Fact[] = [];
  const roundsByKey = new Map<string, RegisteredInterview[]>();
  const registered = [...data.interviews.held(member.orgId).values()].filter(isInterviewEntry);
  const byParentId = new Map(registered.map((interview) => [interview.parentInterviewId, interview]));
  for (const interview of registered) {
    const { id, rowId, profileId, createdAt: at } = interview;
    const job = jobsById.get(rowId);
    if (!job || !isChosen(profileId)) continue;
    const key = makeProgressKey(rowId, profileId);
    roundsByKey.set(key, [...(roundsByKey.get(key) ?? []), interview]);
    if (isInPeriod(at)) interviews.push({ at, job, profileId, interview, nextRound: byParentId.get(id) });
  }

  const groupApplications: Fact[] = [];
  const applications: Fact[] = [];
  const resumes: Fact[] = [];
  for (const [key, result] of data.applications.held(member.orgId)) {
    const { rowId = "", profileId = "" } = parseProgressKey(key) ?? {};
    const job = jobsById.get(rowId);
    if (!job) continue;
    const isCounted = isChosen(profileId);
    if (result.applied && isInPeriod(result.appliedAt)) {
      const application = { at: result.appliedAt, job, profileId, result, rounds: roundsByKey.get(key) };
      groupApplications.push(application);
      if (isCounted) applications.push(application);
    }
    if (isCounted && result.source !== "preset" && isInPeriod(result.generatedAt)) {
      resumes.push({ at: result.generatedAt, job, profileId, result });
    }
  }

  const clock = clockIn(timeZone);
  const fromMs =
    period.fromMs ?? (Number.isFinite(firstAt) ? startOfDay(clock.dayKey(firstAt), timeZone) : null);
  const lists = { jobs, groupApplications, applications, resumes, interviews };
  return { period: { ...period, fromMs }, clock, profileNames, ...lists };
}

function jobsInRegions(jobs: ReadonlyMap<string, JobRow>, location = ""): ReadonlyMap<string, JobRow> {
  const regions = distinctTexts(location.split(","));
  if (regions.length === 0) return jobs;
  if (!regions.every((region) => JOB_REGION_CODES.some((code) => code === region))) {
    throw refuse(400, `A location is one of ${JOB_REGION_CODES.join(", ")}.`);
  }
  return new Map([...jobs].filter(([, job]) => job.jobLocations.some((code) => regions.includes(code))));
}

/** A job that changes is another record, so what was read from its address stays true. */
const platforms = new WeakMap<JobRow, string>();

export function platformOf({ job }: Fact): string {
  let platform = platforms.get(job);
  if (!platform) {
    platform = resolveJobPlatform(job);
    platforms.set(job, platform);
  }
  return platform;
}
