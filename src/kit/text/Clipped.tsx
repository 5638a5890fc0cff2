import type { ComponentProps } from "react";
import { classNames } from "../classNames";

/** One line that ends in "…" where there is no room; the tooltip then shows all of it. */
export function Clipped({ className, ...text }: ComponentProps<"span">) {
  return (
    <span
      data-tooltip=""
      data-tooltip-clipped=""
      {...text}
      // Only at its end: in large titles the vowel signs of Nepali and Hindi reach above the line.
      className={classNames("block min-w-0 truncate overflow-x-clip overflow-y-visible", className)}
    />
  );
}
