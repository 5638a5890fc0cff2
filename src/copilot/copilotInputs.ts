/** What the Co-pilot is given: state to follow, with what can be done to it. */
import type { ApplicationResult } from "#lib/records/applications";
import type { RegisteredInterview, SessionArtifact } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import type { Readable } from "#lib/store";

export interface CopilotInputs {
  workspace: Readable<{ serverUrl: string; clientId: string }>;
  profiles: Readable<readonly ResumeProfile[]>;
  interviews: CopilotInterviews;
  /** Makes it the active interview again, unless another has become that. It may be of another group, or deleted. */
  resumeInterview(id: string): Promise<"gone" | undefined>;
  resumes: CopilotResumes;
  answerOverlay: AnswerOverlay;
}

export interface CopilotInterviewsState {
  activeInterview: RegisteredInterview | null;
  interviewCompanyDomain: string | undefined;
  interviews: readonly RegisteredInterview[];
  load: "waiting" | "done" | "failed";
  /** The saved session that was asked for elsewhere. */
  review: { interviewId: string; sessionId?: string } | null;
  jobRowMetaByRowId: Readonly<Record<string, { companyName?: string; companyDomain?: string }>>;
}

export interface CopilotInterviews extends Readable<CopilotInterviewsState> {
  reloadInterviews(): Promise<void>;
  endInterview(): void;
  dismissReview(): void;
  loadInterviewDetail(id: string): Promise<RegisteredInterview | null>;
  saveSessionArtifact(interviewId: string, artifact: SessionArtifact): void;
  removeSessionArtifact(interviewId: string, artifactId: string): Promise<void>;
  /** A live session marks the Co-pilot in the navigation. */
  setLiveSessionActive(isActive: boolean): void;
}

export interface CopilotResumes {
  loadApplicationResult(rowId: string, profileId: string): Promise<ApplicationResult | null>;
  ensureExportFile(
    rowId: string,
    profileId: string,
    options?: { forcePdf?: boolean; fallbackResumeJson?: ResumeContent },
  ): Promise<string | null>;
}

export interface AnswerOverlay extends Readable<{ enabled: boolean; draggable: boolean }> {
  setAnswerOverlayEnabled(isEnabled: boolean): void;
  toggleAnswerOverlayDraggable(): void;
  cycleAnswerOverlayOpacity(): void;
  pickAnswerOverlayRegion(): Promise<void>;
}
