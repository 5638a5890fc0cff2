import { useEffect, useRef, useState } from "react";
import { Alert, Chip, classNames, SegmentedControl, useStore } from "#kit";
import { ANSWER_PLACEHOLDER } from "#lib/answers/copilotAnswerStructure";
import { StructuredAnswer } from "../../../kit/markdown/StructuredAnswer";
import { answerVariants, isAnswerComing, previousAnswerOf } from "../shown";
import { CELL_CLASS, CellLabel, type PanelProps } from "./cells";
import { StreamingAnswer } from "./StreamingAnswer";

const LABEL_CLASS = "mb-1 text-faint text-xs";
const SPOKEN_MS = 3000;

function NewDraft({ copilot: { state } }: PanelProps) {
  const text = useStore(state.assist, (assist) => assist.streamingReplyText);
  const stage = useStore(state.assist, (assist) => assist.replyStageLabel);
  if (text.trim()) return <StreamingAnswer text={text} />;
  return <p className="text-muted">{stage || "Building draft response…"}</p>;
}

/** Read out once, when it is complete. It is gone again soon, or who reads the page would find the answer twice. */
function Announcement({ text }: { text: string }) {
  const [said, setSaid] = useState("");
  useEffect(() => {
    setSaid(text);
    const timer = setTimeout(setSaid, SPOKEN_MS, "");
    return () => clearTimeout(timer);
  }, [text]);
  return (
    <p role="status" className="sr-only">
      {said}
    </p>
  );
}

/** Leads the view to a new draft, which then has room to grow without moving what is read. */
function useDraftInSight(replyStreamKey: number, isWriting: boolean) {
  const block = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each reply anew
  useEffect(() => {
    const current = block.current;
    if (!current || !isWriting) return;
    const follow = () => {
      const scroller = current.parentElement!;
      const { top, bottom } = current.getBoundingClientRect();
      const view = scroller.getBoundingClientRect();
      // No further than to its first line, where the person is reading.
      scroller.scrollBy(0, Math.max(0, Math.min(bottom - view.bottom, top - view.top)));
    };
    follow();
    const growth = new ResizeObserver(follow);
    growth.observe(current);
    return () => growth.disconnect();
  }, [replyStreamKey, isWriting]);
  return block;
}

export function SuggestedAnswer({ copilot }: PanelProps) {
  const { state, assistant } = copilot;
  const snapshot = useStore(state.preparation, (preparation) => preparation.assistantSnapshot);
  // Without the streamed text: its pieces redraw the new draft alone.
  const assist = useStore(state.assist, ({ streamingReplyText, lastMessageDraft, ...rest }) => rest);
  const [primary, alternate] = answerVariants(assist, snapshot);
  // The new answer may have none.
  const active = assist.activeVariantId === "alt" && alternate.answer ? alternate : primary;
  const isWriting = isAnswerComing(assist);
  const previous = previousAnswerOf(assist, snapshot);
  const [pinned, setPinned] = useState(previous);
  if (previous && previous !== pinned) setPinned(previous);
  // Its place stays empty when the new answer is done: whoever reads that would lose their line.
  const above = previous || (pinned === primary.answer ? "" : pinned);
  const { answer } = active;
  const current = useDraftInSight(assist.replyStreamKey, isWriting);
  const cell = useRef<HTMLElement>(null);
  // In a narrow window it stands below the transcript, where an answer would come unseen.
  useEffect(() => {
    if (isWriting) cell.current?.scrollIntoView({ block: "nearest" });
  }, [isWriting]);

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
      <Announcement text={answer} />
      {/* In a block of a fixed size, a new word lays out nothing around it. As an item of the column it would. */}
      <div className="min-h-0 flex-1">
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields */}
        <div
          data-answer-scroller
          role="group"
          aria-label="Question and answer"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
          tabIndex={0}
          className="[container-type:size] h-full overflow-y-auto -outline-offset-2 contain-strict"
        >
          {above && (
            <div
              className={classNames(
                "mb-3 max-w-[90ch] border-line border-b pb-3 text-m leading-relaxed",
                !previous && "invisible",
              )}
            >
              <p className={LABEL_CLASS}>Previous answer</p>
              <StructuredAnswer text={above} className="opacity-70" />
            </div>
          )}
          <div
            ref={current}
            className={classNames("space-y-3", assist.replyStreamKey > 0 && "min-h-[75cqh]")}
          >
            <div>
              <p className={LABEL_CLASS}>Question</p>
              <p
                className={classNames(
                  "wrap-anywhere text-m",
                  answer || isWriting ? "font-[560]" : "text-muted",
                )}
              >
                {active.question || primary.question}
              </p>
            </div>
            <div className="max-w-[90ch] text-m leading-relaxed">
              <p className={classNames(LABEL_CLASS, isWriting && "text-accent-strong")}>
                {isWriting ? "New draft" : "Draft response"}
              </p>
              {isWriting ? (
                <NewDraft key={assist.replyStreamKey} copilot={copilot} />
              ) : answer ? (
                <StructuredAnswer text={answer} />
              ) : (
                !assist.replyFailure && <p className="text-muted">{ANSWER_PLACEHOLDER}</p>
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
      </div>
    </section>
  );
}
