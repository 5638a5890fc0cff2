/*
 * Shows a list of actions, headings and separators in a popover and runs the action that is
 * pressed. The popover hands its content a close function, which travels on to each action row.
 * Keys are caught on the element around the rows and move the browser's own focus, so no active
 * row is kept in state.
 */
import type { Placement } from "@floating-ui/react";
import { Check } from "lucide-react";
import type { ComponentProps, KeyboardEvent, ReactElement } from "react";
import { classNames } from "../classNames";
import { Popover } from "../overlays/Popover";

interface MenuAction {
  label: string;
  icon?: ReactElement;
  /** Muted, at the end of the row: a shortcut or a count. */
  hint?: string;
  danger?: boolean;
  disabled?: boolean;
  /** For what is on or off; leave it out for plain actions. */
  checked?: boolean;
  onSelect: () => void;
}
export type MenuEntry = MenuAction | { heading: string } | "separator";

interface MenuProps {
  trigger: ReactElement<ComponentProps<"button">>;
  label: string;
  entries: readonly MenuEntry[];
  placement?: Placement;
  className?: string;
}

/**
 * Each takes the focused item's index and the number of items, and gives the index to go to. With
 * 4 items, ArrowDown from 3 gives 4 % 4 = 0. ArrowUp adds the count so as not to go negative: from
 * 0 it gives (0 - 1 + 4) % 4 = 3.
 */
const STEPS: Partial<Record<string, (index: number, count: number) => number>> = {
  ArrowDown: (index, count) => (index + 1) % count,
  ArrowUp: (index, count) => (index - 1 + count) % count,
  Home: () => 0,
  End: (_index, count) => count - 1,
};

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key];
  // Other keys keep what the browser does with them, such as Enter pressing the focused row.
  if (!step) return;
  event.preventDefault();
  // Read from the page at each key press, in the order shown; disabled rows are left out, so the
  // focus skips them.
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>("button:not(:disabled)")];
  // With no usable item the index finds nothing, and the focus stays where it is.
  items[step(items.indexOf(document.activeElement as HTMLElement), items.length)]?.focus();
}

/** A list of actions behind a button. */
export function Menu({ trigger, label, entries, placement, className = "min-w-52" }: MenuProps) {
  return (
    <Popover
      trigger={trigger}
      label={label}
      placement={placement}
      role="menu"
      className={classNames("p-1", className)}
    >
      {(close) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys of the menu around it
        <div onKeyDown={moveFocus}>
          {entries.map((entry, index) => {
            if (entry === "separator") {
              // biome-ignore lint/suspicious/noArrayIndexKey: separators have nothing else
              return <hr key={`separator-${index}`} className="mx-2 my-1 border-line" />;
            }
            if ("heading" in entry) {
              return (
                <p key={entry.heading} className="px-2.5 pt-2 pb-1 font-[560] text-faint text-xs">
                  {entry.heading}
                </p>
              );
            }
            // Labels and headings serve as keys, so two entries of one menu should not share a
            // text.
            return <MenuItem key={entry.label} {...entry} close={close} />;
          })}
        </div>
      )}
    </Popover>
  );
}

function MenuItem({
  label,
  icon,
  hint,
  danger,
  disabled,
  checked,
  onSelect,
  close,
}: MenuAction & { close: () => void }) {
  // `false` still makes a row that can be checked; only leaving `checked` out makes a plain one.
  // An unchecked row keeps an invisible mark, so its label has the same room either way.
  const isChoice = checked !== undefined;
  return (
    <button
      type="button"
      {...(isChoice ? { role: "menuitemcheckbox", "aria-checked": checked } : { role: "menuitem" })}
      disabled={disabled}
      data-autofocus
      onClick={() => {
        // Closing comes first, so that whatever the action opens comes after it.
        close();
        onSelect();
      }}
      className={classNames(
        "flex h-9 w-full items-center gap-2.5 rounded-[8px] px-2.5 text-left outline-none disabled:opacity-45",
        danger
          ? "text-danger enabled:hover:bg-danger/12 focus-visible:row-active focus-visible:bg-danger/12"
          : "enabled:hover:bg-hover focus-visible:row-active",
      )}
    >
      {icon && <span className={danger ? "" : "text-muted"}>{icon}</span>}
      <span className="min-w-0 flex-1 truncate">{label}</span>
      {hint && <span className="text-faint text-xs tabular-nums">{hint}</span>}
      {isChoice && <Check className={checked ? "text-accent-strong" : "invisible"} />}
    </button>
  );
}
