import type { InterviewNotes } from "../../lib/assistant/notes";
import { QUESTION_TYPE } from "../../lib/assistant/questionTypes";

export interface ReplyAnalysis {
  questionMessage: string;
  explanationMessage: string;
  questionType: number | null;
  questionTypeText: string | null;
  replyKeywords: string[];
  alternativeQuestion: string | null;
  alternativeReply: string | null;
}

export interface AssistState {
  interviewNotes: InterviewNotes | null;
  isContextAnalyzing: boolean;
  replyAnalysis: ReplyAnalysis | null;
  isGeneratingReply: boolean;
  replyStartedAt: number;
  /** The answer so far, while it streams. */
  streamingReplyText: string;
  /** What is being answered, as it was said; and the same phrased as a question. */
  askedText: string;
  generatingQuestionText: string;
  previousAnswer: string;
  /** What the server does before the first words come, such as reading a capture; else empty. */
  replyStageLabel: string;
  /** Why the last reply did not come, until the next begins. */
  replyFailure: string;
  /** Raised by one when a reply begins, or is tried again. */
  replyStreamKey: number;
  activeVariantId: "primary" | "alt";
  lastMessageDraft: string;
  lastProcessedLineId: string | null;
  questionType: number;
  autoNotesEnabled: boolean;
  autoReplyEnabled: boolean;
}

export const initialAssist: AssistState = {
  interviewNotes: null,
  isContextAnalyzing: false,
  replyAnalysis: null,
  isGeneratingReply: false,
  replyStartedAt: 0,
  streamingReplyText: "",
  askedText: "",
  generatingQuestionText: "",
  previousAnswer: "",
  replyStageLabel: "",
  replyFailure: "",
  replyStreamKey: 0,
  activeVariantId: "primary",
  lastMessageDraft: "",
  lastProcessedLineId: null,
  questionType: QUESTION_TYPE.auto,
  autoNotesEnabled: true,
  autoReplyEnabled: false,
};
