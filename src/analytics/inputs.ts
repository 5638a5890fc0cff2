import type { ResumeProfile } from "../lib/records/profiles";
import type { Readable } from "../lib/store";

export interface AnalyticsInputs {
  workspace: Readable<{ serverUrl: string; clientId: string }>;
  profiles: Readable<readonly ResumeProfile[]>;
}
