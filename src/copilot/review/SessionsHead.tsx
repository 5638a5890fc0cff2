/*
 * Draws the sticky header row of the saved sessions table, one resizable cell for each column it
 * is given. A fixed table keyed by column decides what a cell holds: a sort button or a plain
 * label, and under it a text filter, a menu or nothing. Sort order, filters, menu choices and
 * widths come from the parent, and clicks, filter values and resize presses go back to it through
 * callbacks. The one piece of state kept here is text that is still being typed.
 */
import { type MouseEvent, useState } from "react";
import type { RecordingColumnKey } from "#client/ui/recordingColumns";
import {
  headerFilterInputClassName,
  headerSelectTriggerClassName,
  isEnter,
  ResizableHeaderCell,
  SelectMenu,
  SortableHeaderButton,
} from "#kit";
import type { filterChoices, SessionFilters, SessionSort } from "./savedSessions";

/**
 * Taken from the function's return type, so a menu can name just those filters for which choices
 * are built.
 */
type Choices = ReturnType<typeof filterChoices>;

interface Column {
  label: string;
  /**
   * Left out where the column cannot be sorted; the header then shows plain text instead of a
   * button.
   */
  sortKey?: SessionSort["key"];
  /** The filter under the label: typed, or chosen from a menu. */
  typed?: keyof SessionFilters;
  /**
   * The filter name looks up both the options and the current value, so it has to exist in the
   * choices and in the filters.
   */
  menu?: { filter: keyof Choices; label: string };
}

/**
 * The Record type makes the compiler demand an entry for each column key. A sort key may differ
 * from its column: "recorded" sorts by startedAt and "role" by title. Duration can be filtered but
 * not sorted.
 */
const COLUMNS: Readonly<Record<RecordingColumnKey, Column>> = {
  rowNumber: { label: "#" },
  recorded: { label: "Recorded", sortKey: "startedAt", typed: "date" },
  company: { label: "Company", sortKey: "company", menu: { filter: "company", label: "Filter by company" } },
  role: { label: "Role", sortKey: "title", typed: "role" },
  round: { label: "Round", sortKey: "round", typed: "round" },
  profile: { label: "Profile", sortKey: "profile", menu: { filter: "profile", label: "Filter by profile" } },
  duration: { label: "Duration", typed: "duration" },
  media: { label: "Media", menu: { filter: "media", label: "Filter by media type" } },
  actions: { label: "" },
};

/** What is typed counts once Enter is pressed or the field is left. */
function TypedFilter({ name, onApply }: { name: keyof SessionFilters; onApply: (text: string) => void }) {
  // The draft stays local, so the rows are not filtered at each keystroke. Applying an emptied
  // field passes "", which switches that filter off.
  const [text, setText] = useState("");
  return (
    <input
      aria-label={`Filter by ${name}`}
      placeholder={name === "date" ? "Filter date… (Enter)" : "Filter… (Enter)"}
      value={text}
      onChange={(event) => setText(event.target.value)}
      onBlur={() => onApply(text.trim())}
      onKeyDown={(event) => {
        // Other keys go on to edit the text as usual.
        if (!isEnter(event)) return;
        // Keeps Enter from its default action, such as submitting a surrounding form. Focus stays
        // in the field, so leaving it later applies the text once more.
        event.preventDefault();
        onApply(text.trim());
      }}
      className={headerFilterInputClassName}
    />
  );
}

interface SessionsHeadProps {
  columns: readonly RecordingColumnKey[];
  /**
   * Matched to columns by position, so both lists need the same length and order.
   */
  percentages: readonly number[];
  sort: SessionSort;
  filters: SessionFilters;
  choices: Choices;
  onSort(key: SessionSort["key"]): void;
  onFilter(name: keyof SessionFilters, value: string): void;
  onResizeStart(key: RecordingColumnKey, press: MouseEvent): void;
}

export function SessionsHead({
  columns,
  percentages,
  sort,
  filters,
  choices,
  onSort,
  onFilter,
  onResizeStart,
}: SessionsHeadProps) {
  return (
    <thead className="sticky top-0 z-1 bg-panel">
      <tr>
        {columns.map((key, index) => {
          // A column without a sort key cannot equal sort.key and so is not marked as sorted; the
          // active one passes its direction. The actions column has an empty label, so its cell is
          // named "Actions" instead.
          const { label, sortKey, typed, menu } = COLUMNS[key];
          return (
            <ResizableHeaderCell
              key={key}
              columnKey={key}
              name={label || "Actions"}
              sorted={sortKey === sort.key && sort.dir}
              width={`${percentages[index]}%`}
              onResizeStart={onResizeStart}
              ariaLabel={`Resize ${key === "rowNumber" ? "row number" : key} column`}
              className="border-line border-b first:text-center"
            >
              <div className="flex min-w-0 flex-col gap-1.5">
                {sortKey ? (
                  <SortableHeaderButton
                    label={label}
                    colKey={sortKey}
                    activeKey={sort.key}
                    dir={sort.dir}
                    onSortClick={onSort}
                  />
                ) : (
                  <span className="truncate text-muted leading-6">{label}</span>
                )}
                {typed && <TypedFilter name={typed} onApply={(text) => onFilter(typed, text)} />}
                {menu && (
                  <SelectMenu
                    ariaLabel={menu.label}
                    value={filters[menu.filter]}
                    options={choices[menu.filter]}
                    onChange={(value) => onFilter(menu.filter, value)}
                    triggerClassName={headerSelectTriggerClassName}
                    panelMinWidth={200}
                    className="w-full"
                  />
                )}
              </div>
            </ResizableHeaderCell>
          );
        })}
      </tr>
    </thead>
  );
}
