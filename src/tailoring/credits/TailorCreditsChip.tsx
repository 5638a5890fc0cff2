/*
 * Shows how many credits are left and how long until they are renewed. The hook keeps the
 * countdown text and calls onRefresh when the reset time is reached; describeTailorCredits turns
 * credits and countdown into the texts. New credits with a later nextRefreshAt start the countdown
 * afresh.
 */
import { Zap } from "lucide-react";
import { useEffect, useState } from "react";
import { classNames } from "#kit";
import type { TailorCreditsState } from "#lib/records/credits";
import { describeTailorCredits, tailorCreditsCountdownLabel } from "./creditTexts";

interface TailorCreditsChipProps {
  credits: TailorCreditsState;
  /** Called once when the day of these credits is over. */
  onRefresh: () => void;
}

export function TailorCreditsChip({ credits, onRefresh }: TailorCreditsChipProps) {
  const { remaining, limit, nextRefreshAt } = credits;
  const countdown = useCountdown(nextRefreshAt, onRefresh);
  const { value, label, tooltip } = describeTailorCredits(credits, countdown);
  const isExhausted = remaining === 0;
  return (
    <fieldset
      aria-label={label}
      data-tooltip={tooltip}
      className={classNames(
        "tailor-credits-chip flex h-9 shrink-0 items-center gap-1.5 whitespace-nowrap rounded-m px-3 text-s tabular-nums",
        isExhausted ? "is-exhausted bg-warning/12 text-warning" : "bg-surface",
        remaining < 0 && "is-loading text-muted",
      )}
    >
      <Zap aria-hidden className={classNames("size-4", !isExhausted && "text-muted")} />
      <span>
        {/* A spent credit is told, the passing minutes are not. */}
        <span role="status" className="font-semibold">
          {value}
          {remaining >= 0 && <span className="sr-only"> credits left</span>}
        </span>
        {limit > 0 && <span className="text-muted">/{limit}</span>}
      </span>
      <span aria-hidden className="text-muted text-xs">
        {countdown}
      </span>
    </fieldset>
  );
}

/** Looks at the clock every second, and draws again when the minute has changed. */
function useCountdown(resetAt: number, onReset: () => void): string {
  const [label, setLabel] = useState(() => tailorCreditsCountdownLabel(resetAt, Date.now()));
  useEffect(() => {
    // A reset time of 0 never arms the callback, though the label still ticks.
    let isArmed = resetAt > 0;
    const tick = () => {
      setLabel(tailorCreditsCountdownLabel(resetAt, Date.now()));
      if (!isArmed || Date.now() < resetAt) return;
      // Disarmed before the call, so later ticks stay quiet until the effect runs again. It does
      // so for a new resetAt or a new onReset, hence a caller should pass a stable function.
      isArmed = false;
      onReset();
    };
    // Run at once, so a reset time already past is noticed without waiting a second.
    tick();
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, [resetAt, onReset]);
  // Setting an equal string draws nothing new, so ticks within a minute cost no redraw.
  return label;
}
