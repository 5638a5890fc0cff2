import type { KeyboardEvent } from "react";

/** Enter, but not the one with which somebody confirms a word that an input method composes. */
export function isEnter({ key, nativeEvent }: KeyboardEvent): boolean {
  return key === "Enter" && !nativeEvent.isComposing;
}
