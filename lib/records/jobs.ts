import type { ExportFormat } from "./renderConfig";

export const JOB_REGION_CODES = ["US", "LATAM", "EU", "ASIA"] as const;
export type JobRegionCode = (typeof JOB_REGION_CODES)[number];

export const JOB_REQUIREMENT_CODES = [
  "drug_test",
  "e_verify",
  "deel",
  "security_clearance",
  "gov_id_verification",
  "fingerprint",
  "us_citizen",
  "dod_background_check",
  "other",
] as const;
export type JobRequirementCode = (typeof JOB_REQUIREMENT_CODES)[number];

/** Something a posting demands of everyone it hires. */
export interface JobRequirement {
  code: JobRequirementCode;
  /** What the posting says, or the name of an "other" requirement. */
  reason?: string;
}

/** Whole dollars a year; `low` is never above `high`. */
export interface YearlySalaryRange {
  low: number;
  high: number;
  displayLabel?: string;
}

/** One job posting in the job table. */
export interface JobRow {
  id: string;
  ownerClientId?: string;
  /** Day of creation, "YYYY-MM-DD", or empty. */
  createdAt: string;
  createdAtMs?: number;
  jobTitle?: string;
  companyName?: string;
  companyDomain?: string;
  tags?: string[];
  techStack?: string[];
  engineeringSegment?: string;
  jobRequirements?: JobRequirement[];
  jobPlatform?: string;
  jobLocations: JobRegionCode[];
  url: string;
  jobDescription: string;
  /** Present only on a row that came in a list page without its description. */
  detailsLoaded?: false;
  includeInBatch: boolean;
  applied?: boolean;
  suggestedSalaryRange?: YearlySalaryRange;
  salaryYearly?: YearlySalaryRange;
  salaryYearlyMinUsd?: number;
  salaryYearlyMaxUsd?: number;
  bestAtsScore?: number;
  exportFormat: ExportFormat;
  profileIdsOverride?: string[];
  excludedProfileIds?: string[];
}

/** The fields of a row that are this client's own business and never come from the server. */
export interface JobLocalState {
  includeInBatch: boolean;
  applied?: boolean;
  exportFormat: ExportFormat;
  profileIdsOverride?: string[];
  excludedProfileIds?: string[];
}
export type JobLocalStates = Record<string, JobLocalState>;

/** One kind of activity on a job: how many, by which profiles the user may see, and how many others. */
export interface ProfileActivityBucket {
  totalCount: number;
  visibleProfiles: { profileId: string; profileName: string }[];
  hiddenCount: number;
}

export interface JobProfileActivity {
  interviews: ProfileActivityBucket;
  applications: ProfileActivityBucket;
  appliedStatus: { applied: ProfileActivityBucket; notApplied: ProfileActivityBucket };
  actorRegisteredProfileIds: string[];
}
export type JobActivityMap = Record<string, JobProfileActivity | null>;
