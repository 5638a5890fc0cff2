import type { JobRow } from "#lib/records/jobs";
import type { JobsInputs } from "../jobsInputs";

/**
 * The rows that a press on one row's box changes: with Shift all from the row pressed before to this one that are not in
 * the new state yet, else, or when that row is not on this page, the row alone.
 */
export function rowsToSelect(
  pageRows: readonly Pick<JobRow, "id" | "includeInBatch">[],
  rowId: string,
  checked: boolean,
  anchorId: string | null,
): string[] {
  const from = pageRows.findIndex(({ id }) => id === anchorId);
  const to = pageRows.findIndex(({ id }) => id === rowId);
  if (from < 0 || to < 0 || from === to) return [rowId];
  return pageRows
    .slice(Math.min(from, to), Math.max(from, to) + 1)
    .filter((row) => row.includeInBatch !== checked)
    .map(({ id }) => id);
}

/** Remembers whose box was pressed last, for as long as the table is there: also on another page. */
export function createRowSelection({ page, batch }: Pick<JobsInputs, "page" | "batch">) {
  let anchorId: string | null = null;
  return (rowId: string, checked: boolean, { shiftKey }: { shiftKey: boolean }): void => {
    const from = shiftKey ? anchorId : null;
    anchorId = rowId;
    batch.selectRows(rowsToSelect(page.get().pageRows, rowId, checked, from), checked);
  };
}
