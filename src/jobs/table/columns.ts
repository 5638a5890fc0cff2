import {
  FIXED_COLUMNS,
  type JobColumnKey,
  type JobColumnLayout,
  MOBILE_HIDDEN_JOB_COLUMNS,
  visibleColumns,
} from "#lib/jobs/list/columns";

/** The columns that one may hide and move, the hidden ones too. */
export function movableColumns({ order }: JobColumnLayout): JobColumnKey[] {
  return order.filter((key) => !FIXED_COLUMNS.includes(key));
}

export function shownColumns(layout: JobColumnLayout, isMobile: boolean): JobColumnKey[] {
  const mobileHidden = isMobile ? MOBILE_HIDDEN_JOB_COLUMNS : [];
  return visibleColumns(layout, { mobileHidden });
}
