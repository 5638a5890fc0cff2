import { late } from "#kit";
import { TECH_STACK_CATALOG } from "#lib/jobs/posting/technologies";
import { derive, patchStore } from "#lib/store";
import type { JobsInputs } from "../../jobs/jobsInputs";
import { exportSettings } from "../exports/exportSettings";
import { jobInterviews } from "../interviews/fromJobs";
import { profileSelection, profiles } from "../profiles/profiles";
import { session } from "../session/session";
import { tailoringInputs } from "../tailoring/jobsInputs";
import { applicationStatusAccess, changeAppliedState } from "./actions/applied";
import { batchState, handleBatchAction, selectRowsByHand } from "./actions/batch";
import { changeRow } from "./actions/editing";
import {
  addRow,
  analyzeJobDescription,
  closeJobEditor,
  jobEditor,
  saveJobFromEditor,
} from "./actions/editor";
import { exportSelectedRowsCsv, importCsv } from "./actions/files";
import { clearJobFocus, openJobRow } from "./actions/opening";
import { removeJobRows } from "./actions/removal";
import { removeJobBookmark, restoreJobBookmark, setShowNewJobsOnly } from "./list/attention";
import { jobColumns } from "./list/columns";
import { applyFeed, currentSnapshot, deleteFeed, jobFeeds, resetFeed, saveFeed } from "./list/feeds";
import { pickProfiles } from "./list/forWhom";
import {
  changeColumnFilter,
  commitColumnFilters,
  commitJobSearch,
  jobList,
  revertColumnFilterField,
  revertJobSearch,
  setFilterExpression,
  toggleJobSortScope,
  toggleSort,
} from "./list/jobList";
import { orgMembers } from "./list/members";
import { jobsPage, kestrovaFocusedJobRow, newJobs } from "./list/shown";
import { availableTags } from "./list/tags";
import { jobProfileActivityByRowId, kestrovaFocusedJobId } from "./records/workingCopies";

/** For the jobs view. */
export const jobsInputs: JobsInputs = {
  workspace: derive([session, orgMembers], (current, members) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
    orgId: current?.orgId ?? "",
    orgMembers: members,
  })),
  profiles: {
    ...derive([profiles, profileSelection], (list, { selectedProfileIds }) => ({
      profiles: list,
      selectedProfileIds,
    })),
    setSelectedProfileIds: pickProfiles,
  },
  list: {
    get: jobList.get,
    subscribe: jobList.subscribe,
    setLiveRunsSubTab: (liveRunsSubTab) => patchStore(jobList, { liveRunsSubTab }),
    setSearchInput: (searchInput) => patchStore(jobList, { searchInput }),
    commitJobSearch,
    revertJobSearch,
    changeColumnFilter,
    commitColumnFilters,
    revertColumnFilterField,
    setFilterExpression,
    toggleSort,
    toggleSortScope: toggleJobSortScope,
    setPage: (page) => patchStore(jobList, { page }),
    setPageSize: (pageSize) => patchStore(jobList, { pageSize }),
  },
  page: jobsPage,
  interviews: jobInterviews,
  columns: {
    get: jobColumns.get,
    subscribe: jobColumns.subscribe,
    setJobTableColumnWidth: (column, width) =>
      jobColumns.set((state) => ({ ...state, widths: { ...state.widths, [column]: width } })),
    setJobTableColumnLayout: (layout) => patchStore(jobColumns, { layout }),
  },
  rows: {
    ...derive(
      [jobProfileActivityByRowId, applicationStatusAccess, availableTags],
      (activity, statusAccess, tags) => ({
        jobProfileActivityByRowId: activity,
        applicationStatusAccess: statusAccess,
        availableTags: tags,
        availableTechStack: TECH_STACK_CATALOG,
      }),
    ),
    addRow,
    changeRow,
    removeRow: (rowId) => void removeJobRows([rowId]),
    changeAppliedState: (rowId, applied) => changeAppliedState([rowId], applied),
    setModalRowId: openJobRow,
  },
  batch: {
    ...batchState,
    selectRows: selectRowsByHand,
    setBatchChoices: (choices) => exportSettings.set((settings) => ({ ...settings, ...choices })),
    handleBatchAction,
  },
  newJobs: {
    ...newJobs,
    setShowNewJobsOnly,
    restoreJobBookmark,
    removeJobBookmark,
  },
  feeds: {
    ...derive([jobFeeds, currentSnapshot], (feeds, snapshot) => ({ feeds, currentSnapshot: snapshot })),
    saveFeed,
    applyFeed,
    deleteFeed,
    resetFeed,
  },
  focus: {
    ...derive([kestrovaFocusedJobId, kestrovaFocusedJobRow], (jobId, row) => ({ jobId, row })),
    clearJobFocus,
  },
  files: { importCsv, exportSelectedRowsCsv },
  editor: {
    ...jobEditor,
    saveJob: saveJobFromEditor,
    analyzeJobDescription,
    close: closeJobEditor,
  },
  ...tailoringInputs,
  PromptTab: late(async () => (await import("../prompts/PromptTab")).PromptTab),
  StyleTab: late(async () => (await import("../exports/StyleTab")).StyleTab),
};
