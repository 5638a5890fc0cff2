/** What the root gives the jobs view, over the postings of the sample workspace: enough to use the table alone. */
import { samplePostings } from "../../../server/sample/postings";
import { diceOf } from "../../../server/sample/random";
import { defaultColumnLayout } from "../../lib/jobs/list/columns";
import {
  type ColumnFilters,
  EMPTY_COLUMN_FILTERS,
  emptyFilterExpression,
  jobFilter,
} from "../../lib/jobs/list/filters";
import { DEFAULT_JOB_SORT, sortJobRows, toggleSortScope } from "../../lib/jobs/list/sorting";
import { TECH_STACK_CATALOG } from "../../lib/jobs/posting/catalogue";
import { mergeJobRowPatch } from "../../lib/jobs/rows";
import { createNewProfile } from "../../lib/profiles/record";
import type { GroupMember } from "../../lib/records/groups";
import type { JobActivityBucket, JobProfileActivity, JobRow } from "../../lib/records/jobs";
import { createStore, derive, patchStore } from "../../lib/store";
import type {
  JobGenerationState,
  JobListState,
  JobsInputs,
  JobsPage,
  NewJobsState,
  RowInterviewAction,
} from "../inputs";

const OWN_ID = "c_mara";

function member(clientId: string, fullName: string): GroupMember {
  return { clientId, fullName, email: `${clientId}@example.com` } as GroupMember;
}
const members = [
  member(OWN_ID, "Mara Lindqvist"),
  member("c_theo", "Theo Almeida"),
  member("c_bart", "Bartholomew Fitzgerald-Montgomery"),
];

/** What nobody wishes for and everybody gets. */
const oddities: Partial<JobRow>[] = [
  {},
  {
    jobTitle:
      "Senior Staff Software Engineer, Distributed Storage and Consensus (all genders, remote in Europe)",
    companyName: "Gesellschaft für angewandte Datenverarbeitung und Telekommunikation mbH",
    tags: ["Priority", "Referral", "Remote in every time zone", "Dream job"],
    jobLocations: ["US", "LATAM", "EU", "ASIA"],
  },
  { jobTitle: "", companyName: "-", url: "-", tags: [], techStack: [], jobRequirements: [] },
  { url: "https://careers of northwind/4711", jobTitle: "Site Reliability Engineer, Kubernetes" },
];

function bucket(...names: string[]): JobActivityBucket {
  const visibleProfiles = names.map((profileName) => ({ profileId: profileName, profileName }));
  return { totalCount: names.length + 2, visibleProfiles, hiddenCount: 2 };
}
const nobody: JobActivityBucket = { totalCount: 0, visibleProfiles: [], hiddenCount: 0 };
const busy: JobProfileActivity = {
  interviews: bucket("Maya Ruiz"),
  applications: bucket("Maya Ruiz", "Teo Lind"),
  appliedStatus: { applied: bucket("Maya Ruiz", "Teo Lind"), notApplied: nobody },
  actorRegisteredProfileIds: [],
};

function sampleRows(): JobRow[] {
  const dice = diceOf(7);
  const postings = samplePostings(
    dice,
    members.map(({ clientId }) => clientId),
    Date.now(),
  );
  return postings.map((row, index) => ({
    ...row,
    ...oddities[index],
    applied: dice.chance(0.3) ? dice.chance(0.7) : undefined,
    exportFormat: dice.chance(0.2) ? "docx" : "pdf",
    includeInBatch: index === 5 || index === 6,
  }));
}

export interface SampleJobs extends JobsInputs {
  /** As if a colleague had changed the job, or sent a new one. */
  receive(row: JobRow): void;
}

export interface SampleOptions {
  pageSize: number;
  isTailored: boolean;
  isEmpty: boolean;
}

