import { ArrowDown, ArrowUp, ChevronsUpDown } from "lucide-react";
import type { CSSProperties, MouseEvent, ReactNode } from "react";
import { classNames } from "../classNames";
import { Clipped } from "../text/Clipped";

/** The small filters under a column's label. */
export const headerFilterInputClassName =
  "h-7 w-full min-w-0 rounded-s border border-edge bg-surface px-2 text-[10px] text-text outline-none transition-[translate,border-color,box-shadow] duration-150 placeholder:text-faint hover:-translate-y-px hover:border-accent focus:-translate-y-px focus:border-accent focus:shadow-float";

/** For a `SelectMenu` beside them: its size and shape. */
export const headerSelectTriggerClassName = "h-7 rounded-s px-2 text-[10px]";

export interface SortableHeaderButtonProps<Key extends string> {
  label: string;
  colKey: Key;
  activeKey: string;
  dir: "asc" | "desc";
  onSortClick: (key: Key) => void;
  labelStyle?: CSSProperties;
  /** What the label does not say. */
  tooltip?: string;
}

export function SortableHeaderButton<Key extends string>({
  label,
  colKey,
  activeKey,
  dir,
  onSortClick,
  labelStyle,
  tooltip,
}: SortableHeaderButtonProps<Key>) {
  const isActive = colKey === activeKey;
  const SortIcon = !isActive ? ChevronsUpDown : dir === "desc" ? ArrowDown : ArrowUp;
  return (
    <button
      type="button"
      aria-description={tooltip}
      onClick={() => onSortClick(colKey)}
      className={classNames(
        "flex min-h-6 min-w-0 max-w-full items-center gap-1 rounded-s font-[560] text-xs",
        isActive ? "text-text" : "text-muted",
      )}
    >
      <Clipped
        style={labelStyle}
        {...(tooltip && { "data-tooltip": tooltip, "data-tooltip-clipped": undefined })}
      >
        {label}
      </Clipped>
      <SortIcon className={classNames("size-3!", !isActive && "opacity-35")} />
    </button>
  );
}

/** The sortable label with the column's filter under it. */
export function SortableHeaderWithFilter<Key extends string>({
  filter,
  ...button
}: SortableHeaderButtonProps<Key> & { filter: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col items-start gap-1.5">
      <SortableHeaderButton {...button} />
      {filter}
    </div>
  );
}

const SORT_NAMES = { asc: "ascending", desc: "descending" } as const;

interface ResizableHeaderCellProps<Key extends string> {
  columnKey: Key;
  /** Read out with each cell of the column, in place of all that its head holds. */
  name?: string;
  /** How the rows are sorted, where it is by this column. */
  sorted?: "asc" | "desc" | false;
  /** Pixels, or a share of the table: "20%". */
  width: number | string;
  onResizeStart: (key: Key, press: MouseEvent) => void;
  children?: ReactNode;
  className?: string;
  ariaLabel?: string;
}

export function ResizableHeaderCell<Key extends string>({
  columnKey,
  name,
  sorted,
  width,
  onResizeStart,
  children,
  className,
  ariaLabel = `Resize ${columnKey} column`,
}: ResizableHeaderCellProps<Key>) {
  return (
    <th
      scope="col"
      aria-label={name}
      aria-sort={sorted ? SORT_NAMES[sorted] : undefined}
      style={{ width, minWidth: width, maxWidth: width }}
      className={classNames(
        "kestrova-col relative px-2.5 py-2 text-left align-top font-[560] text-faint text-xs",
        `kestrova-col--${columnKey}`,
        className,
      )}
    >
      {children}
      <button
        type="button"
        aria-label={ariaLabel}
        // It is for the mouse alone: dozens of them would stand in the way of the keys.
        tabIndex={-1}
        onMouseDown={(event) => onResizeStart(columnKey, event)}
        className="group absolute inset-y-0 right-0 flex w-3 cursor-col-resize justify-end outline-none"
      >
        <span className="h-full w-px bg-accent opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100" />
      </button>
    </th>
  );
}
