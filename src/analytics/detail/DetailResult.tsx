import { useMemo, useState } from "react";
import { TablePager, useAppTimeZone } from "../../kit";
import type { AnalyticsDetailResult } from "../../lib/analytics/records";
import type { CellInputs } from "./AnalyticsDetailCell";
import { AnalyticsDetailTable } from "./AnalyticsDetailTable";
import { filterDetailRows, pageDetailRows, type SortDirection, sortDetailRows } from "./detailRows";
import type { DetailTone } from "./tones";

const PAGE_SIZES = [10, 20, 50, 100];

interface DetailResultProps {
  metric: string;
  result: AnalyticsDetailResult;
  theme: DetailTone;
  cellInputs: CellInputs;
  /** It outlasts the result; page, sorting and filters begin anew with each. */
  pageSize: number;
  onPageSizeChange(size: number): void;
}

/** The rows that came, as the person has filtered, sorted and paged them. */
export function DetailResult({ result, pageSize, onPageSizeChange, ...table }: DetailResultProps) {
  const { columns, rows } = result;
  const { timeZone } = useAppTimeZone();
  const [sort, setSort] = useState({ key: columns[0].key, dir: "desc" as SortDirection });
  const [columnFilters, setColumnFilters] = useState<Record<string, string>>({});
  const [wantedPage, setPage] = useState(1);

  const sorted = useMemo(() => sortDetailRows(rows, columns, sort.key, sort.dir), [rows, columns, sort]);
  const found = useMemo(
    () => filterDetailRows(sorted, columns, columnFilters, timeZone),
    [sorted, columns, columnFilters, timeZone],
  );
  const totalPages = Math.max(1, Math.ceil(found.length / pageSize));
  const page = Math.min(wantedPage, totalPages);
  const [first, last] = [(page - 1) * pageSize + 1, Math.min(page * pageSize, found.length)];

  return (
    <>
      <AnalyticsDetailTable
        {...table}
        columns={columns}
        rows={pageDetailRows(found, page, pageSize)}
        firstRowNumber={first}
        sort={sort}
        onSortClick={(key) => {
          setSort({ key, dir: key === sort.key && sort.dir === "asc" ? "desc" : "asc" });
          setPage(1);
        }}
        columnFilters={columnFilters}
        onColumnFilterChange={(key, text) => {
          setColumnFilters({ ...columnFilters, [key]: text });
          setPage(1);
        }}
      />
      <footer className="flex shrink-0 border-line border-t py-2.5 pr-20 pl-4 text-muted text-xs [anchor-name:--view-foot]">
        <TablePager
          page={page}
          pageSize={pageSize}
          pageSizes={PAGE_SIZES}
          totalPages={totalPages}
          range={found.length === 0 ? "0 results" : `${first}–${last} of ${found.length}`}
          onPageChange={setPage}
          onPageSizeChange={(size) => {
            onPageSizeChange(size);
            setPage(1);
          }}
        />
      </footer>
    </>
  );
}
