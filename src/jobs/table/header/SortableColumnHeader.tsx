/*
 * Draws a column's label as a sort button and, where the server can sort by that key as well, a
 * small button before it that switches between sorting the page and sorting all jobs. Both the
 * sort and the scope live in the list store, and the scope is kept per sort key, so switching one
 * column leaves the others as they are.
 */
import { FileText, Globe } from "lucide-react";
import type { CSSProperties } from "react";
import { classNames, SortableHeaderButton, useStore } from "#kit";
import { isPageScopedSort, isServerSortableKey, type JobSortKey } from "#lib/jobs/list/sorting";
import { useJobs } from "../../context";

/**
 * Each title names the scope in force and what a press changes it to, so it is looked up by the
 * present scope, not by the next.
 */
const SCOPES = {
  page: {
    title: "Page sort - current page only (click to sort all jobs globally)",
    Icon: FileText,
    look: "text-accent-strong",
  },
  global: {
    title: "Global sort - all jobs via backend (click to sort current page only)",
    Icon: Globe,
    look: "text-muted opacity-70 hover:opacity-100 focus-visible:opacity-100",
  },
};

/**
 * Used for the score column alone, while other columns get no tooltip on their label.
 */
const SCORE_SORTS = {
  page: "Sort the current page by the active profile's ATS score",
  global: "Sort all jobs on the server by the active profile's ATS score",
};

/** A column's name, which sorts by it, and whether that sorts all jobs or the page. */
export function SortableColumnHeader({
  label,
  sortKey,
  headerLabelStyle,
}: {
  label: string;
  sortKey: JobSortKey;
  headerLabelStyle?: CSSProperties;
}) {
  const { list } = useJobs();
  const sort = useStore(list, (state) => state.sort);
  // Worked out for columns without a scope button too, since the look-up below needs one of the
  // two names.
  const scope = useStore(list, (state) =>
    isPageScopedSort(sortKey, state.sortScopeByKey) ? "page" : "global",
  );
  const { title, Icon, look } = SCOPES[scope];

  return (
    <div className="relative flex min-w-0 max-w-full items-center">
      {isServerSortableKey(sortKey, true) && (
        <button
          type="button"
          aria-label={title}
          data-tooltip={title}
          onClick={(event) => {
            // The press is meant for the scope alone and must not reach handlers further up in the
            // heading.
            event.stopPropagation();
            list.toggleSortScope(sortKey);
          }}
          className={classNames("absolute -left-4 grid h-6 w-4 place-items-center rounded-[4px]", look)}
        >
          <Icon className="size-2.5!" />
        </button>
      )}
      <SortableHeaderButton
        label={label}
        colKey={sortKey}
        activeKey={sort.key}
        dir={sort.dir}
        onSortClick={list.toggleSort}
        labelStyle={{ ...headerLabelStyle, textTransform: "uppercase" }}
        tooltip={sortKey === "atsScore" ? SCORE_SORTS[scope] : undefined}
      />
    </div>
  );
}
