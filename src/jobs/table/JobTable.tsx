/*
 * Lays out the jobs table as a grid, with a header, a body that draws only the rows in sight, and
 * a scroll rail below. The table holds what is open over it, the tag menu and the tech stack
 * dialog, and passes the rows one actions object with which to open them. Width changes redraw the
 * table and its header but pass the memoised body by, which relies on columns, actions and the
 * scroll ref keeping their identity. Two effects move the scroll area: one when the list shows
 * other jobs, one when smart fill starts.
 */
import { type CSSProperties, memo, type RefObject, useEffect, useId, useMemo, useRef, useState } from "react";
import { useColumnResize, useStore, useViewportTier } from "#kit";
import { drawnJobColumnWidths, type JobColumnKey } from "#lib/jobs/list/columns";
import { normalizeProfileColor } from "#lib/profiles/colors";
import { derive, onChange } from "#lib/store";
import { useJobs } from "../context";
import { shownColumns } from "./columns";
import { EmptyTable } from "./EmptyTable";
import { JobsHeaderCell } from "./header/JobsHeaderCell";
import { JobTableRow, type RowActions } from "./JobTableRow";
import { JobTableScrollRail } from "./JobTableScrollRail";
import { JobTagMenu, type TagMenuPlace } from "./JobTagMenu";
import { visibleRowNumber } from "./rowView";
import { createRowSelection } from "./selection";
import { showResults } from "./showResults";
import { type ShownTechStack, TechStackDialog } from "./TechStackDialog";
import { useRowsInSight } from "./useRowsInSight";
import { useRowViews } from "./useRowViews";
import "./table.css";

const MIN_COLUMN_WIDTH = 16;

/** One page of postings, with the scroll bar under it. It fills the height that it is given. */
export function JobTable() {
  const jobs = useJobs();
  const scrollArea = useRef<HTMLDivElement>(null);
  const [tagMenu, setTagMenu] = useState<TagMenuPlace | null>(null);
  const [techStack, setTechStack] = useState<ShownTechStack | null>(null);
  // Held in state so that it is created once. A new object at each render would defeat the memo on
  // TableBody.
  const [actions] = useState<RowActions>(() => ({
    handleRowBatchSelectionClick: createRowSelection(jobs),
    openTagMenu: setTagMenu,
    showTechStack: setTechStack,
  }));

  const { isMobile } = useViewportTier();
  const { layout, widths } = useStore(jobs.columns);
  // Memoised for the body's sake: a new array at each step of a resize would draw the rows again.
  const columns = useMemo(() => shownColumns(layout, isMobile), [layout, isMobile]);
  const normalizedColumnWidths = drawnJobColumnWidths(widths, { isMobile });
  // Counts the shown columns only: widths of 40, 200 and 120 give 360. The scroll rail gets the
  // same number as its content width.
  const tableWidth = columns.reduce((sum, key) => sum + normalizedColumnWidths[key], 0);
  const { handleResizeStart } = useColumnResize(
    widths,
    (key, width) => jobs.columns.setJobTableColumnWidth(key as JobColumnKey, width),
    MIN_COLUMN_WIDTH,
  );
  useStartFromTop(scrollArea);
  // Acts on the turn from idle to busy, so other changes during a run do not move the table again.
  // The effect returns what onChange returns, which React calls as its cleanup.
  useEffect(
    () =>
      onChange(
        jobs.smartFill,
        ({ smartFillBusy }, before) =>
          smartFillBusy && !before.smartFillBusy && showResults(scrollArea.current),
      ),
    [jobs.smartFill],
  );
  const areaId = useId();
  const bookmarkColor = useStore(jobs.newJobs, ({ unseenBookmarkColor }) => unseenBookmarkColor);

  // The rows take their widths from the table's style, so that dragging an edge draws none of them again.
  const style = {
    width: tableWidth,
    gridTemplateColumns: columns
      .map((key) =>
        key === "actions"
          ? `minmax(${normalizedColumnWidths[key]}px, 1fr)`
          : `${normalizedColumnWidths[key]}px`,
      )
      .join(" "),
    "--bookmark": normalizeProfileColor(bookmarkColor),
  } as CSSProperties;

  // Header cells and grid tracks come from the same columns array and so stay in step. Only the
  // actions track can grow, through its 1fr. The tag menu is keyed by row, so opening it for
  // another row starts it with fresh state.
  return (
    <div className="flex min-h-80 flex-1 flex-col">
      <div
        ref={scrollArea}
        id={areaId}
        data-scroll-area=""
        className="job-table-area min-h-0 flex-1 overflow-auto overscroll-contain"
      >
        <table aria-label="Jobs" className="job-table" style={style}>
          <thead>
            <tr>
              {columns.map((key) => (
                <JobsHeaderCell
                  key={key}
                  columnKey={key}
                  width={normalizedColumnWidths[key]}
                  onResizeStart={handleResizeStart}
                />
              ))}
            </tr>
          </thead>
          <TableBody columns={columns} actions={actions} scrollArea={scrollArea} />
        </table>
      </div>
      <JobTableScrollRail scrollRef={scrollArea} contentWidth={tableWidth} />
      {tagMenu && <JobTagMenu key={tagMenu.rowId} place={tagMenu} onClose={() => setTagMenu(null)} />}
      {techStack && <TechStackDialog stack={techStack} onClose={() => setTechStack(null)} />}
    </div>
  );
}

