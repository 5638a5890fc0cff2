/** The suggested answer: the one thing that is read while speaking. */
import type { AnswerDisplayPayload } from "#bridge";
import { ANSWER_PLACEHOLDER, formatCopilotAnswerHtml } from "#lib/answers/copilotAnswerStructure";
import { trimmedText } from "#lib/values";
import { button, byId, div, fill, fromMarkup, span, whenChanged } from "./dom";
import { engageToolRail } from "./modes";
import { keepReading } from "./reading";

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
  /** The answer to the question before, while the new one has none yet. */
  previous: string;
}

let variants: Variant[] = [{ question: "", answer: "", keywords: [] }];
let activeIndex = 0;
let lastVariantId: string | undefined;
let lastStreamKey = -1;
let isStreaming = false;
let previousAnswer = "";
/** Why there is none. */
let status = "";

const draft = div("draft");

const label = (text: string) => div("label", text);
const formatStructuredAnswer = (text: string) => fromMarkup(formatCopilotAnswerHtml(text));
const isAnswer = (text: string) => text !== "" && text !== ANSWER_PLACEHOLDER;

function selectVariant(index: number): void {
  activeIndex = index;
  keepReading(renderSuggestedAnswerPane);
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

function draftLabel({ index, previous }: Frame): string {
  if (index === 1) return "Alternate draft";
  return previous ? "New draft" : "Draft response";
}

const drawFrame = whenChanged((frame: Frame | null) => {
  const previous = frame?.previous;
  byId("previous").hidden = !previous;
  fill(byId("previous"), ...(previous ? [label("Previous answer"), formatStructuredAnswer(previous)] : []));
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
        div("asked", label("Question"), div("question", frame.question)),
        label(draftLabel(frame)),
        draft,
        frame.keywords.length > 0 && div("keywords", ...frame.keywords.map((word) => span("keyword", word))),
      ),
  );
});

const updateAnswerDraftOnly = whenChanged(([answer, hint]: [string, string]) =>
  // What is not to be said does not look like it.
  fill(draft, answer ? formatStructuredAnswer(answer) : div("muted", hint)),
);

function renderSuggestedAnswerPane(): void {
  const { question, answer, keywords } = variants[activeIndex]!;
  const previous = activeIndex === 0 ? previousAnswer : "";
  if (!isStreaming && !previous && !isAnswer(answer)) {
    drawFrame(null);
    return;
  }
  drawFrame({
    index: activeIndex,
    question: question || variants[0]!.question || "Waiting for interviewer question…",
    hasAlternate: Boolean(variants[1]?.answer),
    keywords,
    previous,
  });
  updateAnswerDraftOnly([isAnswer(answer) ? answer : "", isStreaming ? "Building draft response…" : status]);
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
  lastStreamKey = payload.answerStreamKey ?? lastStreamKey;
  activeIndex = Math.min(activeIndex, variants.length - 1);
  isStreaming = Boolean(payload.answerStreaming);
  previousAnswer = trimmedText(payload.previousAnswer);
  status = trimmedText(payload.statusLabel);
  renderSuggestedAnswerPane();
}

export function followArrowKeys(): void {
  window.addEventListener("keydown", ({ key }) => {
    if (variants.length === 2 && (key === "ArrowLeft" || key === "ArrowRight"))
      selectVariant(1 - activeIndex);
  });
}
