/** What every number counts. The dashboard and the details both ask here, so they cannot differ. */
import {
  ATS_DISTRIBUTION_BUCKETS,
  type FigureKey,
  INTERVIEW_ROUND_COUNT,
  LAST_FUNNEL_HOUR,
  type SeriesKey,
  WEEKDAY_ORDER,
} from "#lib/analytics/analyticsRecords";
import { clamp, isFiniteNumber } from "#lib/values";
import { type ColumnKey, gapHoursOf, roundOf } from "./columns";
import { type Fact, type Facts, platformOf } from "./facts";
import { daysIn } from "./period";

export interface Selection {
  select(facts: Facts): Fact[];
  /** The window sorts by the first. */
  columns: readonly ColumnKey[];
}

export interface Figure extends Selection {
  /** Where it is not the number of its rows. */
  value?(rows: Fact[], facts: Facts): number | null;
}

export type Segment = string | number;

export interface Series {
  /** By the name of their count in an entry. The first is meant where none is named. */
  counts: Record<string, Selection>;
  /** A row may lie in several, or in none. */
  segmentsOf(row: Fact, facts: Facts): Segment | readonly Segment[];
  /** What names the segment in its entry. */
  entry(segment: Segment, facts: Facts): object;
  /** The entries come by their first count, and so many at most; without this, by their segment. */
  largest?: number;
}

const JOB = ["jobTitle", "companyName"] as const;

const where = ({ select, columns }: Selection, isWanted: (row: Fact) => boolean): Selection => ({
  select: (facts) => select(facts).filter(isWanted),
  columns,
});
const showing = ({ select }: Selection, ...columns: ColumnKey[]): Selection => ({ select, columns });

const jobs: Selection = {
  select: (facts) => facts.jobs,
  columns: ["submittedAt", ...JOB, "jobLocations", "platform"],
};
const links = showing(
  where(jobs, ({ job }) => job.url.trim() !== ""),
  "submittedAt",
  ...JOB,
  "platform",
  "url",
);
const applications: Selection = {
  select: (facts) => facts.applications,
  columns: ["appliedAt", ...JOB, "profileName", "platform", "atsScore"],
};
const groupApplications: Selection = { ...applications, select: (facts) => facts.groupApplications };
const scored = where(applications, ({ result }) => isFiniteNumber(result?.atsScore));
const scoredWithInterview = where(scored, ({ rounds }) => rounds !== undefined);
const interviews: Selection = {
  select: (facts) => facts.interviews,
  columns: ["registeredAt", ...JOB, "profileName", "roundNumber", "scheduleIso"],
};
/** Each with the time of the application that led to it. */
const interviewsOfApplications: Selection = {
  select: (facts) =>
    facts.applications
      .filter(({ rounds }) => rounds)
      .flatMap(
        (application) => application.rounds?.map((interview) => ({ ...application, interview })) ?? [],
      ),
  columns: ["appliedAt", ...JOB, "profileName", "roundNumber", "scheduleIso"],
};

const isFirstRound = ({ interview }: Fact) => roundOf(interview) === 1;
const scoreOf = ({ result }: Fact) => result?.atsScore ?? 0;

export const FIGURES: Record<FigureKey, Figure> = {
  "profile.jobsSubmitted": jobs,
  "profile.jobsApplied": applications,
  "profile.intendedApplyLinks": links,
  "profile.applyConversionRate": {
    ...applications,
    value(rows, facts) {
      const linkCount = links.select(facts).length;
      if (linkCount === 0) return null;
      // The window takes what is above 1 for a percentage, and several profiles may apply to one job.
      return (rows.length > linkCount ? 100 * rows.length : rows.length) / linkCount;
    },
  },
  "profile.resumesGenerated": {
    select: (facts) => facts.resumes,
    columns: ["generatedAt", ...JOB, "profileName", "platform", "atsScore"],
  },
  "profile.interviewsInitial": where(interviews, isFirstRound),
  "profile.interviewRequests": interviews,
  "profile.avgAtsScore": {
    ...scoredWithInterview,
    value: (rows) =>
      rows.length > 0 ? rows.reduce((sum, row) => sum + scoreOf(row), 0) / rows.length : null,
  },
  "global.jobsPublished": jobs,
  "global.applicationsTotal": groupApplications,
  "global.applicationsPerDay": {
    ...groupApplications,
    value: (rows, { period }) => rows.length / daysIn(period),
  },
};

