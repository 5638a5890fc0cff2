import { BriefcaseBusiness, X } from "lucide-react";
import {
  Alert,
  Button,
  Chip,
  isEnter,
  PageHeader,
  ProfilePickerSelect,
  SearchField,
  Spinner,
  TabPanel,
  Tabs,
  useIsSlow,
  useStore,
} from "#kit";
import { SmartFillControls } from "./autoFill/FillControls";
import { JobsContext, useJobs } from "./context";
import { JobEditorModal } from "./editor/JobEditorModal";
import { JobFeedBar } from "./feeds/JobFeedBar";
import { BatchBar } from "./footer/BatchBar";
import { JobsFooter } from "./footer/JobsFooter";
import type { JobsInputs } from "./jobsInputs";
import { JobTable } from "./table/JobTable";

/** The jobs view: what is looked for above, the postings, and what can be done with them below. */
export function JobsPage({ jobs }: { jobs: JobsInputs }) {
  return (
    <JobsContext value={jobs}>
      {/* In a low window with large type the whole view scrolls, before the table has no row left. */}
      <section className="relative flex min-h-0 flex-1 flex-col overflow-y-auto">
        <PageHeader
          icon={<BriefcaseBusiness />}
          title="Kestrova"
          subtitle="Generate tailored resumes, manage batches, and export job runs"
        >
          <ProfilePicker />
          <JobSearch />
          <SmartFillControls />
        </PageHeader>
        <Sections />
        <LoadingNotice />
      </section>
      <JobEditorModal />
    </JobsContext>
  );
}

const SECTIONS = [
  { id: "runs", label: "Runs" },
  { id: "service", label: "Prompt" },
  { id: "export", label: "Style" },
] as const;

function Sections() {
  const { list, PromptTab, StyleTab } = useJobs();
  const tab = useStore(list, (state) => state.liveRunsSubTab);
  return (
    <>
      <div className="flex flex-wrap items-start gap-x-5 gap-y-2 px-5.5 pb-3">
        <Tabs label="Kestrova sections" tabs={SECTIONS} active={tab} onChange={list.setLiveRunsSubTab} />
        {tab === "runs" && <JobFeedBar />}
      </div>
      <TabPanel tab={tab} className="flex min-h-0 flex-1 flex-col">
        {tab === "runs" && <Runs />}
        {tab === "service" && <PromptTab />}
        {tab === "export" && <StyleTab />}
      </TabPanel>
    </>
  );
}

function Runs() {
  return (
    <>
      <FocusBar />
      <LoadFailure />
      <JobTable />
      <div className="[anchor-name:--view-foot]">
        <BatchBar />
        <JobsFooter />
      </div>
    </>
  );
}

function ProfilePicker() {
  const { profiles, workspace } = useJobs();
  const clientId = useStore(workspace, (state) => state.clientId);
  const state = useStore(profiles);
  return (
    <ProfilePickerSelect
      syncEnabled
      profiles={state.profiles}
      currentClientId={clientId}
      selectedIds={state.selectedProfileIds}
      onChange={profiles.setSelectedProfileIds}
      // In a wide window as wide as the names are, so that they stand there whole.
      className="w-80 min-[2200px]:w-fit min-[2200px]:min-w-80 min-[2200px]:max-w-160"
    />
  );
}

function JobSearch() {
  const { list } = useJobs();
  const text = useStore(list, (state) => state.searchInput);
  return (
    <SearchField
      value={text}
      placeholder="Search jobs… (Enter)"
      onChange={(typed) => {
        list.setSearchInput(typed);
        // Whoever empties the field wants to see all again, and not the old search when they turn away.
        if (!typed) list.commitJobSearch();
      }}
      onKeyDown={(event) => isEnter(event) && list.commitJobSearch()}
      onBlur={list.revertJobSearch}
      className="w-54"
    />
  );
}

/** A single job that was opened from elsewhere, and the way back to all. */
function FocusBar() {
  const { focus } = useJobs();
  const { jobId, row } = useStore(focus);
  if (!jobId) return null;
  return (
    <div className="flex items-center gap-2.5 px-5.5 pb-3 text-muted text-xs">
      Job filter
      <Chip tone="accent" tooltip="Opened from interview calendar">
        {row?.jobTitle?.trim() || "Interview job"}
      </Chip>
      <Button kind="quiet" size="s" icon={<X />} onClick={focus.clearJobFocus}>
        Show all jobs
      </Button>
    </div>
  );
}

function LoadFailure() {
  const error = useStore(useJobs().page, (page) => page.remoteJobsError);
  return (
    error && (
      <Alert tone="danger" className="mx-5.5 mb-3">
        Centralized jobs failed to load: {error}
      </Alert>
    )
  );
}

/** What lies under it can be pressed all the same, or a click would be lost with each load. */
function LoadingNotice() {
  // What has come of a long list can be read already; its foot says that there is more.
  const isBusy = useStore(useJobs().page, (page) => page.remoteJobsBusy && !page.searched);
  return (
    useIsSlow(isBusy) && (
      <div
        role="status"
        className="pointer-events-none absolute inset-0 z-10 grid animate-appear place-items-center overflow-hidden bg-panel/70"
      >
        <div className="flex items-center gap-4 rounded-l bg-raised px-6 py-4.5 shadow-float">
          <Spinner className="size-6! text-accent" />
          <div>
            <p className="font-semibold">Loading jobs</p>
            <p className="text-muted text-xs">Fetching the current page from the backend.</p>
          </div>
        </div>
      </div>
    )
  );
}
