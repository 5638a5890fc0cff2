import type { AiStatus } from "../records/ai";
import type {
  AnalyzeContextReply,
  AnalyzeContextRequest,
  AssistantSnapshot,
  GenerateReplyRequest,
  GenerateReplyResult,
  PrepareAgentRequest,
  PrepareAgentResult,
  PrepareProgress,
  ReplyProgress,
} from "../records/assistant";
import type {
  CoverLetterTailorRequest,
  GenerationRequest,
  GenerationStatus,
  GenerationStatusItem,
  JobChatReply,
  JobChatRequest,
} from "../records/tailoring";
import type { Nothing, Unparsed } from "./kinds";

/** What the AI says comes in an envelope. */
export interface InData<Value> {
  data: Value;
}

/** Events, each with its `data`: any number of the first, then the last one. */
export interface AiStream<Progress, Result> extends Unparsed {
  readonly progress?: Progress;
  readonly result?: Result;
}

export interface AiStatusApi {
  "GET /api/ai/status": { reply: InData<AiStatus> };
}

/** The server's queue of resumes that are being tailored. */
export interface GenerationApi {
  "POST /api/ai/resume/generate/async": {
    body: GenerationRequest;
    reply: InData<{ generationId: string; progressKey: string; status: GenerationStatus }>;
  };
  /** Both lists hold commas between their entries. By progress keys, the person's latest generation of each chip. */
  "GET /api/ai/resume/generations/status-batch": {
    query: { ids?: string; progressKeys?: string };
    reply: { generations: GenerationStatusItem[] };
  };
  "POST /api/ai/resume/generations/:id/cancel": { body: Nothing };
  /** The credit key names the start that is meant, which may still be on its way. */
  "POST /api/ai/resume/generations/cancel-by-progress-key": {
    body: { progressKey: string; tailorCreditKey?: string };
  };
}

/** What is written around a resume. */
export interface ApplicationWritingApi {
  "POST /api/ai/cover-letter/tailor": {
    body: CoverLetterTailorRequest;
    reply: InData<{ coverLetter: { paragraphs: string[] } }>;
  };
  "POST /api/ai/chat": { body: JobChatRequest; reply: InData<JobChatReply> };
}

/** The assistant of an interview. */
export interface AssistantApi {
  "POST /api/ai/assistant/preprocess": {
    body: PrepareAgentRequest;
    reply: AiStream<PrepareProgress, PrepareAgentResult>;
  };
  "POST /api/ai/assistant/generate-reply": {
    body: GenerateReplyRequest;
    reply: AiStream<ReplyProgress, GenerateReplyResult>;
  };
  "POST /api/ai/copilot/analyze-context": { body: AnalyzeContextRequest; reply: InData<AnalyzeContextReply> };
  /** Without an interview, that of the last preparation. */
  "GET /api/ai/assistant/snapshot": { query: { interviewId?: string }; reply: InData<AssistantSnapshot> };
  /** "" is the interview that is not on the calendar. */
  "POST /api/ai/assistant/reset": {
    body: { interviewId?: string };
    reply: InData<{ snapshot: AssistantSnapshot }>;
  };
}
