/*
 * Holds the view of a result and shows the rows through it. The rows are sorted, then filtered,
 * then cut to one page, and the table and pager report changes back as partial views. The view
 * state lives in the hook, which the caller runs and whose two results it passes in as props.
 * Changes of sort, filter or page size also return to page 1, since the old page would then hold
 * other rows.
 */
import { useMemo, useState } from "react";
import { TablePager, useAppTimeZone } from "#kit";
import type { AnalyticsDetailResult } from "#lib/analytics/analyticsRecords";
import type { CellInputs } from "./AnalyticsDetailCell";
import { AnalyticsDetailTable } from "./AnalyticsDetailTable";
import { filterDetailRows, pageDetailRows, type SortDirection, sortDetailRows } from "./detailRows";
import type { DetailTone } from "./tones";

const PAGE_SIZES = [10, 20, 50, 100];

/** How the person looks at the rows. */
interface DetailView {
  /**
   * Counts from 1. It may point past the end after fewer rows arrive, so it is limited when drawn
   * rather than corrected here.
   */
  page: number;
  pageSize: number;
  /** By the first column until another is chosen. */
  sort: { key: string; dir: SortDirection } | null;
  columnFilters: Record<string, string>;
}

/** Outlasts new rows for the same question. With another one all but the size of a page begins anew. */
export function useDetailView(rowsOf: string): [DetailView, (changes: Partial<DetailView>) => void] {
  const fresh = { rowsOf, page: 1, sort: null, columnFilters: {} };
  const [known, setKnown] = useState({ ...fresh, pageSize: 20 } as DetailView & { rowsOf: string });
  // A view kept for another question is replaced at once, without an effect or a second render.
  // With page 3 and size 50 stored for "a", asking for "b" gives page 1 and size 50. Nothing is
  // stored for "b" until its first change.
  const view = known.rowsOf === rowsOf ? known : { ...fresh, pageSize: known.pageSize };
  // Changes are laid over the view of this render, so fields that belong together, such as sort
  // and page, must go in one call.
  return [view, (changes) => setKnown({ ...view, ...changes })];
}

interface DetailResultProps {
  metric: string;
  result: AnalyticsDetailResult;
  theme: DetailTone;
  cellInputs: CellInputs;
  view: DetailView;
  onViewChange(changes: Partial<DetailView>): void;
}

/** The rows that came, as the person has filtered, sorted and paged them. */
export function DetailResult({ result, view, onViewChange, ...table }: DetailResultProps) {
  const { columns, rows } = result;
  const { pageSize, columnFilters } = view;
  const { timeZone } = useAppTimeZone();
  // Needs at least one column. The opening order is descending; a click on the active ascending
  // column turns it to descending, and any other click gives ascending.
  const { key, dir } = view.sort ?? { key: columns[0]!.key, dir: "desc" };

  // Sorted apart from the filtering, so typing in a filter does not sort again. Filtering keeps
  // the order.
  const sorted = useMemo(() => sortDetailRows(rows, columns, key, dir), [rows, columns, key, dir]);
  const found = useMemo(
    () => filterDetailRows(sorted, columns, columnFilters, timeZone),
    [sorted, columns, columnFilters, timeZone],
  );
  // At least one page, even when nothing is found. With 45 rows of 20 each there are 3 pages, so a
  // wanted page 5 becomes page 3, showing 41–45.
  const totalPages = Math.max(1, Math.ceil(found.length / pageSize));
  const page = Math.min(view.page, totalPages);
  const [first, last] = [(page - 1) * pageSize + 1, Math.min(page * pageSize, found.length)];

  return (
    <>
      <AnalyticsDetailTable
        {...table}
        columns={columns}
        rows={pageDetailRows(found, page, pageSize)}
        firstRowNumber={first}
        sort={{ key, dir }}
        onSortClick={(clicked) =>
          onViewChange({
            sort: { key: clicked, dir: clicked === key && dir === "asc" ? "desc" : "asc" },
            page: 1,
          })
        }
        columnFilters={columnFilters}
        onColumnFilterChange={(column, text) =>
          onViewChange({ columnFilters: { ...columnFilters, [column]: text }, page: 1 })
        }
      />
      <footer className="flex shrink-0 border-line border-t py-2.5 pr-20 pl-4 text-muted text-xs [anchor-name:--view-foot]">
        <TablePager
          page={page}
          pageSize={pageSize}
          pageSizes={PAGE_SIZES}
          totalPages={totalPages}
          range={found.length === 0 ? "0 results" : `${first}–${last} of ${found.length}`}
          onPageChange={(next) => onViewChange({ page: next })}
          onPageSizeChange={(size) => onViewChange({ pageSize: size, page: 1 })}
        />
      </footer>
    </>
  );
}