/** Another page, or other jobs on it, are read from their first row. */
function useStartFromTop(scrollArea: RefObject<HTMLElement | null>): void {
  const { list } = useJobs();
  useEffect(() => {
    // Picks the parts of the list that decide which rows are shown. The typed but uncommitted
    // texts and the chosen tab are left out, so that they do not throw the reader back to the top.
    const shown = derive(
      [list],
      ({ page, pageSize, sort, searchQuery, columnFilters, jobFilterExpression }) => ({
        page,
        pageSize,
        sort,
        searchQuery,
        columnFilters,
        jobFilterExpression,
      }),
    );
    return onChange(shown, () => scrollArea.current?.scrollTo({ top: 0 }));
  }, [list, scrollArea]);
}

/**
 * Goes through the whole page but draws only the rows in sight, plus the one held by focus.
 */
const TableBody = memo(function TableBody({
  columns,
  actions,
  scrollArea,
}: {
  columns: readonly JobColumnKey[];
  actions: RowActions;
  scrollArea: RefObject<HTMLElement | null>;
}) {
  const paging = useStore(useJobs().list, ({ page, pageSize }) => ({ page, pageSize }));
  const views = useRowViews();
  // A row is not given the first two columns: of five it gets the last three. The header and the
  // empty notice still count them all.
  const cellColumns = useMemo(() => columns.slice(2), [columns]);
  // The range includes from and excludes before: 10 and 30 draw the indexes 10 to 29.
  const { from, before } = useRowsInSight(scrollArea);
  // The row that was worked with last stays, with the focus in it and whatever it has opened.
  const [heldId, setHeldId] = useState("");
  // React's focus events bubble, so one handler on the body serves all rows. Focus outside a row
  // finds no id and leaves the held row as it was.
  const hold = ({ target }: { target: EventTarget }) => {
    const id = (target as Element).closest<HTMLElement>("[data-job]")?.dataset.job;
    if (id) setHeldId(id);
  };
  // Rows come in one after the other when they are new on the page, not when they are scrolled to.
  const listed = useRef(new Set<string>());
  // Runs after drawing, so a row that has just joined the page is not in the set yet and counts as
  // new. The set takes in the undrawn rows too, so scrolling to one later does not make it new.
  useEffect(() => {
    listed.current = new Set(views.map(({ row }) => row.id));
  }, [views]);

  // The minimum height makes room for all rows, drawn or not: 50 views reserve 50 row heights,
  // which keeps the scroll range steady. The index is the row's place on the page, not among the
  // drawn ones.
  return (
    <tbody onFocus={hold} style={{ minHeight: `calc(var(--row) * ${views.length})` }}>
      {views.map(
        (view, index) =>
          ((index >= from && index < before) || view.row.id === heldId) && (
            <JobTableRow
              key={view.row.id}
              view={view}
              number={visibleRowNumber(index, paging)}
              index={index}
              isNew={!listed.current.has(view.row.id)}
              columns={cellColumns}
              actions={actions}
            />
          ),
      )}
      {views.length === 0 && <EmptyTable columnCount={columns.length} />}
    </tbody>
  );
});
