/**
 * What the jobs view is given. Every part is state to follow, together with what can be done to it, so that a
 * component reads one field of one part and is drawn again for nothing else.
 */

import type { ComponentType } from "react";
import type { RowInterviewAction } from "#client/interviews/rows";
import type { ProfileAutoFillSettings, ProfileAutoFillStore } from "#client/jobs/fillSettings";
import type { ColumnWidths, JobColumnKey, JobColumnLayout } from "#lib/jobs/list/columns";
import type { JobFeed, JobFilterSnapshot } from "#lib/jobs/list/feeds";
import type { ColumnFilterKey, ColumnFilters, FilterExpression } from "#lib/jobs/list/filterRules";
import type { JobSort, JobSortKey, JobSortScopes } from "#lib/jobs/list/sorting";
import type { JobRowPatch } from "#lib/jobs/rows";
import type { AccessDecision } from "#lib/profiles/access";
import type { TailorCreditsState } from "#lib/records/credits";
import type { GroupMember } from "#lib/records/groups";
import type { JobActivityMap, JobRegionCode, JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ExportFormat } from "#lib/records/renderConfig";
import type { Readable } from "#lib/store";

export interface JobsInputs {
  workspace: Readable<JobsWorkspace>;
  profiles: JobProfiles;
  list: JobList;
  page: Readable<JobsPage>;
  columns: JobColumns;
  rows: JobRows;
  batch: JobBatch;
  newJobs: NewJobs;
  feeds: JobFeeds;
  focus: JobFocus;
  files: JobFiles;
  editor: JobEditor;

  /** The chip of one row for the active profile. It follows its result itself, so that the row stays as it is. */
  RowResultChip: ComponentType<{ row: JobRow }>;
  generation: JobGeneration;
  interviews: JobInterviews;
  credits: TailorCredits;
  smartFill: SmartFill;
  autoFill: AutoFill;
  /** The two tabs beside the table. */
  PromptTab: ComponentType;
  StyleTab: ComponentType;
}

export interface JobsWorkspace {
  serverUrl: string;
  clientId: string;
  orgId: string;
  /** Of the group; empty until they are loaded, and when that fails. */
  orgMembers: readonly GroupMember[];
}

export interface JobProfilesState {
  profiles: readonly ResumeProfile[];
  /** At most one. */
  selectedProfileIds: readonly string[];
}

export interface JobProfiles extends Readable<JobProfilesState> {
  setSelectedProfileIds(ids: string[]): void;
}

// The list: what is searched, filtered and sorted, and where one is in it

/** The tabs, by their stored names: "Runs", "Prompt" and "Style". */
export type LiveRunsSubTab = "runs" | "service" | "export";

export interface JobListState {
  liveRunsSubTab: LiveRunsSubTab;
  /** As typed; `searchQuery` is in force. */
  searchInput: string;
  searchQuery: string;
  /** As typed; `columnFilters` are in force. */
  columnFilterInput: ColumnFilters;
  columnFilters: ColumnFilters;
  jobFilterExpression: FilterExpression;
  page: number;
  pageSize: number;
  sort: JobSort;
  sortScopeByKey: JobSortScopes;
}

export interface JobList extends Readable<JobListState> {
  setLiveRunsSubTab(tab: LiveRunsSubTab): void;
  setSearchInput(text: string): void;
  commitJobSearch(): void;
  revertJobSearch(): void;
  /** Texts wait for `commitColumnFilters`; what is chosen is in force at once. */
  changeColumnFilter(key: ColumnFilterKey, value: string): void;
  commitColumnFilters(): void;
  revertColumnFilterField(key: ColumnFilterKey): void;
  /** Rules take the place of the quick filters. */
  setFilterExpression(expression: FilterExpression): void;
  toggleSort(key: JobSortKey): void;
  toggleSortScope(key: JobSortKey): void;
  setPage(page: number): void;
  setPageSize(size: number): void;
}

export interface JobsPage {
  pageRows: readonly JobRow[];
  totalFiltered: number;
  totalPages: number;
  /** "5000 of 48000" while the window still looks through the jobs; more may then be found. */
  searched: string | null;
  remoteJobsBusy: boolean;
  remoteJobsError: string | null;
  /** The rows whose description the server is reading. */
  jdAnalyzingJobIds: Readonly<Record<string, true>>;
}

export interface JobColumnsState {
  widths: ColumnWidths;
  layout: JobColumnLayout;
}

export interface JobColumns extends Readable<JobColumnsState> {
  setJobTableColumnWidth(column: JobColumnKey, width: number): void;
  setJobTableColumnLayout(layout: JobColumnLayout): void;
}

// The rows: their fields, who applied, and what is known of them elsewhere

