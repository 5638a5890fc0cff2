/** What the panel and the overlay show of the assistant's state. */
import { QUESTION_TYPE, questionTypeLabel, questionTypeTextLabel } from "#lib/assistant/questionTypes";
import { lastAnswerOf, lastQuestionOf } from "#lib/assistant/snapshot";
import type { AssistantSnapshot } from "#lib/records/assistant";
import { firstText } from "#lib/values";
import type { AssistState } from "./assistState";

export interface AnswerVariant {
  id: AssistState["activeVariantId"];
  label: string;
  question: string;
  /** Empty where there is none. */
  answer: string;
  keywords: readonly string[];
}

type Answered = Pick<
  AssistState,
  | "replyAnalysis"
  | "openQuestion"
  | "openRequest"
  | "askedText"
  | "previousAnswer"
  | "isGeneratingReply"
  | "replyFailure"
>;

/** A new answer is written, or will be in a moment. */
export const isAnswerComing = ({ isGeneratingReply, openQuestion }: Answered) =>
  isGeneratingReply || openQuestion !== "";

/** Another question was asked since: until it has its answer, the one that stands there must not be taken for it. */
export const isAnswerPast = (assist: Answered) =>
  isAnswerComing(assist) || assist.replyFailure !== "" || assist.openRequest !== "";

/** What is asked now, in the interviewer's words; "" once it has its answer. */
export const askedNow = ({ openQuestion, openRequest, askedText }: Answered) =>
  firstText(openQuestion, openRequest, askedText);

/** The last answer where it is past, else "". */
export function previousAnswerOf(assist: Answered, snapshot: AssistantSnapshot): string {
  if (!isAnswerPast(assist)) return "";
  // While the next one is written, the snapshot may have it already.
  return assist.previousAnswer || lastAnswerOf(snapshot);
}

/** What the last answer was given to. After a restart the snapshot alone knows it. */
export const answeredQuestionOf = ({ replyAnalysis }: Answered, snapshot: AssistantSnapshot) =>
  firstText(replyAnalysis?.questionMessage, lastQuestionOf(snapshot));

export function alternateOf(assist: Answered) {
  if (isAnswerPast(assist)) return null;
  const { replyAnalysis } = assist;
  const question = firstText(replyAnalysis?.alternativeQuestion);
  const text = firstText(replyAnalysis?.alternativeReply);
  return question && text ? { question, text } : null;
}

export function answerVariants(
  assist: Answered,
  snapshot: AssistantSnapshot,
): [AnswerVariant, AnswerVariant] {
  const { replyAnalysis } = assist;
  const alternate = alternateOf(assist);
  return [
    {
      id: "primary",
      label: "Primary",
      question: firstText(askedNow(assist), answeredQuestionOf(assist, snapshot), "Question not identified"),
      answer: isAnswerPast(assist) ? "" : lastAnswerOf(snapshot),
      keywords: isAnswerPast(assist) ? [] : (replyAnalysis?.replyKeywords ?? []),
    },
    {
      id: "alt",
      label: "Alternate",
      question: alternate?.question ?? "",
      answer: alternate?.text ?? "",
      keywords: [],
    },
  ];
}

/** The notes, or how to get some. */
export function contextTextOf(
  { interviewNotes, autoNotesEnabled }: AssistState,
  noteShortcutLabel: string,
): string {
  const hint = autoNotesEnabled
    ? "Notes refresh automatically when the interviewer finishes a segment."
    : `Click the notes button to turn auto notes on, or press ${noteShortcutLabel} / Shift+click the notes button to summarize the current exchange.`;
  return firstText(interviewNotes?.notes, hint);
}

/** What kind of question the last reply answered, else what the notes expect; "" while neither knows. */
export function questionTypeChipOf(assist: AssistState): string {
  if (isAnswerComing(assist)) return "";
  const { interviewNotes } = assist;
  const replyAnalysis = isAnswerPast(assist) ? null : assist.replyAnalysis;
  const labelOf = (type?: number | null) =>
    type && type !== QUESTION_TYPE.auto ? questionTypeLabel(type) : "";
  return firstText(
    questionTypeTextLabel(replyAnalysis?.questionTypeText ?? null),
    labelOf(replyAnalysis?.questionType),
    labelOf(interviewNotes?.questionType),
  );
}
