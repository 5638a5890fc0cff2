import type { ReactNode } from "react";
import { HeaderCell, Table } from "../../kit";

export interface WideTableProps {
  /** With the least width that each column can do with. */
  columns: readonly (readonly [title: string, minWidth?: number])[];
  /** The rows. */
  children: ReactNode;
}

/** Runs from edge to edge of a page about groups, its text in line with the titles. */
export function WideTable({ columns, children }: WideTableProps) {
  return (
    <div className="-mx-5.5 overflow-x-auto">
      <Table className="[&_tr>:first-child]:pl-5.5 [&_tr>:last-child]:pr-5.5">
        <thead>
          <tr>
            {columns.map(([title, minWidth]) => (
              <HeaderCell key={title} style={{ minWidth }} className="first:left-0 first:z-2">
                {title}
              </HeaderCell>
            ))}
          </tr>
        </thead>
        <tbody>{children}</tbody>
      </Table>
    </div>
  );
}