export interface JobRowsState {
  jobProfileActivityByRowId: JobActivityMap;
  applicationStatusAccess: AccessDecision;
  availableTags: readonly string[];
  availableTechStack: readonly string[];
}

export interface JobRows extends Readable<JobRowsState> {
  addRow(): void;
  changeRow(rowId: string, patch: JobRowPatch): void;
  removeRow(rowId: string): void;
  /** Undefined clears the status. */
  changeAppliedState(rowId: string, applied: boolean | undefined): void;
  /** Opens the row in the editor, or closes it. */
  setModalRowId(rowId: string | null): void;
}

export type BatchAction =
  | "selectPage"
  | "clearPage"
  | "clearAll"
  | "invertPage"
  | "removeSelected"
  | "setFormat"
  | "setApplied"
  | "setLocation";

/** What the batch actions apply; "" while nothing is chosen. */
export interface BatchChoices {
  batchFormat: ExportFormat | "";
  batchApplied: "applied" | "not-applied" | "";
  batchLocations: JobRegionCode[];
}

export interface JobBatch extends Readable<BatchChoices & { batchSelectedCount: number }> {
  /** By the rows' own boxes. The batch choices then start anew: no format, no status, the US alone. */
  selectRows(rowIds: readonly string[], selected: boolean): void;
  setBatchChoices(choices: Partial<BatchChoices>): void;
  handleBatchAction(action: BatchAction): void;
}

export interface NewJobsState {
  unseenJobIds: ReadonlySet<string>;
  unseenBookmarkColor: string;
  showNewJobsOnly: boolean;
}

export interface NewJobs extends Readable<NewJobsState> {
  setShowNewJobsOnly(only: boolean): void;
  restoreJobBookmark(rowId: string): void;
  removeJobBookmark(rowId: string): void;
}

export interface JobFeedsState {
  feeds: readonly JobFeed[];
  /** The view as it is shown, in the form in which a feed keeps it. */
  currentSnapshot: JobFilterSnapshot;
}

export interface JobFeeds extends Readable<JobFeedsState> {
  saveFeed(name: string, snapshot: JobFilterSnapshot): void;
  applyFeed(id: string): void;
  deleteFeed(id: string): void;
  resetFeed(): void;
}

/** A single job that was opened from elsewhere; the table then shows it alone. */
export interface JobFocus extends Readable<{ jobId: string | null; row: JobRow | null }> {
  clearJobFocus(): void;
}

export interface JobFiles {
  importCsv(file: File): Promise<void>;
  exportSelectedRowsCsv(): Promise<void>;
}

export type JobEditorValues = Pick<
  JobRow,
  "url" | "jobTitle" | "companyName" | "companyDomain" | "tags" | "jobLocations" | "jobDescription"
>;

export interface JobEditorProgressStage {
  id: string;
  label: string;
  status: "waiting" | "active" | "done" | "failed";
}

export interface JobEditorState {
  /** Null while the editor is closed. */
  job: JobRow | null;
  isNew: boolean;
  isSaving: boolean;
  progressStages: readonly JobEditorProgressStage[];
}

export interface JobEditor extends Readable<JobEditorState> {
  /**
   * With what they were made from, where that is older than the job in the editor, and the id that a new job was sent with
   * before. Answers whether they were saved.
   */
  saveJob(fields: JobEditorValues, before?: JobEditorValues, id?: string): Promise<boolean>;
  analyzeJobDescription(rowId: string): Promise<void>;
  close(): void;
}

// Tailoring

export interface JobGenerationState {
  /** The progress keys of the chips that wait for a resume, or are getting one. */
  generatingKeys: readonly string[];
  /** The rows that are fully built for their profile. */
  rowGenerateLocked: Readonly<Record<string, boolean>>;
}

export interface JobGeneration extends Readable<JobGenerationState> {
  generateRow(rowId: string): void;
  cancelRowGeneration(rowId: string): void;
  cancelChipBuild(rowId: string, profileId: string): void;
}

export interface JobInterviews extends Readable<Readonly<Record<string, RowInterviewAction>>> {
  startInterview(rowId: string, action: RowInterviewAction): void;
}

export interface TailorCredits extends Readable<TailorCreditsState> {
  TailorCreditsChip: ComponentType;
}

export interface SmartFill extends Readable<{ smartFillBusy: boolean; presetAtsThreshold: number }> {
  fillEmptyChips(): void;
  setPresetAtsThreshold(threshold: number): void;
}

/** The rules by which a profile's chips on new jobs are filled without anybody asking. */
export interface AutoFill extends Readable<ProfileAutoFillStore> {
  changeProfileAutoFill(profileId: string, patch: Partial<ProfileAutoFillSettings>): void;
}
