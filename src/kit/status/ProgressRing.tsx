import { classNames } from "../classNames";

interface ProgressRingProps {
  /** Per cent. */
  value: number;
  size?: number;
  strokeWidth?: number;
  className?: string;
  showLabel?: boolean;
}

export function ProgressRing({
  value,
  size = 56,
  strokeWidth = 4,
  className,
  showLabel = true,
}: ProgressRingProps) {
  const percent = Math.min(100, Math.max(0, Math.round(value)));
  const radius = (size - strokeWidth) / 2;
  const circumference = 2 * Math.PI * radius;
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: "none", strokeWidth };
  const meaning = showLabel
    ? { role: "progressbar", "aria-valuenow": percent, "aria-valuemin": 0, "aria-valuemax": 100 }
    : { "aria-hidden": true };

  return (
    <span
      {...meaning}
      className={classNames("relative inline-grid shrink-0 place-items-center", className)}
      style={{ width: size, height: size }}
    >
      <svg width={size} height={size} className="-rotate-90" aria-hidden="true">
        <circle {...circle} className="stroke-edge" />
        <circle
          {...circle}
          className="stroke-accent transition-[stroke-dashoffset] duration-350"
          strokeLinecap={percent > 0 ? "round" : "butt"}
          strokeDasharray={circumference}
          strokeDashoffset={circumference * (1 - percent / 100)}
        />
      </svg>
      {showLabel && (
        <span className="absolute font-semibold tabular-nums" style={{ fontSize: Math.max(11, size * 0.24) }}>
          {percent}%
        </span>
      )}
    </span>
  );
}
