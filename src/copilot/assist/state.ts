export interface InterviewNotes {
  notes: string;
  expectedQuestion: string;
  /** True: the interviewer makes a statement, and expects an acknowledgement first. Null: the notes can't tell. */
  shouldFollowUp: boolean | null;
  questionType: number;
  interviewerName: string | null;
}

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
  /** The answer so far, while it streams. */
  streamingReplyText: string;
  generatingQuestionText: string;
  previousAnswer: string;
  /** Raised by one when a reply begins. */
  answerStreamKey: number;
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
  streamingReplyText: "",
  generatingQuestionText: "",
  previousAnswer: "",
  answerStreamKey: 0,
  activeVariantId: "primary",
  lastMessageDraft: "",
  lastProcessedLineId: null,
  questionType: 5,
  autoNotesEnabled: true,
  autoReplyEnabled: false,
};
