/** What the window and the server's interview assistant say to each other. Names in snake case are the wire's. */
import type { ResumeContent } from "./resume";

export const PIPELINE_EVIDENCE_KEYS = [
  "alignment_signals",
  "gap_signals",
  "metrics",
  "tech_stack",
  "roles",
  "companies",
  "products",
  "integrations",
  "modules",
  "education",
  "certifications",
] as const;

/** What tailoring found out about a resume and its posting. */
export type PipelineEvidence = Partial<Record<(typeof PIPELINE_EVIDENCE_KEYS)[number], string[]>>;

// Preparing

export interface PrepItem {
  key: string;
  label: string;
  detail: string;
  status: string;
  included: boolean;
}

export interface PreparationDetails {
  provider: string;
  /** "output" when the preparation is done. */
  phase: string;
  inputChars: number;
  inputs: PrepItem[];
  outputs: PrepItem[];
  notes: string[];
}

export const JOB_MEMORY_KEYS = [
  "target_role",
  "required_core_skill",
  "required_qualification",
  "company_overview",
  "product_or_problem",
  "others",
] as const;

export interface AssistantMessage {
  /** The answers are the candidate's. */
  role: "interviewer" | "candidate";
  text: string;
}

export interface MustKnowItem {
  question: string;
  answer: string;
}

/** All that the assistant remembers for one person. */
export interface AssistantSnapshot {
  isPrepared: boolean;
  /** What it was prepared for; both are missing where no interview of the calendar was open. */
  interviewId?: string;
  profileId?: string;
  interviewType: string | null;
  candidateProfile: {
    profile_name: string | null;
    location: string | null;
    work_history: string[];
    key_skills: string | null;
    education: string | null;
  };
  jobDescription: Record<(typeof JOB_MEMORY_KEYS)[number], string | null>;
  personalNote: string | null;
  mustKnowItems: MustKnowItem[];
  preparationReport: PreparationDetails | null;
  messages: AssistantMessage[];
  currentOptions: unknown;
  lastTrace: unknown;
}

export interface PrepareAgentRequest {
  interviewId?: string;
  profileId?: string;
  interviewType: string;
  jobDescription: string;
  personalNote: string;
  /** What the window itself wrote at the beginning of the note. Behind it stand the person's own words. */
  givenNote?: string;
  resumeJson: ResumeContent;
  /** A resume that was pasted or edited, whole: the `resumeJson` made of it holds only its first lines. */
  resumeText?: string;
  pipelineEvidence?: PipelineEvidence;
  assistLanguage: string;
  answerLanguage: string;
}

export interface PrepareProgress {
  pct?: number;
  label?: string;
  details?: PreparationDetails;
}

export interface PrepareAgentResult {
  snapshot: AssistantSnapshot;
  message: string;
}

// Replying

/** Of one reply. */
export const MAX_KEYWORDS = 6;

export interface GenerateReplyRequest {
  interviewId?: string;
  lastMessage: string;
  /** 1 to 6. */
  questionType: number;
  assistLanguage: string;
  answerLanguage: string;
  recentTranscript: string;
  codeDraft?: string;
  screenshots?: { base64: string; mimeType: string }[];
  liveCodingIntent?: true;
  activeCodingSolutions?: { folderName: string; slug: string; questionAnchor: string; isActive: boolean }[];
}

export interface ReplyProgress extends Partial<GenerateReplyResult> {
  /** "vision" while captures are read; "answered" with all of the result but the alternative, which may take longer. */
  stage?: string;
  statusLabel?: string;
  /** The whole text so far. */
  replyPreview?: string;
}

export interface ReplyAnalysisWire {
  question_message: string;
  question: string;
  explanation_message: string;
  question_type: number;
  question_type_text: string;
  reply_keywords: string[];
  alternative_question: string;
  alternative_reply: string;
  reply_message: string;
  coding_files: { path: string; content: string; language: string }[];
  coding_artifact: string;
  coding_session_scope: "new_solution" | "follow_up" | "none";
  coding_follow_up_diff: {
    commit_message: string;
    files: { path: string; unified_diff: string; before: string; after: string; language: string }[];
  } | null;
}

export interface GenerateReplyResult {
  analysis: ReplyAnalysisWire;
  snapshot: AssistantSnapshot;
}

// Notes on the conversation

export interface AnalyzeContextRequest {
  interviewId?: string;
  conversationTranscript: string;
  latestInterviewerMessage: string;
  questionTypePreference: number;
  candidateContext: string;
  assistLanguage: string;
  conversationId?: string;
}

export interface AnalyzeContextReply {
  conversationId: string;
  /** Text that holds one JSON object. */
  reply: string;
}
