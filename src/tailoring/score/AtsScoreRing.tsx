import { Check, Info, RefreshCw } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { classNames, HoverCard, Spinner, wantsLessMotion } from "#kit";
import type { AtsBreakdown } from "#lib/records/ats";
import type { ExportFormat } from "#lib/records/renderConfig";
import { AtsBreakdownCard } from "./AtsBreakdownCard";
import { atsScoreColor, atsScoreTextColor, buildAtsTips, buildPresetAtsAdvice } from "./advice";

const COUNT_DELAY_MS = 120;
const COUNT_STEP_MS = 20;
const MOST_COUNT_STEPS = 30;

/** With all its tips. */
const TALLEST_CARD = 490;

const RING_SIZES = {
  chip: { tile: 28, radius: 12, stroke: 2, text: "text-[9px]" },
  preset: { tile: 36, radius: 15.75, stroke: 2.5, text: "text-[11px]" },
};

/** Counts up to the score. It writes into its element itself: a hundred rings may count at once. */
function Counter({ score, isKnown }: { score: number; isKnown: boolean }) {
  const element = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const isStill = isKnown || wantsLessMotion();
    const step = isStill ? score : Math.ceil(score / MOST_COUNT_STEPS);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const count = (from: number) => {
      const shown = Math.min(score, from + step);
      const text = element.current?.firstChild;
      if (text) text.nodeValue = String(shown);
      if (shown < score) timer = setTimeout(count, COUNT_STEP_MS, shown);
    };
    if (isStill) count(0);
    else timer = setTimeout(count, COUNT_DELAY_MS + COUNT_STEP_MS, 0);
    return () => clearTimeout(timer);
  }, [score, isKnown]);
  return <span ref={element}>0</span>;
}

interface RingProps {
  score: number;
  size: keyof typeof RING_SIZES;
  /** Then it stands at its score from the start. */
  isKnown?: boolean;
  /** Stands in place of the figure while the pointer is on the ring. */
  hoverIcon?: ReactNode;
  isBusy?: boolean;
}

function Ring({ score, size, isKnown = false, hoverIcon, isBusy }: RingProps) {
  const { tile, radius, stroke, text } = RING_SIZES[size];
  const circle = { cx: tile / 2, cy: tile / 2, r: radius, fill: "none", pathLength: 100 };
  const arc = {
    ...circle,
    stroke: atsScoreColor(score),
    strokeDasharray: "100 200",
    className: classNames(
      "transition-[stroke-dashoffset] delay-120 duration-750 ease-[cubic-bezier(0.34,1.56,0.64,1)]",
      !isKnown && "starting:[stroke-dashoffset:100]!",
    ),
    style: { strokeDashoffset: 100 - score },
  };
  return (
    <span
      aria-hidden
      style={{ color: atsScoreTextColor(score) }}
      className={classNames(
        "grid place-items-center font-extrabold tabular-nums *:[grid-area:1/1] [&_.lucide]:size-3! [&_.lucide]:stroke-[2.5]!",
        text,
      )}
    >
      <svg width={tile} height={tile} className="-rotate-90" aria-hidden="true">
        <circle {...circle} strokeWidth={stroke} className="stroke-text/10" />
        {score > 0 && <circle {...arc} strokeWidth={stroke + 2} opacity={0.2} filter="blur(1px)" />}
        {score > 0 && <circle {...arc} strokeWidth={stroke} strokeLinecap="round" />}
      </svg>
      <span className={classNames(isBusy && "invisible", Boolean(hoverIcon) && "group-hover/ring:invisible")}>
        {score === 100 ? <Check /> : <Counter score={score} isKnown={isKnown} />}
      </span>
      {isBusy ? <Spinner /> : hoverIcon && <span className="hidden group-hover/ring:block">{hoverIcon}</span>}
    </span>
  );
}

