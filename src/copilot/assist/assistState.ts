import type { InterviewNotes } from "#lib/assistant/notes";
import { QUESTION_TYPE } from "#lib/assistant/questionTypes";
import type { HeardWords } from "./conversation";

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
  /** Asked a moment ago, and about to be answered by itself. */
  openQuestion: string;
  /** Asked for since the last reply, and not about to be answered by itself, although others are. */
  openRequest: string;
  /** The question that is being answered, as it was asked. */
  askedText: string;
  /** Stands beside the new draft, marked as what it is. After a failure it stays marked. */
  previousAnswer: string;
  /** What the server does before the first words come, such as reading a capture; else empty. */
  replyStageLabel: string;
  /** Why the last reply did not come, until the next begins. */
  replyFailure: string;
  /** Raised by one when a reply begins, or is tried again. */
  replyStreamKey: number;
  activeVariantId: "primary" | "alt";
  lastMessageDraft: string;
  /** What of the captions was sent already, or said before this run. */
  answeredWords: HeardWords;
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
  openQuestion: "",
  openRequest: "",
  askedText: "",
  previousAnswer: "",
  replyStageLabel: "",
  replyFailure: "",
  replyStreamKey: 0,
  activeVariantId: "primary",
  lastMessageDraft: "",
  answeredWords: new Map(),
  questionType: QUESTION_TYPE.auto,
  autoNotesEnabled: true,
  autoReplyEnabled: false,
};