const daily = (count: Selection): Series => ({
  counts: { count },
  segmentsOf: ({ at }, { clock }) => clock.dayKey(at),
  entry: (date) => ({ date }),
});

const ALL = Number.POSITIVE_INFINITY;
/** As many bars as can be told apart in a widget. */
const LEADING_TECHNOLOGIES = 10;

export const SERIES: Record<SeriesKey, Series> = {
  "series.jobsSubmittedDaily": daily(jobs),
  "series.jobsAppliedDaily": daily(applications),
  "series.jobsPublishedDaily": daily(jobs),
  "series.applicationsByProfile": {
    counts: { count: applications },
    segmentsOf: ({ profileId = "" }) => profileId,
    entry: (id, { profileNames }) => ({ profile_id: id, profile_name: profileNames.get(String(id)) }),
    largest: ALL,
  },
  "series.jobsByLocation": {
    counts: { count: jobs },
    segmentsOf: ({ job }) => (job.jobLocations.length > 0 ? job.jobLocations : "UNKNOWN"),
    entry: (location) => ({ location }),
    largest: ALL,
  },
  "series.platformBreakdown": {
    counts: { jobs, applied: applications, interviews },
    segmentsOf: platformOf,
    entry: (platform) => ({ platform }),
    largest: ALL,
  },
  "series.applicationsByWeekday": {
    counts: { count: applications },
    segmentsOf: ({ at }, { clock }) => WEEKDAY_ORDER[clock.weekday(at)]!,
    entry: (label) => ({ label }),
  },
  "series.applyTimingByHour": {
    counts: { applications, jobSubmissions: jobs, interviews: interviewsOfApplications },
    segmentsOf: ({ at }, { clock }) => clock.hour(at),
    entry: (hour) => ({ hour }),
  },
  "series.applicationsByTechStack": {
    counts: { count: showing(applications, "appliedAt", ...JOB, "profileName", "techStack", "atsScore") },
    segmentsOf: ({ job }) => job.techStack ?? [],
    entry: (label) => ({ label }),
    largest: LEADING_TECHNOLOGIES,
  },
  "series.interviewTimingFunnel": {
    counts: {
      applications: showing(applications, "appliedAt", ...JOB, "profileName", "submittedAt", "gapHours"),
      interviews: showing(
        where(interviewsOfApplications, isFirstRound),
        "appliedAt",
        ...JOB,
        "profileName",
        "gapHours",
        "scheduleIso",
      ),
    },
    segmentsOf: (row) => clamp(Math.ceil(gapHoursOf(row)), 1, LAST_FUNNEL_HOUR),
    entry: (hour) => ({ hour }),
  },
  "series.interviewFunnel": {
    counts: {
      scheduled: interviews,
      passed: showing(
        where(interviews, ({ nextRound }) => nextRound !== undefined),
        "registeredAt",
        ...JOB,
        "profileName",
        "fromRound",
        "toRound",
      ),
    },
    segmentsOf: ({ interview }) => (roundOf(interview) <= INTERVIEW_ROUND_COUNT ? roundOf(interview) : []),
    entry: (round) => ({ round }),
  },
  "series.atsDistribution": {
    counts: { allApplications: scored, scheduledInterview: scoredWithInterview },
    // The first holds all below 50, the last 100 too.
    segmentsOf: (row) => ATS_DISTRIBUTION_BUCKETS[clamp(Math.floor(scoreOf(row) / 10) - 4, 0, 5)]!,
    entry: (bucket) => ({ bucket }),
  },
};
