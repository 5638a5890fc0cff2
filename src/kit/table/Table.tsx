import type { ComponentProps } from "react";
import { classNames } from "../classNames";

/** A plain data table: rows run from edge to edge, 44 pixels high. The head stays in sight while the body scrolls. */
export function Table({ className, ...table }: ComponentProps<"table">) {
  return <table {...table} className={classNames("w-full border-separate border-spacing-0", className)} />;
}

export function HeaderCell({ className, ...cell }: ComponentProps<"th">) {
  return (
    <th
      scope="col"
      {...cell}
      className={classNames(
        "sticky top-0 z-1 h-9.5 whitespace-nowrap border-line border-b bg-panel px-2.5 text-left font-[560] text-faint text-xs first:pl-4 last:pr-4",
        className,
      )}
    />
  );
}

export interface TableRowProps extends ComponentProps<"tr"> {
  selected?: boolean;
}

export function TableRow({ selected = false, className, ...row }: TableRowProps) {
  return (
    <tr
      {...row}
      aria-selected={selected || undefined}
      className={classNames("group/row", selected ? "bg-accent-soft" : "hover:bg-surface", className)}
    />
  );
}

export function TableCell({ className, ...cell }: ComponentProps<"td">) {
  return (
    <td
      {...cell}
      className={classNames(
        "h-row overflow-hidden text-ellipsis whitespace-nowrap border-line border-b px-2.5 first:pl-4 last:pr-4",
        className,
      )}
    />
  );
}
