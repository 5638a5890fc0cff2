import { type MouseEvent, memo, useState } from "react";
import { classNames, TableCheckbox } from "#kit";
import type { JobColumnKey } from "#lib/jobs/list/columns";
import { useJobs } from "../context";
import { jobCells } from "./cells";
import type { TagMenuPlace } from "./JobTagMenu";
import { type JobRowView, rowTooltip } from "./rowView";
import type { ShownTechStack } from "./TechStackDialog";

/** With the time in `table.css`, of which each row's own way in is a part. */
const ENTRY_MS = 900;
const ENTRY_STEP_MS = 35;
const ROW_ENTRY_MS = 200;
const LAST_ENTRY = (ENTRY_MS - ROW_ENTRY_MS) / ENTRY_STEP_MS;

/** A row waits until those above it have begun, comes in within its own time, and then stands still. */
function entryOf(index: number): string {
  const start = Math.min(index, LAST_ENTRY) * ENTRY_STEP_MS;
  const at = (part: number) => `${(((start + part * ROW_ENTRY_MS) / ENTRY_MS) * 100).toFixed(1)}%`;
  // As "ease-out" goes.
  return `linear(0, 0 ${at(0)}, 0.38 ${at(0.25)}, 0.68 ${at(0.5)}, 0.9 ${at(0.75)}, 1 ${at(1)}, 1)`;
}

/** What a row asks of the table. The record stays the same, so that it never draws a row again. */
export interface RowActions {
  handleRowBatchSelectionClick: (rowId: string, checked: boolean, press: { shiftKey: boolean }) => void;
  openTagMenu: (place: TagMenuPlace) => void;
  showTechStack: (stack: ShownTechStack) => void;
}

export interface JobTableRowProps {
  view: JobRowView;
  /** Its number through all pages, and its place on this one. */
  number: number;
  index: number;
  /** Whether it has just come onto the page. */
  isNew: boolean;
  /** Without those of the number and the box, which come first in every layout. */
  columns: readonly JobColumnKey[];
  actions: RowActions;
}

/** Where a cell is marked as a whole, whatever it shows never opens the row. */
const CELLS: Partial<Record<JobColumnKey, { className?: string; "data-row-interactive"?: "" }>> = {
  applied: { className: "job-cell justify-center" },
  exportAts: { "data-row-interactive": "" },
  actions: { className: "job-cell job-cell--pinned", "data-row-interactive": "" },
};

function isInteractive(target: EventTarget): boolean {
  return target instanceof Element && target.closest("button, a, input, [data-row-interactive]") !== null;
}

export const JobTableRow = memo(function JobTableRow({
  view,
  number,
  index,
  isNew,
  columns,
  actions,
}: JobTableRowProps) {
  const { rows } = useJobs();
  const { id, includeInBatch } = view.row;
  const [entry] = useState(isNew ? entryOf(index) : undefined);
  const openTagMenu = (press: MouseEvent) => {
    press.preventDefault();
    press.stopPropagation();
    actions.openTagMenu({ rowId: id, x: press.clientX, y: press.clientY });
  };

  return (
    <tr
      data-job={id}
      aria-selected={includeInBatch || undefined}
      data-tooltip={rowTooltip(view)}
      onClick={(press) => {
        if (!isInteractive(press.target)) rows.setModalRowId(id);
      }}
      onContextMenu={openTagMenu}
      style={{ top: `calc(var(--row) * ${index})`, animationTimingFunction: entry }}
      className={classNames(
        "job-row group/row",
        number % 2 === 1 && "job-row--odd",
        entry && "job-row--enters",
      )}
    >
      <td className="relative flex items-center justify-center text-faint tabular-nums">
        {view.isUnseen && <UnseenBookmark />}
        {number}
      </td>
      <td className="flex items-center justify-center">
        <TableCheckbox
          checked={includeInBatch}
          onChange={(checked, press) => actions.handleRowBatchSelectionClick(id, checked, press)}
          ariaLabel={`Select row ${number} for batch actions`}
          title={`${includeInBatch ? "Remove from" : "Add to"} batch selection (shift+click for range)`}
        />
      </td>
      <RowCells view={view} columns={columns} showTechStack={actions.showTechStack} />
    </tr>
  );
});

/** Apart from the row, because a job that comes in above changes the number of every row and nothing else. */
const RowCells = memo(function RowCells({
  view,
  columns,
  showTechStack,
}: Pick<JobTableRowProps, "view" | "columns"> & Pick<RowActions, "showTechStack">) {
  return columns.map((key) => {
    const Cell = jobCells[key as keyof typeof jobCells];
    return (
      <td key={key} className="job-cell" {...CELLS[key]}>
        <Cell view={view} showTechStack={showTechStack} />
      </td>
    );
  });
});

function UnseenBookmark() {
  return (
    <span
      role="img"
      aria-label="Unseen job"
      className="job-bookmark pointer-events-none absolute -top-1 left-1 h-7 w-2.5"
    />
  );
}
