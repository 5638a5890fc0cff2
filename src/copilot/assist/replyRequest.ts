/** A reply on its way out and on its way back. */
import { composeLastMessage } from "#lib/assistant/message";
import { isLikelyQuestion } from "#lib/assistant/questions";
import { QUESTION_TYPE, questionTypeLabel, questionTypeTextLabel } from "#lib/assistant/questionTypes";
import { listAllCodingFiles, summarizeCodingSolutions } from "#lib/coding/session";
import { counted } from "#lib/counted";
import { languageLabel } from "#lib/interviews/catalog";
import { type GenerateReplyRequest, MAX_KEYWORDS, type ReplyAnalysisWire } from "#lib/records/assistant";
import { asList, asText, firstText, isFiniteNumber, trimmedText } from "#lib/values";
import type { ScreenCapture } from "../captures/capturesState";
import type { CodingOutcome } from "../coding/coding";
import type { CopilotContext } from "../context";
import type { ReplyAnalysis } from "./assistState";
import { formatTranscript } from "./conversation";

const TRANSCRIPT_LINES = 30;

/** Who asked: the caption shortcut, the automatic reply, or Generate during a call and outside one. */
export type ReplySource = "space" | "auto" | "button" | "manual";

/**
 * Takes everything but the question and the captures from the stores as they stand at the call,
 * and changes none of them. The caller hands in the captures: replies.ts passes an empty list for
 * a head start, and the staged ones, which are given out once, for the reply itself.
 */
export function buildReplyRequest(
  { state, names, activeInterview }: CopilotContext,
  question: string,
  captures: readonly ScreenCapture[],
): GenerateReplyRequest {
  const { interviewNotes, questionType } = state.assist.get();
  const { manualExtraContext, assistLanguage, answerLanguage } = state.form.get();
  const { liveCodingSession, liveCodeDraft } = state.coding.get();
  const solutions = summarizeCodingSolutions(liveCodingSession);
  const draft = liveCodeDraft.trim();
  // One capture, a draft that is not blank or an earlier solution is enough. With one screenshot
  // and the automatic type, the request goes out as technical with liveCodingIntent set; a type
  // picked by hand is kept, but the intent is set all the same.
  const isCoding = captures.length > 0 || draft !== "" || solutions.length > 0;

  // Optional parts are spread in, and spreading false or "" adds no key, so a part without content
  // is absent rather than empty. The draft itself is sent only while the session lists no coding
  // files.
  return {
    interviewId: firstText(activeInterview.get()?.id) || undefined,
    lastMessage: composeLastMessage({
      question,
      // The notes may be of the remark before.
      isFollowUp: interviewNotes?.shouldFollowUp === true && !isLikelyQuestion(question),
      extraContext: manualExtraContext.trim(),
    }),
    questionType: isCoding && questionType === QUESTION_TYPE.auto ? QUESTION_TYPE.technical : questionType,
    assistLanguage: languageLabel(assistLanguage),
    answerLanguage: languageLabel(answerLanguage),
    recentTranscript: formatTranscript(state.captions.get().captionLines, TRANSCRIPT_LINES, {
      candidate: "Me",
      interviewer: names.get().interviewerDisplayName,
    }),
    ...(draft && listAllCodingFiles(liveCodingSession).length === 0 && { codeDraft: draft }),
    ...(captures.length > 0 && {
      screenshots: captures.map(({ image: { base64, mimeType } }) => ({ base64, mimeType })),
    }),
    ...(isCoding && { liveCodingIntent: true as const }),
    ...(solutions.length > 0 && { activeCodingSolutions: solutions }),
  };
}

/**
 * The assumed question is the last resort. replies.ts passes the asked question for a full answer,
 * but "" for a late alternative, from which it keeps just the two alternative fields.
 */
export function readReplyAnalysis(wire: Partial<ReplyAnalysisWire>, assumedQuestion: string): ReplyAnalysis {
  // Blank keywords are dropped before the cut to MAX_KEYWORDS, so they use up no place. A type
  // that is no finite number becomes null, which typeSentence relies on.
  return {
    questionMessage: firstText(wire.question_message, wire.question, assumedQuestion),
    explanationMessage: asText(wire.explanation_message),
    questionType: isFiniteNumber(wire.question_type) ? wire.question_type : null,
    questionTypeText: asText(wire.question_type_text) || null,
    replyKeywords: asList(wire.reply_keywords).map(trimmedText).filter(Boolean).slice(0, MAX_KEYWORDS),
    alternativeQuestion: asText(wire.alternative_question) || null,
    alternativeReply: asText(wire.alternative_reply) || null,
  };
}

/**
 * Outcomes without an entry give undefined, which describeReply filters out.
 */
const CODING_REMARKS: Partial<Record<CodingOutcome, string>> = {
  announced: "Code or design workspace is ready - use the code button (red dot).",
  text: "Code returned without coding_files paths - only blocks with explicit paths were used.",
};

function typeSentence({ questionType, questionTypeText }: ReplyAnalysis, selectedType: number): string {
  const label = questionTypeTextLabel(questionTypeText) ?? questionTypeLabel(questionType ?? selectedType);
  if (selectedType !== QUESTION_TYPE.auto) return `Using selected question type: ${label}.`;
  return questionType === null
    ? "Question type auto-detection is still pending."
    : `Detected question type: ${label}.`;
}

interface FinishedReply {
  source: ReplySource;
  /**
   * Kept apart from the request's own type, which buildReplyRequest may have turned from automatic
   * to technical; read from there, it would pass for a choice made by hand.
   */
  selectedType: number;
  request: GenerateReplyRequest;
  analysis: ReplyAnalysis;
  coding: CodingOutcome;
}

/** The status line after a reply. */
export function describeReply({ source, selectedType, request, analysis, coding }: FinishedReply): string {
  const { screenshots = [], codeDraft } = request;
  // Tells who asked, not where the words came from: Generate during a call can send a new segment
  // too, and counts as "button" here.
  const isSegment = source === "space" || source === "auto";
  return [
    isSegment && "Segment sent from live captions.",
    typeSentence(analysis, selectedType),
    isSegment ? "Suggested reply is ready." : "Suggested reply is ready in the Agent Workspace.",
    (screenshots.length > 0 || codeDraft) &&
      `Screen capture (${counted(screenshots.length, "image")}) and/or code context was included.`,
    CODING_REMARKS[coding],
  ]
    .filter(Boolean)
    .join(" ");
}
