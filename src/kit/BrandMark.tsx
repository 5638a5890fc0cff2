/*
 * Uses the drawing as a mask over a filled box, so the bird takes its colour from the theme and
 * not from the image.
 */
import markUrl from "../../assets/drawings/mark.svg?inline";
import { classNames } from "./classNames";

/** Kestrova's bird on a tile in the accent's colour. */
export function BrandMark({ className = "size-13 rounded-l" }: { className?: string }) {
  // A given `className` replaces the default size and rounding together.
  return (
    <span aria-hidden className={classNames("inline-grid place-items-center bg-accent", className)}>
      <span
        className="size-[56%] bg-on-accent"
        style={{ mask: `url("${markUrl}") center / contain no-repeat` }}
      />
    </span>
  );
}
