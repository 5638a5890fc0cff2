import { type RefObject, useEffect, useState } from "react";

const FOCUSABLE =
  'a[href], button:not(:disabled), input:not(:disabled), select:not(:disabled), textarea:not(:disabled), [tabindex]:not([tabindex="-1"])';

function focusableIn(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((element) =>
    element.checkVisibility(),
  );
}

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

/** The Enter that opened or closed a dialog may still be down. What gets the focus then is not meant by it. */
function ignoreHeldEnter(element: HTMLElement): void {
  const ignore = (event: KeyboardEvent) => {
    if (event.repeat && event.key === "Enter") event.preventDefault();
  };
  element.addEventListener("keydown", ignore);
  window.addEventListener("keyup", () => element.removeEventListener("keydown", ignore), { once: true });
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

/** The page behind does not scroll while a dialog is there. */
export function useScrollLock(): void {
  useEffect(() => {
    const { style } = document.body;
    if (scrollLock.holders === 0) scrollLock.overflow = style.overflow;
    scrollLock.holders += 1;
    style.overflow = "hidden";
    return () => {
      scrollLock.holders -= 1;
      if (scrollLock.holders === 0) style.overflow = scrollLock.overflow;
    };
  }, []);
}
