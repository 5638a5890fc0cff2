import { type RefObject, useEffect, useState } from "react";
import { focusableIn, ignoreHeldEnter, returnFocus } from "./focus";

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

/**
 * A dialog without a field to type in keeps the focus on its panel. Enter does there what it does in a field. With fields
 * it would save what nobody has filled in yet.
 */
function submitFromPanel({ key, repeat, target }: KeyboardEvent, panel: HTMLElement): void {
  if (key !== "Enter" || repeat || target !== panel) return;
  const form = panel.querySelector(":scope > form:not(:has(input, textarea))");
  form?.querySelector<HTMLButtonElement>("[type=submit]")?.click();
}

/**
 * The focus enters the panel when it appears, and returns to where it was, unless somebody has gone on elsewhere. A panel
 * without a field to begin with takes it itself, and wants a `tabIndex`.
 */
export function usePanelFocus(panel: RefObject<HTMLElement | null>): void {
  // Read while drawing: by the time effects run, a field of the panel may have taken the focus.
  const [before] = useState(() => document.activeElement);

  useEffect(() => {
    const container = panel.current;
    if (!container) return;
    if (!container.contains(document.activeElement)) {
      const first = container.querySelector<HTMLElement>("[data-autofocus]:not(:disabled)");
      (first ?? container).focus({ preventScroll: true });
    }
    ignoreHeldEnter(container);
    return () => {
      const { activeElement } = document;
      const isElsewhere = activeElement !== document.body && !container.contains(activeElement);
      if (isElsewhere || !(before instanceof HTMLElement && before.isConnected)) return;
      returnFocus(before);
    };
  }, [panel, before]);
}

/** The same for what stands before everything else: the focus stays inside. */
export function useDialogFocus(dialog: RefObject<HTMLElement | null>): void {
  usePanelFocus(dialog);
  useEffect(() => {
    const container = dialog.current;
    if (!container) return;
    const onKeyDown = (event: KeyboardEvent) => {
      keepTabInside(event, container);
      submitFromPanel(event, container);
    };
    container.addEventListener("keydown", onKeyDown);
    return () => container.removeEventListener("keydown", onKeyDown);
  }, [dialog]);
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
