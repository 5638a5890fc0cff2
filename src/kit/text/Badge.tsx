import { classNames } from "../classNames";

/** How many wait: 1 to 99, then "99+"; nothing at 0. `label` is only read out: "unread messages". */
export function Badge({ count, label, className }: { count: number; label?: string; className?: string }) {
  if (count <= 0) return null;
  return (
    <span
      className={classNames(
        "inline-block h-4.5 min-w-4.5 rounded-full bg-danger px-1.25 text-center font-bold text-[11px] text-panel leading-4.5 tabular-nums",
        className,
      )}
    >
      {count > 99 ? "99+" : count}
      {label && <span className="sr-only"> {label}</span>}
    </span>
  );
}

/** Marks what wants to be looked at; what it is about is told beside it. */
export function AttentionDot({
  className,
  title = "Needs your attention",
}: {
  className?: string;
  title?: string;
}) {
  return (
    <span
      aria-hidden
      data-tooltip={title}
      className={classNames(
        "group-picker-attention-dot inline-block size-2 shrink-0 rounded-full bg-danger",
        className,
      )}
    />
  );
}
