/*
 * Draws the mark beside a view's entry from the badge store that `screens` holds for that view,
 * and follows that store as it changes.
 */
import { classNames, useStore } from "#kit";
import type { WorkspaceView } from "#lib/records/settings";
import { createStore } from "#lib/store";
import { screens } from "./screens";
import type { ViewBadge } from "./views";

/**
 * Hooks must run on every render, so a view without a badge still needs a store to read. One
 * shared constant keeps it the same between renders.
 */
const NO_BADGE = createStore<ViewBadge | null>(null);

const TONES: Record<ViewBadge["tone"], string> = {
  success: "bg-success",
  info: "bg-info",
  danger: "bg-danger",
};

/** Something runs in the view, or waits there to be read. */
export function ViewMark({ view, className }: { view: WorkspaceView; className?: string }) {
  const mark = useStore(screens[view].badge ?? NO_BADGE);
  if (!mark) return null;
  return (
    <span
      className={classNames(
        mark.label
          ? "h-4.5 min-w-4.5 rounded-full px-1.25 text-center font-bold text-[11px] text-panel leading-4.5 tabular-nums"
          : "size-2 rounded-full",
        TONES[mark.tone],
        className,
      )}
    >
      {mark.label}
      <span className="sr-only"> {mark.title}</span>
    </span>
  );
}
