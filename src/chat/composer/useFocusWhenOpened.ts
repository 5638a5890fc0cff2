import { type RefObject, useEffect } from "react";

const isBusyElsewhere = (focused: Element | null) =>
  Boolean(focused?.closest('[role="dialog"]') || (focused instanceof HTMLTextAreaElement && focused.value));

/** Whoever opens a conversation, a thread or an edit can write at once, after the text that is there. */
export function useFocusWhenOpened(place: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    // After the dialog that made the channel has handed the focus back to its button.
    const frame = requestAnimationFrame(() => {
      const { current } = place;
      if (!current || isBusyElsewhere(document.activeElement)) return;
      current.focus({ preventScroll: true });
      if (current instanceof HTMLTextAreaElement)
        current.setSelectionRange(current.value.length, current.value.length);
    });
    return () => cancelAnimationFrame(frame);
  }, [place]);
}
