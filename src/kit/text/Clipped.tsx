import type { ComponentProps } from "react";
import { classNames } from "../classNames";

/** One line that ends in "…" where there is no room; the tooltip then shows all of it. */
export function Clipped({ className, ...text }: ComponentProps<"span">) {
  return (
    <span
      data-tooltip=""
      data-tooltip-clipped=""
      {...text}
      className={classNames("block min-w-0 truncate", className)}
    />
  );
}
