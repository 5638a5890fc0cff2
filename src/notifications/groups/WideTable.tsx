import type { ReactNode } from "react";
import { HeaderCell, Table } from "#kit";

interface WideTableProps {
  /** With the least width that each column can do with. */
  columns: readonly (readonly [title: string, minWidth?: number])[];
  /** The rows. */
  children: ReactNode;
}

/** For what stays in sight at the left while the others pass under it: they fade at its edge. */
export const FADING_EDGE =
  "after:absolute after:inset-y-0 after:left-full after:w-4 after:bg-inherit after:mask-r-from-0%";

/** Runs from edge to edge of a page about groups, its text in line with the titles. */
export function WideTable({ columns, children }: WideTableProps) {
  return (
    // What gets the focus comes out from under the first column.
    <div className="-mx-5.5 scroll-pl-65 overflow-x-auto">
      <Table className="[&_tr>:first-child]:pl-5.5 [&_tr>:last-child]:pr-5.5">
        <thead>
          <tr>
            {columns.map(([title, minWidth], index) => (
              <HeaderCell
                key={title}
                style={{ minWidth }}
                className={index === 0 ? `left-0 z-2 ${FADING_EDGE}` : undefined}
              >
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
