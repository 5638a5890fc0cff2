import type { Ask } from "#client/backend/callServer";
import type { ResumeProfile } from "#lib/records/profiles";
import type { Readable } from "#lib/store";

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
  /** Tells that the server answers again after it was lost. */
  onReturn(listener: () => void): () => void;
  /** Leads to the job in the table, for that profile where there is one. */
  openJob(jobId: string, profileId: string): void;
}
