/** What the overlay shows of the conversation and of the assistant. */
import type {
  ContextSection,
  CopilotShortcutSettings,
  OverlayCapture,
  OverlayTranscriptBubble,
} from "#bridge";
import { firstText } from "#lib/values";
import type { AssistState } from "../assist/assistState";
import { type HeardWords, hasUnansweredWords, latestInterviewerLineText } from "../assist/conversation";
import {
  alternateOf,
  answeredQuestionOf,
  answerVariants,
  askedNow,
  contextTextOf,
  isAnswerComing,
  isAnswerPast,
  previousAnswerOf,
  questionTypeChipOf,
} from "../assist/shown";
import type { ConnectionState } from "../captions/captionsState";
import {
  type CaptionLine,
  candidateContextText,
  interviewerContextText,
  mergeCaptionRuns,
} from "../captions/lines";
import { maxInterviewCaptures, type ScreenCapture } from "../captures/capturesState";
import type { PreparationState } from "../preparation/preparationState";
import { isCapturingSession, type SessionState } from "../session/sessionState";
import { formatAcceleratorLabel, withOwnKeys } from "../shortcuts/accelerators";

type Lines = readonly CaptionLine[];

const MOST_BUBBLES = 24;
const MOST_KEYWORDS = 8;

export function buildOverlayTranscriptBubbles(lines: Lines): OverlayTranscriptBubble[] {
  return mergeCaptionRuns(lines)
    .slice(-MOST_BUBBLES)
    .map(({ id, speaker, text, ts, sonioxSpeaker, pending }) => ({
      id,
      speaker,
      text,
      ts,
      sonioxSpeaker,
      pending,
    }));
}

export function buildOverlayCaptures(captures: readonly ScreenCapture[]): OverlayCapture[] {
  return captures
    .slice(0, maxInterviewCaptures)
    .map(({ id, image, capturedAt }) => ({ id, dataUrl: image.dataUrl, capturedAt }));
}

/** Worked out when a caption comes, not with each word of an answer. */
export function readCaptions(lines: Lines, isCapturing: boolean, answeredWords: HeardWords) {
  return {
    lastQuestion: latestInterviewerLineText(lines),
    isUnanswered: hasUnansweredWords(lines, answeredWords),
    caption: interviewerContextText(lines, isCapturing),
    candidateCaption: candidateContextText(lines, isCapturing),
    liveCandidateText: firstText(
      lines.findLast(({ pending, speaker }) => pending && speaker === "candidate")?.text,
    ),
  };
}

function contextSectionsOf({ interviewNotes, isContextAnalyzing }: AssistState): ContextSection[] {
  const notes = firstText(interviewNotes?.notes);
  if (!notes)
    return isContextAnalyzing
      ? [{ label: "Context", text: "Analyzing conversation…", color: "#c4b5fd" }]
      : [];
  return [
    { label: "Notes", text: notes, color: "#7dd3fc" },
    { label: "Likely next", text: firstText(interviewNotes?.expectedQuestion), color: "#fde68a" },
  ].filter(({ text }) => text);
}

export interface AssistantScene {
  assist: AssistState;
  preparation: PreparationState;
  session: Pick<SessionState, "phase" | "notice" | "stoppedText">;
  connectionState: ConnectionState;
  /** The interviewer's last finished line. */
  lastQuestion: string;
  /** The interviewer has said something since the last reply, which may want one. */
  isUnanswered: boolean;
  keys: CopilotShortcutSettings;
}

function statusOf({ assist, preparation, session, connectionState, isUnanswered, keys }: AssistantScene) {
  const calm = (statusLabel: string) => ({ statusLabel, statusDetail: session.notice });
  /** Who looks at the call would otherwise wait for an answer or a caption that does not come. */
  const urgent = (text: string) => ({ statusLabel: text, statusDetail: session.notice || text });
  const pressText = withOwnKeys("Press {processCaption} for an answer", keys);

  if (assist.isGeneratingReply) return calm(assist.replyStageLabel || "Generating");
  if (preparation.isPreparingAgent) return calm("Preparing");
  // The worst comes first: a failed reply is told until the next one.
  if (session.stoppedText) return urgent(session.stoppedText);
  const isCapturing = isCapturingSession(session);
  if (isCapturing && connectionState === "connecting") return urgent("Reconnecting captions");
  if (assist.replyFailure) return urgent(assist.replyFailure);
  if (assist.openRequest) return urgent(pressText);
  if (!isCapturing) return calm(preparation.assistantSnapshot.isPrepared ? "Ready" : "Idle");
  // It may have been a request in words that nobody here knows: the key is named, and the answer that is read stays.
  const isKeyNamed = isUnanswered && assist.autoReplyEnabled && !isAnswerComing(assist);
  return calm(isKeyNamed ? pressText : "Listening");
}

export function buildAssistantPayload(scene: AssistantScene) {
  const { assist, preparation, lastQuestion, keys } = scene;
  const { interviewNotes } = assist;
  const isPast = isAnswerPast(assist);
  const [primary] = answerVariants(assist, preparation.assistantSnapshot);
  const alternate = alternateOf(assist);
  const contextSections = contextSectionsOf(assist);
  return {
    question: firstText(
      isPast && askedNow(assist),
      answeredQuestionOf(assist, preparation.assistantSnapshot),
      interviewNotes?.expectedQuestion,
      lastQuestion,
      "Waiting for context...",
    ),
    answer: isPast ? assist.streamingReplyText.trim() : primary.answer,
    previousAnswer: previousAnswerOf(assist, preparation.assistantSnapshot),
    answerStreaming: isAnswerComing(assist),
    answerStreamKey: assist.replyStreamKey,
    alternate: alternate && { question: alternate.question, answer: alternate.text },
    activeAnswerVariantId: assist.activeVariantId,
    keywords: primary.keywords.filter(Boolean).slice(0, MOST_KEYWORDS),
    questionTypeChip: questionTypeChipOf(assist),
    ...statusOf(scene),
    context: contextTextOf(assist, formatAcceleratorLabel(keys.noteTake)),
    contextSections,
    contextHintText: contextSections.map(({ label, text }) => `${label}: ${text}`).join("\n"),
    isContextAnalyzing: assist.isContextAnalyzing,
    autoNotesEnabled: assist.autoNotesEnabled,
    autoReplyEnabled: assist.autoReplyEnabled,
  };
}
