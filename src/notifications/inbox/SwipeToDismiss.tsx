/*
 * Turns a sideways drag on a row into a dismissal. The distance reported by useDrag is kept in one
 * state together with a phase: the row follows the pointer, slides back, or slides out with its
 * pointer events shut off. A drop short of the threshold puts it back to rest; one at or past it
 * calls onDismiss only after a timer has run. The Delete key calls onDismiss at once, without the
 * slide.
 */
import { type ReactNode, useState } from "react";
import { classNames } from "#kit";
import { useDrag } from "./useDrag";

const DRAG_START_PX = 6;
const MOST_PX = 140;
const SWIPE_DISMISS_PX = 72;
const SWIPE_LABEL_FULL_PX = 48;
const SLIDE_OUT_PX = 96;
const DISMISS_MS = 180;

const limit = (way: number) => Math.min(MOST_PX, Math.max(-MOST_PX, way));

/**
 * Hidden below 2 px, then rising in a straight line to full at 48 px to either side: an offset of
 * -24 gives 0.15 + 0.5 × 0.85 = 0.575.
 */
function labelOpacity(offset: number): number {
  const way = Math.abs(offset);
  return way < 2 ? 0 : Math.min(1, 0.15 + (way / SWIPE_LABEL_FULL_PX) * 0.85);
}

interface SwipeToDismissProps {
  onDismiss: () => void;
  children: ReactNode;
}

/** A row that goes when it is pulled far enough to either side. */
export function SwipeToDismiss({ onDismiss, children }: SwipeToDismissProps) {
  const [{ offset, phase }, setSwipe] = useState({ offset: 0, phase: "rest" as "rest" | "drag" | "leave" });
  const dragHandlers = useDrag({
    isDrag: (x) => Math.abs(x) >= DRAG_START_PX,
    onDrag: (x) => setSwipe({ offset: limit(x), phase: "drag" }),
    onDrop(x) {
      if (Math.abs(x) < SWIPE_DISMISS_PX) {
        setSwipe({ offset: 0, phase: "rest" });
        return;
      }
      // Only the side of the pull counts here: one that had reached -130 ends at -96.
      setSwipe({ offset: Math.sign(x) * SLIDE_OUT_PX, phase: "leave" });
      // Also when the inbox is closed meanwhile: the person has decided.
      setTimeout(() => {
        onDismiss();
        // If the row is still mounted after onDismiss, it comes back into place and takes the
        // pointer again.
        setSwipe({ offset: 0, phase: "rest" });
      }, DISMISS_MS);
    },
  });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the key is for the row within
    <div
      className="relative overflow-hidden bg-surface"
      onKeyDown={({ key }) => key === "Delete" && onDismiss()}
    >
      <span
        aria-hidden
        className={classNames(
          "absolute inset-y-0 flex items-center px-4 font-[550] text-danger text-xs",
          offset < 0 && "right-0",
        )}
        style={{ opacity: labelOpacity(offset) }}
      >
        Dismiss
      </span>
      <div
        {...dragHandlers}
        className={classNames(
          "relative touch-pan-y select-none bg-raised",
          phase === "drag" && "shadow-float",
          phase === "rest" && "transition-transform duration-240",
          phase === "leave" && "pointer-events-none transition-transform duration-200",
        )}
        style={{ transform: offset === 0 ? undefined : `translateX(${offset}px)` }}
      >
        {children}
      </div>
    </div>
  );
}
