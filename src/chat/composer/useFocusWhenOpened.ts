import { type RefObject, useEffect } from "react";

/** A conversation may also open by itself, when the one before it is deleted. */
const isBusyElsewhere = (focused: Element | null) =>
  Boolean(focused?.closest('[role="dialog"]') || (focused instanceof HTMLTextAreaElement && focused.value));

/** Whoever opens a conversation, a thread or an edit can write at once, after the text that is there. */
export function useFocusWhenOpened(area: RefObject<HTMLTextAreaElement | null>): void {
  useEffect(() => {
    // After the dialog that made the channel has handed the focus back to its button.
    const frame = requestAnimationFrame(() => {
      const field = area.current;
      if (!field || isBusyElsewhere(document.activeElement)) return;
      field.focus({ preventScroll: true });
      field.setSelectionRange(field.value.length, field.value.length);
    });
    return () => cancelAnimationFrame(frame);
  }, [area]);
}
