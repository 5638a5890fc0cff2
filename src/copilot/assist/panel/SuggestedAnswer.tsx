import { useEffect, useRef } from "react";
import { Alert, Chip, classNames, SegmentedControl, useStore } from "../../../kit";
import { StructuredAnswer } from "../../../kit/markdown/StructuredAnswer";
import { ANSWER_PLACEHOLDER } from "../../../lib/answers/copilotAnswerStructure";
import { answerVariants } from "../shown";
import { CELL_CLASS, CellLabel, type PanelProps } from "./cells";
import { StreamingAnswer } from "./StreamingAnswer";

const LABEL_CLASS = "mb-1 text-faint text-xs";

function NewDraft({ copilot: { state }, previous }: PanelProps & { previous: string }) {
  const text = useStore(state.assist, (assist) => assist.streamingReplyText);
  const stage = useStore(state.assist, (assist) => assist.replyStageLabel);
  const draft = useRef<HTMLDivElement>(null);
  // Under a long previous answer the new one would grow out of sight.
  useEffect(() => {
    const growth = new ResizeObserver(([{ target }]) => {
      const scroller = target.closest("[data-answer-scroller]");
      if (!scroller) return;
      const { top, bottom } = target.getBoundingClientRect();
      const view = scroller.getBoundingClientRect();
      // No further than to its first line, where the person is reading.
      scroller.scrollBy(0, Math.max(0, Math.min(bottom - view.bottom, top - view.top)));
    });
    growth.observe(draft.current!);
    return () => growth.disconnect();
  }, []);

  return (
    <>
      {previous && (
        <div className="mb-3 border-line border-b pb-3">
          <p className={LABEL_CLASS}>Previous answer</p>
          <StructuredAnswer text={previous} className="opacity-70" />
        </div>
      )}
      <div ref={draft} aria-live="polite">
        <p className="mb-1 text-accent-strong text-xs">New draft</p>
        {text.trim() ? (
          <StreamingAnswer text={text} />
        ) : (
          <p className="text-muted">{stage || "Building draft response…"}</p>
        )}
      </div>
    </>
  );
}

export function SuggestedAnswer({ copilot }: PanelProps) {
  const { state, assistant } = copilot;
  const snapshot = useStore(state.preparation, (preparation) => preparation.assistantSnapshot);
  // Without the streamed text: its pieces redraw the new draft alone.
  const assist = useStore(state.assist, ({ streamingReplyText, lastMessageDraft, ...rest }) => rest);
  const [primary, alternate] = answerVariants(assist, snapshot);
  const active = assist.activeVariantId === "alt" ? alternate : primary;
  const isStreamingAnswer = assist.isGeneratingReply && active === primary;
  const cell = useRef<HTMLElement>(null);
  // In a narrow window it stands below the transcript, where an answer would come unseen.
  useEffect(() => {
    if (assist.isGeneratingReply) cell.current?.scrollIntoView({ block: "nearest" });
  }, [assist.isGeneratingReply]);

  return (
    <section ref={cell} aria-label="Suggested answer" className={classNames(CELL_CLASS, "md:col-span-2")}>
      <header className="flex items-center justify-between gap-3">
        <CellLabel>Suggested answer</CellLabel>
        <SegmentedControl
          label="Answer variant"
          value={active.id}
          segments={[
            { value: primary.id, label: primary.label },
            { value: alternate.id, label: alternate.label, disabled: !alternate.answer },
          ]}
          onChange={(activeVariantId) => assistant.choose({ activeVariantId })}
        />
      </header>
      {assist.replyFailure && <Alert>{assist.replyFailure}</Alert>}
      {/* In a block of a fixed size, a new word lays out nothing around it. As an item of the column it would. */}
      <div className="min-h-0 flex-1">
        <div
          key={`${assist.replyStreamKey} ${isStreamingAnswer}`}
          data-answer-scroller
          className="h-full space-y-3 overflow-y-auto contain-strict"
        >
          <div>
            <p className={LABEL_CLASS}>Question</p>
            <p
              className={classNames(
                "wrap-anywhere text-m",
                active.answer || isStreamingAnswer ? "font-[560]" : "text-muted",
              )}
            >
              {assist.generatingQuestionText || active.question || primary.question}
            </p>
          </div>
          <div className="max-w-[90ch] text-m leading-relaxed">
            <p className={LABEL_CLASS}>Draft response</p>
            {isStreamingAnswer ? (
              <NewDraft copilot={copilot} previous={primary.answer} />
            ) : active.answer ? (
              <StructuredAnswer text={active.answer} />
            ) : (
              <p className="text-muted">{ANSWER_PLACEHOLDER}</p>
            )}
          </div>
          {active.keywords.length > 0 && (
            <ul aria-label="Keywords" className="flex flex-wrap gap-1.5 border-line border-t pt-3">
              {[...new Set(active.keywords)].map((keyword) => (
                <li key={keyword} className="flex min-w-0">
                  <Chip tone="accent">{keyword}</Chip>
                </li>
              ))}
            </ul>
          )}
        </div>
      </div>
    </section>
  );
}
