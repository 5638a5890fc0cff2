/*
 * Offers a popover in which table columns are shown, hidden, moved or reset. The layout lives in
 * the columns store: each row works out a complete new layout from the one it was drawn with and
 * hands it to `setJobTableColumnLayout`, and the store's change draws the list, the button and the
 * badge again. Nothing is kept locally, so there is no step of saving.
 */
import { ArrowDown, ArrowUp, Columns3, Eye, EyeOff } from "lucide-react";
import { Badge, Button, classNames, IconButton, Popover, useStore } from "#kit";
import {
  canMoveColumn,
  defaultColumnLayout,
  JOB_COLUMNS,
  type JobColumnKey,
  type JobColumnLayout,
  moveColumn,
  toggleColumnHidden,
} from "#lib/jobs/list/columns";
import { useJobs } from "../context";
import { movableColumns } from "./columns";

/** Which columns the table shows, and in which order. */
export function TableColumnsMenu() {
  const { columns } = useJobs();
  const layout = useStore(columns, (state) => state.layout);
  // Hidden columns are listed too, as this is where they are brought back.
  const offered = movableColumns(layout);
  // Counted among the offered columns only, so a hidden key that the list does not offer never
  // shows up in the number. With three of them hidden, the button looks selected, its label says
  // "3 hidden" and the badge gets 3.
  const hiddenCount = offered.filter((key) => layout.hidden.includes(key)).length;

  return (
    <span className="relative inline-flex">
      <Popover
        label="Table columns"
        placement="top-start"
        className="w-80 max-w-[92vw]"
        trigger={
          <IconButton
            size="s"
            kind={hiddenCount > 0 ? "selected" : "plain"}
            label={hiddenCount > 0 ? `Table columns, ${hiddenCount} hidden` : "Table columns"}
            tooltip={hiddenCount > 0 ? `Table columns (${hiddenCount} hidden)` : "Table columns"}
            icon={<Columns3 />}
            className="rounded-full! aria-expanded:bg-accent-soft aria-expanded:text-accent-strong"
          />
        }
      >
        <div className="flex items-start gap-3 px-4 pt-3.5 pb-2.5">
          <div className="min-w-0 flex-1">
            <h2 className="font-semibold">Table columns</h2>
            <p className="text-faint text-xs">Show, hide, and reorder columns.</p>
          </div>
          <Button
            size="s"
            tooltip="Reset column layout"
            onClick={() => columns.setJobTableColumnLayout(defaultColumnLayout(true))}
          >
            Reset
          </Button>
        </div>
        <ul className="max-h-72 overflow-y-auto overscroll-contain px-2 pb-2">
          {offered.map((key) => (
            <ColumnRow key={key} columnKey={key} layout={layout} onChange={columns.setJobTableColumnLayout} />
          ))}
        </ul>
      </Popover>
      <Badge count={hiddenCount} className="pointer-events-none absolute -top-1.5 -right-1.5 bg-accent!" />
    </span>
  );
}

function ColumnRow({
  columnKey,
  layout,
  onChange,
}: {
  columnKey: JobColumnKey;
  layout: JobColumnLayout;
  /**
   * Takes the whole layout and not a single change, so what is passed must keep the other columns
   * as they were.
   */
  onChange: (layout: JobColumnLayout) => void;
}) {
  const { label } = JOB_COLUMNS[columnKey];
  const isHidden = layout.hidden.includes(columnKey);
  const action = isHidden ? "Show" : "Hide";
  // Up is a step of -1, towards the start of the list, and down is 1. The same column and step go
  // to `canMoveColumn` and `moveColumn`, so the button is enabled just for the move that it makes.
  const moveButton = (direction: "up" | "down", step: 1 | -1) => (
    <IconButton
      size="s"
      label={`Move ${label} ${direction}`}
      icon={direction === "up" ? <ArrowUp /> : <ArrowDown />}
      disabled={!canMoveColumn(layout, columnKey, step)}
      onClick={() => onChange(moveColumn(layout, columnKey, step))}
    />
  );
  return (
    <li className="flex h-9 items-center gap-1 rounded-[8px] pr-0.5 pl-1 hover:bg-hover">
      <IconButton
        size="s"
        label={`${action} ${label} column`}
        tooltip={`${action} column`}
        icon={isHidden ? <EyeOff /> : <Eye />}
        onClick={() => onChange(toggleColumnHidden(layout, columnKey))}
      />
      <span className={classNames("min-w-0 flex-1 truncate", isHidden && "text-faint")}>{label}</span>
      {moveButton("up", -1)}
      {moveButton("down", 1)}
    </li>
  );
}