export function createSampleJobs({ pageSize, isTailored, isEmpty }: SampleOptions): SampleJobs {
  const allRows = createStore(isEmpty ? [] : sampleRows());
  const list = createStore<JobListState>({
    liveRunsSubTab: "runs",
    searchInput: "",
    searchQuery: "",
    columnFilterInput: EMPTY_COLUMN_FILTERS,
    columnFilters: EMPTY_COLUMN_FILTERS,
    jobFilterExpression: emptyFilterExpression(),
    page: 1,
    pageSize,
    sort: DEFAULT_JOB_SORT,
    sortScopeByKey: {},
  });
  const inForce = derive([list], ({ columnFilters, sort }) => ({ columnFilters, sort }));
  const analyzing = isEmpty ? "" : allRows.get()[4].id;
  const page = derive([allRows, inForce], (rows, { columnFilters, sort }): JobsPage => {
    const found = sortJobRows(
      rows.filter(jobFilter({ searchQuery: "", columnFilters, timeZone: "UTC", now: Date.now() })),
      sort,
    );
    return {
      pageRows: found.slice(0, pageSize),
      totalFiltered: found.length,
      totalPages: Math.ceil(found.length / pageSize),
      isBusy: false,
      error: null,
      jdAnalyzingJobIds: { [analyzing]: true },
    };
  });
  const columns = createStore({ widths: {}, layout: defaultColumnLayout(true) });
  const rowIds = allRows.get().map(({ id }) => id);
  const changeRows = (ids: readonly string[], patch: Partial<JobRow>) =>
    allRows.set((rows) => rows.map((row) => (ids.includes(row.id) ? mergeJobRowPatch(row, patch) : row)));
  const newJobs = createStore<NewJobsState>({
    unseenJobIds: new Set(rowIds.slice(0, 4)),
    unseenBookmarkColor: "#14b8a6",
    showNewJobsOnly: false,
  });
  const mark = (id: string, isUnseen: boolean) =>
    patchStore(newJobs, {
      unseenJobIds: new Set([...newJobs.get().unseenJobIds, id].filter((other) => isUnseen || other !== id)),
    });
  const setFilters = (columnFilters: ColumnFilters) =>
    patchStore(list, { columnFilters, columnFilterInput: columnFilters });
  const profile = { ...createNewProfile(), id: "maya", name: "Maya Ruiz" };

  // The table reads nothing of the bars around it.
  return {
    workspace: createStore({ serverUrl: "", clientId: OWN_ID, orgId: "g_1", members }),
    profiles: createStore({ profiles: [profile], selectedProfileIds: ["maya"], activeProfile: profile }),
    list: {
      ...list,
      changeColumnFilter(key, value) {
        const { columnFilters, columnFilterInput } = list.get();
        if (["createdAt", "url", "posting", "company"].includes(key)) {
          patchStore(list, { columnFilterInput: { ...columnFilterInput, [key]: value } });
        } else setFilters({ ...columnFilters, [key]: value });
      },
      commitColumnFilters: () => setFilters(list.get().columnFilterInput),
      revertColumnFilterField: () => patchStore(list, { columnFilterInput: list.get().columnFilters }),
      toggleSort(key) {
        const { sort } = list.get();
        patchStore(list, { sort: { key, dir: sort.key === key && sort.dir === "asc" ? "desc" : "asc" } });
      },
      toggleSortScope: (key) =>
        patchStore(list, { sortScopeByKey: toggleSortScope(list.get().sortScopeByKey, key) }),
    },
    page,
    columns: {
      ...columns,
      setJobTableColumnWidth: (key, width) =>
        patchStore(columns, { widths: { ...columns.get().widths, [key]: width } }),
      setJobTableColumnLayout: (layout) => patchStore(columns, { layout }),
    },
    rows: {
      ...createStore({
        jobProfileActivityByRowId: Object.fromEntries(rowIds.slice(5, 9).map((id) => [id, busy])),
        applicationStatusAccess: { allowed: true, message: null },
        availableTags: ["Remote", "Hybrid", "Priority", "Referral", "Contract", "Dream job"],
        availableTechStack: TECH_STACK_CATALOG,
      }),
      changeRow: (id, patch) => changeRows([id], patch),
      changeAppliedState: (id, applied) => changeRows([id], { applied }),
      removeRow: (id) => allRows.set((rows) => rows.filter((row) => row.id !== id)),
      setModalRowId: () => {},
    },
    batch: {
      selectRows: (ids, includeInBatch) => changeRows(ids, { includeInBatch }),
      runBatchAction: (action) => changeRows(rowIds, { includeInBatch: action === "selectPage" }),
    },
    newJobs: {
      ...newJobs,
      setShowNewJobsOnly: (showNewJobsOnly) => patchStore(newJobs, { showNewJobsOnly }),
      restoreJobBookmark: (id) => mark(id, true),
      removeJobBookmark: (id) => mark(id, false),
    },
    receive: (row) =>
      allRows.set((rows) => {
        const index = rows.findIndex(({ id }) => id === row.id);
        return index < 0 ? [row, ...rows] : rows.with(index, row);
      }),
    ...(isTailored && tailoring(rowIds)),
  } as SampleJobs;
}

function SampleChip() {
  return <span className="text-faint">Staged</span>;
}

/** What comes with tailoring, so that its places are seen. */
function tailoring(rowIds: readonly string[]): Partial<JobsInputs> {
  const [, running, locked] = rowIds;
  const generation = createStore<JobGenerationState>({
    genProgress: running ? { [`${running}::maya`]: { progress: 62, message: "Writing" } } : {},
    rowGenerateLocked: locked ? { [locked]: true } : {},
  });
  const interviews = createStore<Record<string, RowInterviewAction>>(
    Object.fromEntries(rowIds.slice(5, 8).map((id) => [id, "open-calendar"])),
  );
  return {
    results: { RowResultChip: SampleChip },
    generation: { ...generation, generateRow() {}, cancelRowGeneration() {}, cancelChipBuild() {} },
    interviews: { ...interviews, startInterview() {} },
  } as unknown as Partial<JobsInputs>;
}
