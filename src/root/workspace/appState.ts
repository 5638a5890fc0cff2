/** What the workspace remembers of the way somebody works in it, on the server and on this device. */

import { type LocalUiPrefs, normalizeActiveTab } from "#client/ui/localUiState";
import type { AppStateSnapshot } from "#lib/api/settings";
import { mergeJobColumnWidths, normalizeColumnLayout } from "#lib/jobs/list/columns";
import { normalizeJobFeeds } from "#lib/jobs/list/feeds";
import { normalizeSort, normalizeSortScopeMap } from "#lib/jobs/list/sorting";
import { normalizeExportPresetMap } from "#lib/profiles/preferences";
import { EXPORT_PRESET_IDS } from "#lib/records/renderConfig";
import { normalizeStyleOverridesByProfile } from "#lib/resume/renderConfig";
import { normalizeHiddenSectionsByProfile } from "#lib/resume/sections";
import { derive, patchStore } from "#lib/store";
import { isFiniteNumber, isRecord } from "#lib/values";
import { exportSettings } from "../exports/exportSettings";
import { jobColumns } from "../jobs/list/columns";
import { jobFeeds } from "../jobs/list/feeds";
import { jobList } from "../jobs/list/jobList";
import { navigation, restoreView } from "../navigation/navigation";
import { outside } from "../outside";
import { profileSelection } from "../profiles/profiles";
import { prompts } from "../prompts/prompts";
import { appTimeZone } from "../settings/timeZone";

const activeTab = derive([navigation], (state) => state.activeTab);

/** In the form in which the server keeps it. */
export const workspaceAppState = derive(
  [profileSelection, jobList, activeTab, exportSettings, jobColumns, jobFeeds, appTimeZone],
  (selection, list, view, exported, columns, feeds, timeZone) => ({
    selectedProfileId: selection.selectedProfileId,
    selectedProfileIds: selection.selectedProfileIds,
    pageSize: list.pageSize,
    sortKey: list.sort.key,
    sortDir: list.sort.dir,
    jobTableSortScopeByKey: list.sortScopeByKey,
    activeTab: view,
    selectedExportFormat: exported.batchFormat || "pdf",
    selectedExportPreset: exported.selectedExportPreset,
    exportPresetByProfileId: exported.exportPresetByProfileId,
    hiddenSectionsByProfileId: exported.hiddenSectionsByProfileId,
    styleOverridesByProfileId: exported.styleOverridesByProfileId,
    jobTableColumnWidths: columns.widths,
    jobFilterFolders: feeds,
    calendarTimezone: timeZone,
  }),
);
export type WorkspaceAppState = ReturnType<typeof workspaceAppState.get>;

/** Takes over what the server sent; a field that is missing or malformed leaves what is shown, or its default. */
export function applyServerAppState(state: AppStateSnapshot): void {
  const { pageSize, sortKey, sortDir, selectedExportFormat } = state;
  const sortScopeByKey = normalizeSortScopeMap(state.jobTableSortScopeByKey);
  // Scores are sorted over all jobs since the server can do it.
  if (sortScopeByKey.atsScore === "page") sortScopeByKey.atsScore = "global";
  patchStore(jobList, {
    pageSize: isFiniteNumber(pageSize) ? pageSize : 10,
    sort: normalizeSort({ key: sortKey, dir: sortDir }),
    sortScopeByKey,
  });

  // A stored state may name the settings, which are a drawer over the other views.
  restoreView(state.activeTab === "settings" ? undefined : normalizeActiveTab(state.activeTab));

  const { jobTableColumnWidths, jobFilterFolders } = state;
  if (isRecord(jobTableColumnWidths)) {
    patchStore(jobColumns, { widths: mergeJobColumnWidths(jobTableColumnWidths as Record<string, number>) });
  }
  // Which columns are shown is the device's affair. A workspace may suggest some, as the sample does.
  if (isRecord(state.suggestedColumnLayout) && jobColumns.get().layout.hidden.length === 0) {
    patchStore(jobColumns, { layout: normalizeColumnLayout(state.suggestedColumnLayout, true) });
  }
  if (Array.isArray(jobFilterFolders)) jobFeeds.set(normalizeJobFeeds(jobFilterFolders, outside.now()));

  const preset = EXPORT_PRESET_IDS.find((id) => id === state.selectedExportPreset);
  patchStore(exportSettings, {
    exportPresetByProfileId: normalizeExportPresetMap(state.exportPresetByProfileId),
    hiddenSectionsByProfileId: normalizeHiddenSectionsByProfile(state.hiddenSectionsByProfileId),
    styleOverridesByProfileId: normalizeStyleOverridesByProfile(state.styleOverridesByProfileId),
    ...(preset && { selectedExportPreset: preset }),
    ...((selectedExportFormat === "pdf" || selectedExportFormat === "docx") && {
      batchFormat: selectedExportFormat,
    }),
  });
}

/** This device's share of it, so that the window opens as it was left before the server has answered. */
export const localUiPrefs = derive(
  [activeTab, jobColumns, prompts, exportSettings, jobFeeds],
  (
    view,
    columns,
    { gptPromptActivePresetId, gptPromptActivePresetIdByProfileId },
    exported,
    feeds,
  ): LocalUiPrefs => ({
    activeTab: view,
    jobTableColumnWidths: columns.widths,
    jobTableColumnLayout: columns.layout,
    gptPromptActivePresetId,
    gptPromptActivePresetIdByProfileId,
    exportPresetByProfileId: exported.exportPresetByProfileId,
    hiddenSectionsByProfileId: exported.hiddenSectionsByProfileId,
    styleOverridesByProfileId: exported.styleOverridesByProfileId,
    jobFilterFolders: feeds,
  }),
);
