import { classNames } from "../classNames";

/** How far something is. Say in `label` what; show the number beside it where it matters. */
export function ProgressBar({
  value,
  label,
  className,
}: {
  /** Per cent; null while nobody knows. */
  value: number | null;
  label: string;
  className?: string;
}) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value ?? undefined}
      // Nothing is clipped: a round clip in each of twenty rows makes every frame of the page dearer.
      className={classNames("h-1.25 w-full rounded-full bg-edge", className)}
    >
      <div
        className={classNames(
          "h-full max-w-full rounded-full bg-accent transition-[width] duration-300",
          value === null && "animate-breathe",
        )}
        style={{ width: `${value ?? 100}%` }}
      />
    </div>
  );
}
