import { X } from "lucide-react";
import type { CSSProperties, ReactElement, ReactNode } from "react";
import { classNames } from "../classNames";

const CHIP_TONES = {
  plain: "bg-surface text-muted",
  accent: "bg-accent-soft text-accent-strong",
  success: "bg-success/13 text-success",
  warning: "bg-warning/13 text-warning",
  danger: "bg-danger/13 text-danger",
  info: "bg-info/13 text-info",
};
export type ChipTone = keyof typeof CHIP_TONES;

/** Colours of the chip's own, as light and strong as the theme wants them. */
function chipHueStyle(hue: number): CSSProperties {
  const color = `oklch(var(--chip-lightness) var(--chip-chroma) ${hue}`;
  return { color: `${color})`, background: `${color} / 0.13)` };
}

interface ChipProps {
  children: ReactNode;
  tone?: ChipTone;
  /** For kinds that tell apart by colour, such as technologies: a hue from 0 to 360. */
  hue?: number;
  /** Colours worked out elsewhere. */
  style?: CSSProperties;
  icon?: ReactElement;
  tooltip?: string;
  onRemove?: () => void;
  /** Names the button that removes it. */
  removeLabel?: string;
  className?: string;
}

/** A small label: a tag, a technology, a kind. */
export function Chip({
  children,
  tone = "plain",
  hue,
  style = hue === undefined ? undefined : chipHueStyle(hue),
  icon,
  tooltip,
  onRemove,
  removeLabel = `Remove ${typeof children === "string" ? children : ""}`.trim(),
  className,
}: ChipProps) {
  return (
    <span
      style={style}
      data-tooltip={tooltip}
      className={classNames(
        "inline-flex h-6 max-w-full items-center gap-1.5 whitespace-nowrap rounded-[7px] border border-transparent px-2 font-[520] text-xs [&>svg]:size-3.5",
        !style && CHIP_TONES[tone],
        className,
      )}
    >
      {icon}
      <span className="truncate">{children}</span>
      {onRemove && (
        <button
          type="button"
          aria-label={removeLabel}
          onClick={onRemove}
          className="-mr-1 grid size-4 place-items-center rounded-[4px] opacity-60 hover:opacity-100"
        >
          <X className="size-3!" />
        </button>
      )}
    </span>
  );
}
