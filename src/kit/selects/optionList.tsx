import { type ComponentProps, type KeyboardEvent, type ReactNode, useEffect, useId, useState } from "react";
import { classNames } from "../classNames";
import { CheckMark } from "../forms/CheckboxControl";
import { SearchField } from "../forms/SearchField";
import { isEnter } from "../keys";

/** One choice of a select menu. */
export interface SelectOption {
  value: string;
  label: string;
  icon?: ReactNode;
  /** The address of a picture; shown 16 by 16 pixels. */
  iconSrc?: string;
  /** Short, at the right. */
  abbreviation?: string;
  /** Small, after it. */
  helper?: string;
  /** Not shown; whoever types or searches finds the option by these, too. */
  otherNames?: readonly string[];
}

type OptionKeys = ReturnType<typeof useOptionKeys>;

const STEPS: Partial<Record<string, (active: number, count: number) => number>> = {
  ArrowDown: (active, count) => Math.min(active + 1, count - 1),
  ArrowUp: (active) => Math.max(active - 1, 0),
  Home: () => 0,
  End: (_active, count) => count - 1,
};

/**
 * The keyboard in a list of options while the focus stays outside of it, in the trigger or a search field: give the
 * focused element `ownerProps` and `onKeyDown`, and each row `rowProps`.
 */
export function useOptionKeys(count: number, choose: (index: number) => void) {
  const listId = useId();
  const [active, setActive] = useState(-1);
  const rowId = (index: number) => `${listId}-${index}`;

  useEffect(() => {
    document.getElementById(`${listId}-${active}`)?.scrollIntoView({ block: "nearest" });
  }, [listId, active]);

  const chooseActive = () => {
    if (active >= 0 && active < count) choose(active);
  };

  return {
    listId,
    setActive,
    chooseActive,
    ownerProps: {
      "aria-controls": listId,
      "aria-activedescendant": active >= 0 && active < count ? rowId(active) : undefined,
    },
    onKeyDown(event: KeyboardEvent) {
      const step = STEPS[event.key];
      if (step) setActive((index) => step(index, count));
      else if (isEnter(event)) chooseActive();
      else return;
      event.preventDefault();
    },
    rowProps: (index: number) => ({
      id: rowId(index),
      active: index === active,
      onPoint: () => setActive(index),
      onChoose: () => choose(index),
    }),
  };
}

/** Searches the list under it, which the arrow keys then walk through. */
export function OptionSearch({
  keys,
  query,
  onQueryChange,
  onLeave,
  placeholder,
}: {
  keys: OptionKeys;
  query: string;
  onQueryChange: (query: string) => void;
  /** Gives the focus back to the trigger: from there, Tab goes on. */
  onLeave: () => void;
  placeholder: string;
}) {
  return (
    <SearchField
      autoFocus
      value={query}
      placeholder={placeholder}
      onChange={(text) => {
        onQueryChange(text);
        keys.setActive(text.trim() ? 0 : -1);
      }}
      onKeyDown={(event) => {
        if (event.key === "Tab") onLeave();
        keys.onKeyDown(event);
        // The page's own keys stay out of it; Escape still has to reach the window, which closes the top layer.
        if (event.key !== "Escape") event.stopPropagation();
      }}
      {...keys.ownerProps}
    />
  );
}

function scrollToSelected(list: HTMLElement | null): void {
  list?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: "center" });
}

/** The scrolling list around the rows. */
export function OptionList({
  opensAtSelected = false,
  className,
  ...list
}: ComponentProps<"div"> & { opensAtSelected?: boolean }) {
  return (
    <div
      ref={opensAtSelected ? scrollToSelected : undefined}
      role="listbox"
      {...list}
      className={classNames("overflow-y-auto overscroll-contain", className)}
    />
  );
}

interface OptionRowProps {
  id: string;
  selected: boolean;
  active: boolean;
  onPoint: () => void;
  onChoose: () => void;
  children: ReactNode;
  /** In place of the check box. */
  mark?: ReactNode;
  className?: string;
}

export function OptionRow({
  id,
  selected,
  active,
  onPoint,
  onChoose,
  children,
  mark,
  className,
}: OptionRowProps) {
  return (
    // The focus stays in the trigger or the search field, which pass the keys on.
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    // biome-ignore lint/a11y/useFocusableInteractive: see above
    <div
      id={id}
      role="option"
      aria-selected={selected}
      onPointerMove={active ? undefined : onPoint}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onChoose}
      className={classNames(
        "flex min-h-9 items-center gap-2.5 rounded-[8px] px-2.5",
        active && "row-active",
        className,
      )}
    >
      {mark || <CheckMark checked={selected} className="size-4!" />}
      {children}
    </div>
  );
}

export function OptionIcon({ icon, iconSrc }: Pick<SelectOption, "icon" | "iconSrc">) {
  if (icon) return icon;
  if (!iconSrc) return null;
  return <img src={iconSrc} alt="" loading="lazy" className="size-4 shrink-0 rounded-[3px] object-contain" />;
}
