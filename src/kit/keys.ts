import type { KeyboardEvent } from "react";

/** Enter, but not the one with which somebody confirms a word that an input method composes. */
export function isEnter({ key, nativeEvent }: KeyboardEvent): boolean {
  return key === "Enter" && !nativeEvent.isComposing;
}

/**
 * For many like buttons that are one stop of the Tab key: the arrows go from one to the next, in rows of `columns`. All
 * but one have the `tabIndex` -1.
 */
export const arrowKeys =
  (columns = Number.POSITIVE_INFINITY) =>
  (event: KeyboardEvent<HTMLElement>) => {
    const steps: Record<string, number> = {
      ArrowLeft: -1,
      ArrowRight: 1,
      ArrowUp: -columns,
      ArrowDown: columns,
    };
    const buttons = [...event.currentTarget.querySelectorAll("button")];
    const step = steps[event.key];
    const next = step && buttons[buttons.indexOf(event.target as HTMLButtonElement) + step];
    if (!next) return;
    event.preventDefault();
    next.focus();
  };
