/*
 * Holds the widths and layout of the job table's columns for each person, starting from what local
 * storage kept, with a default layout where none was saved.
 */
import { loadLocalUiPrefs } from "#client/ui/localUiState";
import { defaultColumnLayout, mergeJobColumnWidths } from "#lib/jobs/list/columns";
import type { JobColumnsState } from "../../../jobs/jobsInputs";
import { outside } from "../../outside";
import { personStore } from "../../stores";

export const jobColumns = personStore<JobColumnsState>(() => {
  const { jobTableColumnWidths, jobTableColumnLayout } = loadLocalUiPrefs(outside.storage);
  return {
    widths: mergeJobColumnWidths(jobTableColumnWidths),
    layout: jobTableColumnLayout ?? defaultColumnLayout(true),
  };
});
