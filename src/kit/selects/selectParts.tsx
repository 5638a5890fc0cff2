import { ChevronDown } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { createPortal } from "react-dom";
import { classNames } from "../classNames";
import type { PanelPlace } from "./optionPanel";

interface SelectTriggerProps extends Omit<ComponentProps<"button">, "title"> {
  open: boolean;
  title?: string;
  ariaLabel?: string;
}

/** The button that shows what is chosen and opens the panel. */
export function SelectTrigger({
  open,
  title,
  ariaLabel,
  className = "h-control rounded-[12px] px-3 text-s",
  children,
  ...button
}: SelectTriggerProps) {
  return (
    <button
      type="button"
      role="combobox"
      {...button}
      aria-haspopup="listbox"
      aria-expanded={open}
      aria-label={ariaLabel}
      data-tooltip={title}
      className={classNames(
        "flex w-full min-w-0 items-center gap-2 border text-left outline-none transition-colors duration-150 focus-visible:border-accent-strong disabled:cursor-not-allowed disabled:opacity-45",
        open ? "border-accent-strong bg-surface" : "border-edge bg-surface enabled:hover:bg-hover",
        className,
      )}
    >
      {children}
      <ChevronDown className={classNames("size-4! text-faint", open && "rotate-180")} />
    </button>
  );
}

/** The panel at its place. One that opens upwards keeps touching its trigger, however short it turns out. */
export function OptionPanel({
  place,
  className,
  children,
}: {
  place: PanelPlace;
  className: string;
  children: ReactNode;
}) {
  return createPortal(
    <div
      style={{
        top: place.top,
        left: place.left,
        width: place.width,
        height: place.opensUp ? place.height : undefined,
      }}
      className={classNames(
        "pointer-events-none fixed flex flex-col",
        place.opensUp && "justify-end",
        className,
      )}
    >
      <div className="pointer-events-auto animate-appear overflow-hidden rounded-[12px] bg-raised shadow-float">
        {children}
      </div>
    </div>,
    document.body,
  );
}
