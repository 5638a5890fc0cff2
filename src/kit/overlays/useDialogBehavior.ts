import { type RefObject, useEffect, useState } from "react";
import { focusableIn, ignoreHeldEnter } from "./focus";

/** Tab goes round inside the dialog. */
function keepTabInside(event: KeyboardEvent, container: HTMLElement): void {
  if (event.key !== "Tab") return;
  const elements = focusableIn(container);
  const [leaving, entering] = event.shiftKey
    ? [elements[0], elements.at(-1)]
    : [elements.at(-1), elements[0]];
  const focused = document.activeElement;
  if (focused === leaving || focused === container) {
    event.preventDefault();
    entering?.focus();
  }
}

/** The focus enters the dialog when it appears, stays there, and returns to where it was. */
export function useDialogFocus(dialog: RefObject<HTMLElement | null>): void {
  // Read while drawing: by the time effects run, a field of the dialog may have taken the focus.
  const [before] = useState(() => document.activeElement);

  useEffect(() => {
    const container = dialog.current;
    if (!container) return;
    if (!container.contains(document.activeElement)) {
      const first = container.querySelector<HTMLElement>("[data-autofocus]:not(:disabled)");
      (first ?? container).focus({ preventScroll: true });
    }
    ignoreHeldEnter(container);
    const onKeyDown = (event: KeyboardEvent) => keepTabInside(event, container);
    container.addEventListener("keydown", onKeyDown);
    return () => {
      container.removeEventListener("keydown", onKeyDown);
      if (!(before instanceof HTMLElement && before.isConnected)) return;
      before.focus({ preventScroll: true });
      ignoreHeldEnter(before);
    };
  }, [dialog, before]);
}

const scrollLock = { holders: 0, overflow: "" };

/**
 * The page behind does not scroll while a dialog is there. The body says so for the styles: one that looked for a
 * dialog would search the whole page with every element that is added to it.
 */
export function useScrollLock(): void {
  useEffect(() => {
    const { style, dataset } = document.body;
    if (scrollLock.holders === 0) scrollLock.overflow = style.overflow;
    scrollLock.holders += 1;
    style.overflow = "hidden";
    dataset.dialogOpen = "";
    return () => {
      scrollLock.holders -= 1;
      if (scrollLock.holders > 0) return;
      style.overflow = scrollLock.overflow;
      delete dataset.dialogOpen;
    };
  }, []);
}
