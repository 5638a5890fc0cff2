/** The suggested answer: the one thing that is read while speaking. */
import type { AnswerDisplayPayload } from "../../../bridge";
import { ANSWER_PLACEHOLDER, formatCopilotAnswerHtml } from "../../../src/lib/answers/copilotAnswerStructure";
import { trimmedText } from "../../../src/lib/values";
import { button, byId, div, fill, fromMarkup, span, whenChanged } from "./dom";
import { engageToolRail } from "./modes";

interface Variant {
  question: string;
  answer: string;
  keywords: string[];
}

/** What stands around the draft. */
interface Frame {
  index: number;
  question: string;
  hasAlternate: boolean;
  keywords: string[];
}

let variants: Variant[] = [{ question: "", answer: "", keywords: [] }];
let activeIndex = 0;
let lastVariantId: string | undefined;
let isStreaming = false;
let lastStreamKey = -1;
let pinnedPreviousAnswer = "";
let framedIndex = 0;

const draft = div("draft");

const label = (text: string) => div("label", text);
const formatStructuredAnswer = (text: string) => fromMarkup(formatCopilotAnswerHtml(text));
const isAnswer = (text: string) => text !== "" && text !== ANSWER_PLACEHOLDER;

function selectVariant(index: number): void {
  activeIndex = index;
  renderSuggestedAnswerPane();
}

function variantPills(index: number): HTMLElement {
  const pill = (name: string, at: number) =>
    button("pill", { isOn: at === index, onClick: () => selectVariant(at) }, name);
  const pills = div("pills", ...["Primary", "Alternate"].map(pill));
  pills.addEventListener("mousedown", (event) => {
    event.stopPropagation();
    engageToolRail();
  });
  return pills;
}

const drawFrame = whenChanged((frame: Frame | null) => {
  fill(
    byId("answer"),
    frame &&
      div(
        "answer",
        div(
          "answer-head",
          span("answer-title", "Suggested answer"),
          frame.hasAlternate && variantPills(frame.index),
        ),
        label("Question"),
        div("question", frame.question),
        label(frame.index === 1 ? "Alternate draft" : "Draft response"),
        draft,
        frame.keywords.length > 0 && div("keywords", ...frame.keywords.map((word) => span("keyword", word))),
      ),
  );
});

const updateAnswerDraftOnly = whenChanged(([text, previous]: string[]) => {
  if (!previous) fill(draft, formatStructuredAnswer(text));
  else
    fill(
      draft,
      div("previous", label("Previous answer"), formatStructuredAnswer(previous)),
      label("New draft"),
      formatStructuredAnswer(text),
    );
});

function renderSuggestedAnswerPane(): void {
  const { question, answer, keywords } = variants[activeIndex];
  if (!isStreaming && !isAnswer(answer)) {
    drawFrame(null);
    updateAnswerDraftOnly([""]);
    return;
  }
  // The frame holds still while the words run in, unless it would name the wrong variant.
  if (!isStreaming || !draft.isConnected || activeIndex !== framedIndex) {
    framedIndex = activeIndex;
    drawFrame({
      index: activeIndex,
      question: question || variants[0].question || "Waiting for interviewer question…",
      hasAlternate: Boolean(variants[1]?.answer),
      keywords,
    });
  }
  const isNewDraft = isStreaming && activeIndex === 0 && isAnswer(answer);
  updateAnswerDraftOnly([answer || ANSWER_PLACEHOLDER, isNewDraft ? pinnedPreviousAnswer : ""]);
}

function pinPreviousAnswer({
  answerStreamKey,
  previousAnswer,
  statusLabel,
}: Partial<AnswerDisplayPayload>): void {
  if (answerStreamKey !== undefined && answerStreamKey !== lastStreamKey) {
    lastStreamKey = answerStreamKey;
    // What streams already is the new answer.
    pinnedPreviousAnswer = !isStreaming && isAnswer(variants[0].answer) ? variants[0].answer : "";
  }
  if (trimmedText(previousAnswer)) pinnedPreviousAnswer = trimmedText(previousAnswer);
  else if (/^ready$/i.test(trimmedText(statusLabel))) pinnedPreviousAnswer = "";
}

export function showAnswer(payload: Partial<AnswerDisplayPayload>): void {
  const variantOf = (texts: Partial<Variant>, keywords: string[] = []): Variant => ({
    question: trimmedText(texts.question),
    answer: trimmedText(texts.answer),
    keywords,
  });
  const alternate = variantOf(payload.alternate ?? {});
  variants = [
    variantOf(payload, payload.keywords),
    ...(alternate.question || alternate.answer ? [alternate] : []),
  ];
  // A choice made here stands until the workspace makes another or a new reply begins, not just until the next caption.
  if (payload.activeAnswerVariantId !== lastVariantId || payload.answerStreamKey !== lastStreamKey) {
    lastVariantId = payload.activeAnswerVariantId;
    if (lastVariantId) activeIndex = lastVariantId === "alt" ? 1 : 0;
  }
  activeIndex = Math.min(activeIndex, variants.length - 1);
  isStreaming = Boolean(payload.answerStreaming);
  pinPreviousAnswer(payload);
  renderSuggestedAnswerPane();
}

export function forgetPreviousAnswer(): void {
  pinnedPreviousAnswer = "";
}

export function followArrowKeys(): void {
  window.addEventListener("keydown", ({ key }) => {
    if (variants.length === 2 && (key === "ArrowLeft" || key === "ArrowRight"))
      selectVariant(1 - activeIndex);
  });
}
