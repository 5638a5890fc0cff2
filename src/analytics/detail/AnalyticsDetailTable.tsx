/*
 * Draws one page of detail rows as a table whose columns can be sorted, filtered and resized.
 * Sorting, filtering and paging are controlled from outside: header clicks and typed filters go up
 * through callbacks, and the parent sends back finished rows. Only the column weights are state
 * here. They are loaded from device storage at mount, changed while a header edge is dragged,
 * turned into percentages for the header cells at each render, and saved under the key of this
 * metric and column set.
 */
import { type CSSProperties, type MouseEvent, useRef, useState } from "react";
import {
  classNames,
  companyLabelStyle,
  dateLabelStyle,
  headerFilterInputClassName,
  PROFILE_NAME_TEXT_STYLE,
  postingLabelStyle,
  ResizableHeaderCell,
  SortableHeaderWithFilter,
  Table,
  TableCell,
  useColumnDrag,
} from "#kit";
import type { AnalyticsDetailColumn, AnalyticsDetailRow } from "#lib/analytics/analyticsRecords";
import { deviceStorage } from "#lib/storage";
import { AnalyticsDetailCell, type CellInputs } from "./AnalyticsDetailCell";
import {
  type ColumnWeights,
  detailColumnPercentages,
  detailColumnSetKey,
  loadAnalyticsDetailColumnWeights,
  ROW_NUMBER_COLUMN_KEY,
  resizeDetailColumnWeights,
  saveDetailColumnWeights,
} from "./columnWeights";
import type { SortDirection } from "./detailRows";
import type { DetailTone } from "./tones";

/**
 * The date test comes first and is case-sensitive: "submittedAt" and "scheduleIso" match, while
 * "atsScore" and "platform" do not. Keys that fit no case get undefined, which leaves the label
 * unstyled.
 */
function detailHeaderLabelStyle(key: string): CSSProperties | undefined {
  if (/At|Iso/.test(key)) return dateLabelStyle;
  if (key === "companyName") return companyLabelStyle;
  if (key === "profileName") return PROFILE_NAME_TEXT_STYLE;
  return key === "jobTitle" || key === "title" ? postingLabelStyle : undefined;
}

interface AnalyticsDetailTableProps {
  metric: string;
  /** Other columns want another table: its widths are read once. */
  columns: readonly AnalyticsDetailColumn[];
  /** Those of the page. */
  rows: readonly AnalyticsDetailRow[];
  /**
   * Number shown beside the first row given. Later rows add their place to it, so with 41 here the
   * third row reads 43.
   */
  firstRowNumber: number;
  theme: DetailTone;
  cellInputs: CellInputs;
  sort: { key: string; dir: SortDirection };
  onSortClick(key: string): void;
  /**
   * Filter texts by column key. A missing key shows as an empty field, which keeps the input
   * controlled.
   */
  columnFilters: Readonly<Record<string, string>>;
  onColumnFilterChange(key: string, text: string): void;
}

export function AnalyticsDetailTable(props: AnalyticsDetailTableProps) {
  const { metric, columns, rows, firstRowNumber, theme, sort } = props;
  const area = useRef<HTMLDivElement>(null);
  // The initializer function runs at mount alone, so storage is not read again on each render or
  // drag step.
  const [weights, setWeights] = useState(() =>
    loadAnalyticsDetailColumnWeights(metric, columns, deviceStorage()),
  );
  // Each step is worked out from the weights at the start of the drag, not from the latest ones,
  // so steps do not add up on each other. The distance becomes a share of the visible width: 92
  // pixels in an area of 920 give 0.1. The 1 stands in when the area has no width or is not
  // mounted, which avoids dividing by zero.
  const { startDrag } = useColumnDrag<ColumnWeights>(
    (key, start, distance) =>
      setWeights(resizeDetailColumnWeights(start, key, distance / (area.current?.clientWidth || 1))),
    (start) => {
      // Compared by identity: resizing builds a new object, so a press that never resized leaves
      // the same one and nothing is written.
      if (weights !== start)
        saveDetailColumnWeights(detailColumnSetKey(metric, columns), weights, deviceStorage());
    },
  );
  const percentages = detailColumnPercentages(weights);
  // Props shared by the row-number header and the data headers. The key must be one of those in
  // the weights, otherwise the width would read "undefined%".
  const headerOf = (key: string, label: string) => ({
    columnKey: key,
    name: label,
    width: `${percentages[key]}%`,
    ariaLabel: `Resize ${label} column`,
    // Hands over the weights of the current render, which become the fixed starting point of the
    // drag.
    onResizeStart: (_key: string, press: MouseEvent) => startDrag(key, weights, press),
  });
  // The cast is needed because CSSProperties does not list custom properties. Set on the table,
  // they are inherited by its rows and cells.
  const tints = { "--row-stripe": theme.rowStripe, "--row-hover": theme.accentSoft } as CSSProperties;

  return (
    <div ref={area} className="min-h-0 flex-1 overflow-auto">
      <Table
        style={tints}
        className={classNames("analytics-detail-table min-w-220 table-fixed", theme.tableClassName)}
      >
        <thead>
          <tr>
            <ResizableHeaderCell {...headerOf(ROW_NUMBER_COLUMN_KEY, "No.")} className="pl-4">
              No.
            </ResizableHeaderCell>
            {columns.map(({ key, label }) => (
              <ResizableHeaderCell key={key} {...headerOf(key, label)} sorted={key === sort.key && sort.dir}>
                <SortableHeaderWithFilter
                  label={label}
                  colKey={key}
                  activeKey={sort.key}
                  dir={sort.dir}
                  onSortClick={props.onSortClick}
                  labelStyle={detailHeaderLabelStyle(key)}
                  filter={
                    <input
                      type="search"
                      placeholder="Filter…"
                      aria-label={`Filter ${label}`}
                      value={props.columnFilters[key] ?? ""}
                      onChange={(event) => props.onColumnFilterChange(key, event.target.value)}
                      className={headerFilterInputClassName}
                    />
                  }
                />
              </ResizableHeaderCell>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: one job may stand in several rows
            <tr key={`${row.jobId ?? row.interviewId} ${place}`}>
              <TableCell className="pr-0! text-faint text-xs tabular-nums">
                {firstRowNumber + place}
              </TableCell>
              {columns.map((column) => (
                <TableCell key={column.key}>
                  <AnalyticsDetailCell column={column} row={row} {...props.cellInputs} />
                </TableCell>
              ))}
            </tr>
          ))}
          {rows.length === 0 && (
            <tr>
              <td colSpan={columns.length + 1} className="bg-panel py-12 text-center text-muted">
                No rows match the current filters.
              </td>
            </tr>
          )}
        </tbody>
      </Table>
    </div>
  );
}
