/*
 * Describes the state behind the review page, the chosen tab and the open session, and gives its
 * starting value.
 */
import type { RegisteredInterview, SessionArtifact } from "#lib/records/interviews";

export type CopilotTab = "new-session" | "saved-recordings";

export interface ReviewTarget {
  interview: RegisteredInterview;
  session: SessionArtifact;
}

export interface ReviewState {
  copilotTab: CopilotTab;
  reviewTarget: ReviewTarget | null;
}

export const initialReview: ReviewState = { copilotTab: "new-session", reviewTarget: null };
