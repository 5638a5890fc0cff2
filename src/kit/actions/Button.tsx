import type { ComponentProps, MouseEvent, ReactElement, ReactNode } from "react";
import { classNames } from "../classNames";
import { Spinner } from "../status/Spinner";

const BUTTON_KINDS = {
  /** The one thing to do next; at most one in sight. */
  primary: "bg-accent text-on-accent usable:hover:bg-accent-strong",
  plain: "bg-surface text-text usable:hover:bg-hover",
  /** For the many small actions around the content. */
  quiet: "text-muted usable:hover:bg-surface usable:hover:text-text",
  /** Marks something that is on. */
  selected: "bg-accent-soft text-accent-strong",
  danger: "bg-danger/12 text-danger usable:hover:bg-danger/20",
};
export type ButtonKind = keyof typeof BUTTON_KINDS;

const BUTTON_SIZES = {
  s: { box: "h-8 rounded-m text-xs", sides: "px-3", square: "w-8" },
  m: { box: "h-control rounded-m text-s", sides: "px-3.5", square: "w-control" },
  l: { box: "h-10.5 rounded-m text-[15px]", sides: "px-5", square: "w-10.5" },
};
type ButtonSize = keyof typeof BUTTON_SIZES;

const BUTTON_CLASS =
  "inline-flex shrink-0 select-none items-center justify-center gap-2 whitespace-nowrap font-[550] transition-colors duration-150 not-aria-busy:disabled:opacity-45 aria-disabled:cursor-not-allowed not-aria-busy:aria-disabled:opacity-45";

interface ButtonLook extends ComponentProps<"button"> {
  kind?: ButtonKind;
  size?: ButtonSize;
  icon?: ReactElement;
  /** Shows a spinner in place of the icon; the button cannot be pressed meanwhile. */
  busy?: boolean;
  /** As `disabled`, but the keys still reach it: for one that says why it is off, or that its own press turns off. */
  off?: boolean;
  /** Takes its row away: the second press of a double click would hit the row that moves up. */
  removesRow?: boolean;
}

function ButtonFrame({
  kind = "plain",
  size = "m",
  icon,
  busy = false,
  off = false,
  removesRow = false,
  isSquare = false,
  disabled,
  onClick,
  className,
  children,
  ...button
}: ButtonLook & { isSquare?: boolean }) {
  const { box, sides, square } = BUTTON_SIZES[size];
  const press = (event: MouseEvent<HTMLButtonElement>) => {
    if (!removesRow || event.detail < 2) onClick?.(event);
  };
  return (
    <button
      type="button"
      aria-disabled={off || undefined}
      {...button}
      disabled={disabled || (busy && !off)}
      onClick={off ? undefined : press}
      aria-busy={busy || undefined}
      data-danger={kind === "danger" || undefined}
      className={classNames(BUTTON_CLASS, box, isSquare ? square : sides, BUTTON_KINDS[kind], className)}
    >
      {busy ? <Spinner /> : icon}
      {children}
    </button>
  );
}

interface ButtonProps extends ButtonLook {
  /** What the label does not say. */
  tooltip?: string;
  children: ReactNode;
}

export function Button({ tooltip, ...button }: ButtonProps) {
  return <ButtonFrame aria-description={tooltip} data-tooltip={tooltip} {...button} />;
}

interface IconButtonProps extends Omit<ButtonLook, "children"> {
  /** Read out, and shown as the tooltip. */
  label: string;
  tooltip?: string;
  icon: ReactElement;
}

export function IconButton({ label, tooltip = label, kind = "quiet", ...button }: IconButtonProps) {
  return <ButtonFrame aria-label={label} data-tooltip={tooltip} kind={kind} isSquare {...button} />;
}

/** Reads as part of a text: "Back to sign in", "Learn more". */
export function LinkButton({ className, ...button }: ComponentProps<"button">) {
  return (
    <button
      type="button"
      {...button}
      className={classNames(
        "rounded-s font-[550] text-accent-strong underline-offset-3 enabled:hover:underline disabled:opacity-45",
        className,
      )}
    />
  );
}