/** Ends when the window moves under the card, which stays where it was opened. */
function CardWatch({ onMove }: { onMove(): void }) {
  const moved = useEffectEvent(onMove);
  useEffect(() => {
    const watching = new AbortController();
    const { signal } = watching;
    window.addEventListener("scroll", () => moved(), { signal, capture: true });
    window.addEventListener("resize", () => moved(), { signal });
    window.addEventListener("blur", () => moved(), { signal });
    return () => watching.abort();
  }, []);
  return null;
}

interface WithCardProps {
  card: ReactNode;
  alwaysDark?: boolean;
  children: ReactNode;
}

function WithCard({ card, alwaysDark, children }: WithCardProps) {
  const [isDismissed, setDismissed] = useState(false);
  const renew = () => setDismissed(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only hears what happens to the ring inside it
    <span className="contents" onPointerLeave={renew} onBlur={renew}>
      <HoverCard
        roomAbove={TALLEST_CARD}
        alwaysDark={alwaysDark}
        disabled={!card || isDismissed}
        content={
          <>
            {card}
            <CardWatch onMove={() => setDismissed(true)} />
          </>
        }
      >
        {children}
      </HoverCard>
    </span>
  );
}

/** Red stands for PDF and blue for DOCX, wherever a format is marked. Opaque, or the colour of a chip would muddy them. */
export const FORMAT_TINTS: Record<ExportFormat, string> = {
  pdf: "bg-[color-mix(in_oklab,var(--danger)_16%,var(--panel))]",
  docx: "bg-[color-mix(in_oklab,var(--info)_16%,var(--panel))]",
};

/** By chip. The table draws a row anew whenever it is scrolled into sight, and its score is no news then. */
const shownScores = new Map<string, number>();

function useWasShown(chipKey: string, score: number): boolean {
  const [before] = useState(() => shownScores.get(chipKey));
  useEffect(() => void shownScores.set(chipKey, score), [chipKey, score]);
  return before === score;
}

interface AtsScoreRingProps {
  chipKey: string;
  score: number;
  format: ExportFormat;
  breakdown?: AtsBreakdown;
  onRescore?(): void;
  rescoring: boolean;
}

/** The score of a resume on a job. It explains itself under the pointer, and a press scores anew. */
export function AtsScoreRing({ chipKey, score, format, breakdown, onRescore, rescoring }: AtsScoreRingProps) {
  const wasShown = useWasShown(chipKey, score);
  const offer = onRescore ? " - click to re-score" : breakdown ? " - hover for breakdown" : "";
  const buildTips = (scored: AtsBreakdown) => [
    ...buildAtsTips(scored),
    ...(onRescore ? ["Click the ATS ring to re-score with the latest rules."] : []),
  ];
  return (
    <WithCard
      card={breakdown && <AtsBreakdownCard score={score} breakdown={breakdown} buildTips={buildTips} />}
    >
      <button
        type="button"
        aria-label={rescoring ? "Re-scoring ATS" : `ATS score ${score}${offer}`}
        // The card says it already, and the two would lie over each other.
        data-tooltip={onRescore && !breakdown ? "Click to re-score with latest ATS rules" : ""}
        onClick={() => !rescoring && onRescore?.()}
        className={classNames(
          "group/ring relative z-1 shrink-0 rounded-[8px] hover:bg-window",
          FORMAT_TINTS[format],
          onRescore ? "cursor-pointer" : "cursor-default",
        )}
      >
        <Ring
          score={score}
          size="chip"
          isKnown={wasShown}
          isBusy={rescoring}
          hoverIcon={onRescore ? <RefreshCw /> : breakdown && <Info />}
        />
      </button>
    </WithCard>
  );
}

/** The score that a preset would have on a job. */
export function PresetAtsScoreRing({ score, breakdown }: Pick<AtsScoreRingProps, "score" | "breakdown">) {
  return (
    <WithCard
      alwaysDark
      card={
        breakdown && <AtsBreakdownCard score={score} breakdown={breakdown} buildTips={buildPresetAtsAdvice} />
      }
    >
      <button
        type="button"
        aria-label={`ATS score ${score}`}
        className={classNames("relative shrink-0 rounded-m", FORMAT_TINTS.pdf)}
      >
        <Ring score={score} size="preset" />
      </button>
    </WithCard>
  );
}
