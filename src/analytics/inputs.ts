import type { ResumeProfile } from "../lib/records/profiles";
import type { Readable } from "../lib/store";

/** Makes a request of the open workspace. */
export type Ask = <Result>(
  request: (serverUrl: string, clientId: string) => Promise<Result>,
) => Promise<Result>;

export interface AnalyticsInputs {
  workspace: Readable<{
    serverUrl: string;
    clientId: string;
    orgId: string;
    /** The profiles have come, and it is known whose they are. */
    ownershipReady: boolean;
  }>;
  profiles: Readable<readonly ResumeProfile[]>;
  ask: Ask;
  /** Leads to the job in the table, for that profile where there is one. */
  openJob(jobId: string, profileId: string): void;
}
