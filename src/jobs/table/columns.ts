import {
  FIXED_COLUMNS,
  type JobColumnKey,
  type JobColumnLayout,
  MOBILE_HIDDEN_JOB_COLUMNS,
  visibleColumns,
} from "../../lib/jobs/list/columns";

/** As long as nothing is tailored, there is no column for results. It joins the others when they come. */
export function availableLayout(layout: JobColumnLayout, hasResults: boolean): JobColumnLayout {
  return hasResults ? layout : { ...layout, order: layout.order.filter((key) => key !== "exportAts") };
}

/** The columns that one may hide and move, the hidden ones too. */
export function movableColumns({ order }: JobColumnLayout): JobColumnKey[] {
  return order.filter((key) => !FIXED_COLUMNS.includes(key));
}

export function shownColumns(
  layout: JobColumnLayout,
  { hasResults, isMobile }: { hasResults: boolean; isMobile: boolean },
): JobColumnKey[] {
  const mobileHidden = isMobile ? MOBILE_HIDDEN_JOB_COLUMNS : [];
  return visibleColumns(availableLayout(layout, hasResults), { mobileHidden });
}
