import type { AtsBreakdown } from "./ats";
import type { YearlySalaryRange } from "./jobs";
import type { RenderConfig } from "./renderConfig";
import type { ResumeContent } from "./resume";

export interface ApplicationQuestion {
  question: string;
  answer: string;
  updatedAt: number;
}

export type PresetResumeKind = "uploaded_pdf" | "kestrova_json";
export type ResultContentKind = "resume_json" | "preset_json" | "preset_pdf_copy";

/** The tailored or preset resume of one job for one profile. */
export interface ApplicationResult {
  resumeJson: ResumeContent;
  applied?: boolean;
  source?: "generated" | "preset";
  contentKind?: ResultContentKind;
  renderTheme?: string;
  renderConfig?: RenderConfig;
  generatedAt?: number;
  appliedAt?: number;
  documentAssetId?: string;
  documentFileName?: string;
  documentMimeType?: string;
  presetResumeKind?: PresetResumeKind;
  presetResumeId?: string;
  presetResumeTag?: string;
  presetResumeFileName?: string;
  atsScore?: number;
  atsScoreBreakdown?: AtsBreakdown;
  tokenUsage?: Record<string, unknown>;
  costMilliUsd?: number;
  generationPerformance?: Record<string, unknown>;
  suggestedSalaryRange?: YearlySalaryRange;
  salaryYearly?: YearlySalaryRange;
  pipelineEvidence?: Record<string, unknown>;
  applicationQuestions?: ApplicationQuestion[];
}

/** A result as the server keeps it. */
export interface Application extends ApplicationResult {
  jobId: string;
  profileId: string;
}

/** Results by progress key: the row id and the profile id joined by "::". */
export type ResultsByProgressKey = Record<string, ApplicationResult>;

/** A PDF with its name, on its way to the server or to the disk. */
export interface DocumentFile {
  fileName: string;
  mimeType: string;
  data: Uint8Array;
}
