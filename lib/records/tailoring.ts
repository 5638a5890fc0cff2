/** What the window and the server say to each other while a resume is tailored, and about it afterwards. */
import type { ApplicationResult } from "./applications";
import type { RenderConfig } from "./renderConfig";
import type { ResumeContent } from "./resume";

/** How far the work on one chip has come. */
export interface GenerationProgress {
  /** 0 to 100. */
  progress: number;
  message: string;
}

/** By progress key: the row id and the profile id joined by "::". */
export type ProgressByKey = Readonly<Record<string, GenerationProgress>>;

export type PromptSelectionMode = "auto" | "manual";

/** The server reads job, profile and prompt itself. */
export interface GenerationRequest {
  jobId: string;
  profileId: string;
  promptSelectionMode: PromptSelectionMode;
  manualPresetId?: string;
  progressKey: string;
  renderTheme: string;
  renderConfig: RenderConfig;
  persist: boolean;
  /** A fill: the server refuses it where somebody has filled the chip meanwhile. */
  skipFilledChips?: true;
  /** Pays for one result, however often the start is repeated. */
  tailorCreditKey: string;
}

export type GenerationStatus = "queued" | "running" | "done" | "failed" | "cancelled";

export interface GenerationStatusItem {
  generationId: string;
  progressKey?: string;
  jobId?: string;
  profileId?: string;
  status: GenerationStatus;
  pct?: number;
  stage?: string;
  result?: Record<string, unknown>;
  error?: { message?: string; code?: string };
}

/** A result as its generation hands it over, with what was learnt of the job and became of it on the server. */
export interface GenerationResult extends ApplicationResult {
  techStack?: unknown;
  engineeringSegment?: unknown;
  jobRequirements?: unknown;
  persisted?: boolean;
  savedJob?: Record<string, unknown>;
  persistError?: string;
}

/** By reference the server reads all three itself. */
export type CoverLetterTailorRequest =
  | { jobId: string; profileId: string; presetId: string }
  | { resumeJson: ResumeContent | undefined; jobTitle: string; companyName: string; jobDescription: string };

export interface AiChatMessage {
  role: "user" | "assistant";
  content: string;
}

export interface JobChatRequest {
  jobDescription: string;
  resumeJson: ResumeContent;
  messages: AiChatMessage[];
  conversationId?: string;
  previousResponseId?: string;
}

export interface JobChatReply {
  reply: string;
  conversationId?: string;
  responseId?: string;
}
