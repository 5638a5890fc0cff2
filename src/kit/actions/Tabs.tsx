/*
 * Draws a row of tab buttons and the panel of the active one, while the caller holds which tab
 * that is. A press or an arrow key reports an id through `onChange`, and the view changes once the
 * caller passes it back as `active`. Row and panel share no state: they refer to each other by DOM
 * ids made from the tab's id.
 */
import type { ComponentProps, KeyboardEvent, ReactElement, ReactNode } from "react";
import { classNames } from "../classNames";
import { SEGMENTS_CLASS, segmentClass } from "../forms/SegmentedControl";

export interface Tab<Id extends string> {
  id: Id;
  label: string;
  icon?: ReactElement;
  /** After the label: a count or a dot. */
  badge?: ReactNode;
  disabled?: boolean;
}

interface TabsProps<Id extends string> {
  tabs: readonly Tab<Id>[];
  active: Id;
  onChange: (id: Id) => void;
  /** What the tabs choose between: "Authentication mode". */
  label: string;
  className?: string;
}

/**
 * Nothing in these ids tells one tab list from another, so lists that are on the page together
 * need different tab ids.
 */
const tabId = (id: string) => `tab-${id}`;
const panelId = (id: string) => `tab-panel-${id}`;

/** Views of one thing, one at a time, in a `TabPanel`. The arrow keys go from tab to tab. */
export function Tabs<Id extends string>({ tabs, active, onChange, label, className }: TabsProps<Id>) {
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const usable = tabs.filter((tab) => !tab.disabled);
    const index = usable.findIndex((tab) => tab.id === active);
    // With 3 usable tabs, ArrowRight from 2 gives (2 + 1 + 3) % 3 = 0 and ArrowLeft from 0 gives
    // 2. With none, the remainder is NaN and there is no next tab.
    const next = usable[(index + step + usable.length) % usable.length];
    if (!next) return;
    onChange(next.id);
    // The button may still have a `tabIndex` of -1 at this point; that keeps it from the Tab key
    // but not from `focus()`.
    document.getElementById(tabId(next.id))?.focus();
  };

  return (
    <div
      role="tablist"
      aria-label={label}
      onKeyDown={onKeyDown}
      className={classNames(SEGMENTS_CLASS, className)}
    >
      {tabs.map((tab) => {
        // Only the active tab can be reached with the Tab key and names a panel; the arrow keys
        // lead to the others.
        const isActive = tab.id === active;
        return (
          <button
            key={tab.id}
            type="button"
            role="tab"
            id={tabId(tab.id)}
            aria-controls={isActive ? panelId(tab.id) : undefined}
            aria-selected={isActive}
            tabIndex={isActive ? 0 : -1}
            disabled={tab.disabled}
            onClick={() => onChange(tab.id)}
            className={segmentClass(isActive)}
          >
            {tab.icon}
            {tab.label}
            {tab.badge}
          </button>
        );
      })}
    </div>
  );
}

/** What the active tab shows. */
export function TabPanel({ tab, ...panel }: ComponentProps<"div"> & { tab: string }) {
  return <div id={panelId(tab)} role="tabpanel" aria-labelledby={tabId(tab)} {...panel} />;
}
