import type { AnalyticsDetailColumn, AnalyticsDetailRow } from "#lib/analytics/analyticsRecords";
import type { RegisteredInterview } from "#lib/records/interviews";
import { HOUR_MS } from "./clock";
import { type Fact, platformOf } from "./facts";

interface Column extends Omit<AnalyticsDetailColumn, "key"> {
  read(fact: Fact, profileName: string | undefined): unknown;
}

export const roundOf = (interview: RegisteredInterview | undefined) => interview?.roundNumber ?? 1;

/** From the job's coming in to the application. */
export function gapHoursOf({ job, result }: Fact): number {
  return Math.max(0, (result?.appliedAt ?? 0) - (job.createdAtMs ?? 0)) / HOUR_MS;
}

const COLUMNS = {
  submittedAt: { label: "Submitted", format: "datetime", read: ({ job }) => job.createdAtMs },
  appliedAt: { label: "Applied", format: "datetime", read: ({ result }) => result?.appliedAt },
  generatedAt: { label: "Generated", format: "datetime", read: ({ result }) => result?.generatedAt },
  registeredAt: { label: "Registered", format: "datetime", read: ({ interview }) => interview?.createdAt },
  scheduleIso: { label: "Scheduled", format: "datetime", read: ({ interview }) => interview?.scheduleIso },
  jobTitle: { label: "Job title", read: ({ job }) => job.jobTitle },
  companyName: { label: "Company", cell: "company", read: ({ job }) => job.companyName },
  jobLocations: { label: "Location", cell: "location", read: ({ job }) => job.jobLocations },
  platform: { label: "Platform", read: platformOf },
  url: { label: "Link", read: ({ job }) => job.url },
  techStack: { label: "Tech stack", read: ({ job }) => job.techStack?.join(", ") },
  profileName: { label: "Profile", read: (_, profileName) => profileName },
  atsScore: { label: "ATS", format: "number", read: ({ result }) => result?.atsScore },
  gapHours: { label: "Hours", format: "number", read: gapHoursOf },
  roundNumber: { label: "Round", format: "number", read: ({ interview }) => roundOf(interview) },
  fromRound: { label: "From round", format: "number", read: ({ interview }) => roundOf(interview) },
  toRound: { label: "To round", format: "number", read: ({ nextRound }) => roundOf(nextRound) },
} satisfies Record<string, Column>;

export type ColumnKey = keyof typeof COLUMNS;

export function describeColumn(key: ColumnKey): AnalyticsDetailColumn {
  const { read, ...column }: Column = COLUMNS[key];
  return { key, ...column };
}

/** Of a profile that is not the person's to read, the row tells only that somebody applied, and when. */
export function detailRow(
  fact: Fact,
  keys: readonly ColumnKey[],
  profileNames: ReadonlyMap<string, string>,
): AnalyticsDetailRow {
  const { job, profileId = "", interview } = fact;
  const profileName = profileNames.get(profileId);
  const shown = profileName ? keys : keys.filter((key) => key !== "atsScore");
  return {
    jobId: job.id,
    companyDomain: job.companyDomain,
    interviewId: interview?.id,
    ...(profileName && { profileId }),
    ...Object.fromEntries(shown.map((key) => [key, COLUMNS[key].read(fact, profileName)])),
  };
}
