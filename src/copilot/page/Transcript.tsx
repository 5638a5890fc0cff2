/*
 * Draws the captions as bubbles in a scrolling log and keeps updates cheap while words arrive.
 * Transcript reads the lines and names from the co-pilot's stores, merges the lines into runs and
 * cuts these into blocks of 25. Blocks and bubbles are memoized, so a part whose runs and look are
 * unchanged is not rendered again. What the bubbles have in common travels in one look object, and
 * a change to any of its values redraws them all. The scroll position counts from the newest end,
 * which is 0, towards negative values for older text.
 */
import { memo, useEffect, useMemo, useRef } from "react";
import { classNames, useAppTimeZone, useStore } from "#kit";
import { profileChipStyle } from "#lib/profiles/colors";
import { sameShallow } from "#lib/store";
import { formatTimeInZone } from "#lib/time/dateTexts";
import type { CaptionLine } from "../captions/captionsState";
import { mergeCaptionRuns } from "../captions/lines";
import type { CopilotContext } from "../context";
import { SpeakerBadge } from "./speakers";
import { captionSpeakerLabel, formatElapsed } from "./status";

/** Bubbles are drawn in blocks: a new word redraws the last block, and blocks out of sight are not laid out. */
const BLOCK_SIZE = 25;

/**
 * The memo checks compare this by reference, so it must stay the same object for as long as its
 * values stay the same.
 */
interface Look {
  candidateName: string;
  interviewerName: string;
  candidateColor: string | undefined;
  timeZone: string;
  /** When the first final line came. */
  originTs: number | undefined;
}

/**
 * Until a final line has come, the elapsed time is measured from the run's own time and reads
 * 00:00.
 */
const Bubble = memo(function Bubble({ run, look }: { run: CaptionLine; look: Look }) {
  const isCandidate = run.speaker === "candidate";
  return (
    <div
      className={classNames(
        "mb-2 w-fit max-w-[92%] rounded-m border border-transparent bg-panel px-3 py-2.5",
        isCandidate && "ml-auto",
      )}
      style={isCandidate ? { borderColor: profileChipStyle(look.candidateColor).borderColor } : undefined}
    >
      <div className="mb-1.5 flex items-center gap-2">
        <SpeakerBadge
          voice={run}
          label={captionSpeakerLabel(run, look.candidateName, look.interviewerName)}
          candidateColor={look.candidateColor}
        />
        <span className="shrink-0 text-faint text-xs tabular-nums">
          {formatTimeInZone(run.ts, look.timeZone)} ({formatElapsed(run.ts - (look.originTs ?? run.ts))})
        </span>
      </div>
      <p className="wrap-anywhere whitespace-pre-wrap text-[15px] leading-normal">{run.text}</p>
    </div>
  );
});

/**
 * slice builds a new array on each render, so the default comparison by reference would never
 * match; the runs are compared by their items instead.
 */
const Block = memo(
  function Block({ runs, look, isOld }: { runs: readonly CaptionLine[]; look: Look; isOld: boolean }) {
    // The browser may skip an old block while it is out of sight. 2400px stands in for its height
    // until it has been laid out once; after that, auto uses the remembered height.
    return (
      <div
        className={classNames(
          "contain-content",
          isOld && "[contain-intrinsic-height:auto_2400px] [content-visibility:auto]",
        )}
      >
        {runs.map((run) => (
          <Bubble key={run.id} run={run} look={look} />
        ))}
      </div>
    );
  },
  (a, b) => a.look === b.look && a.isOld === b.isOld && sameShallow(a.runs, b.runs),
);

export function Transcript({ copilot }: { copilot: CopilotContext }) {
  // In a record, the list is compared as a whole and not line by line.
  const { lines } = useStore(copilot.state.captions, ({ captionLines }) => ({ lines: captionLines }));
  const { candidateDisplayName: candidateName, interviewerDisplayName: interviewerName } = useStore(
    copilot.names,
  );
  const candidateColor = useStore(copilot.interviewProfile, (profile) => profile?.color);
  const isPrepared = useStore(
    copilot.state.preparation,
    ({ assistantSnapshot }) => assistantSnapshot.isPrepared,
  );
  const { timeZone } = useAppTimeZone();
  // Once the first final line arrives, look changes, and the bubbles already shown are redrawn
  // with times counted from it.
  const originTs = lines.find(({ pending }) => !pending)?.ts;
  const look = useMemo(
    () => ({ candidateName, interviewerName, candidateColor, timeZone, originTs }),
    [candidateName, interviewerName, candidateColor, timeZone, originTs],
  );

  // The column is reversed, so its end is where scrolling starts: it stays there by itself, also while hidden.
  const scroller = useRef<HTMLDivElement>(null);
  // Kept in a ref, so scrolling does not render anything.
  const isScrolledBack = useRef(false);
  // A change in the captions brings a reader who had scrolled back to the newest line again.
  useEffect(() => {
    if (lines.length > 0 && isScrolledBack.current) scroller.current?.scrollTo({ top: 0 });
  }, [lines]);

  const runs = mergeCaptionRuns(lines);
  // 60 runs give the starts 0, 25 and 50. Only the block at 0 is old then, since 0 + 50 < 60 holds
  // and 25 + 50 < 60 does not, so the last two blocks keep their full layout. Runs added at the
  // end do not move a start, which makes it a steady key.
  const blockStarts = Array.from(
    { length: Math.ceil(runs.length / BLOCK_SIZE) },
    (_, index) => index * BLOCK_SIZE,
  );
  return (
    <div
      ref={scroller}
      role="log"
      aria-label="Captions"
      aria-live="off"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
      tabIndex={0}
      onScroll={({ currentTarget }) => {
        // In a reversed column scrollTop is 0 at the newest line and falls below 0 on the way up.
        isScrolledBack.current = currentTarget.scrollTop < 0;
      }}
      className="absolute inset-0 flex flex-col-reverse overflow-y-auto px-3 -outline-offset-2 contain-strict"
    >
      <div className="mb-auto">
        {blockStarts.map((start) => (
          <Block
            key={start}
            runs={runs.slice(start, start + BLOCK_SIZE)}
            look={look}
            isOld={start + 2 * BLOCK_SIZE < runs.length}
          />
        ))}
        {runs.length === 0 && (
          <div className="rounded-m border border-edge border-dashed px-3 py-2.5">
            <SpeakerBadge voice={{ speaker: "interviewer" }} label={interviewerName} />
            <p className="mt-1.5 text-muted">
              {isPrepared
                ? "Start the session to see interviewer and candidate lines appear here."
                : "Prepare the assistant, then start the session to see live captions."}
            </p>
          </div>
        )}
      </div>
    </div>
  );
}
