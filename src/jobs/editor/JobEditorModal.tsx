import { CheckCircle2, Circle, Download } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import {
  Button,
  CompanyAutocomplete,
  ConfirmDialog,
  classNames,
  Dialog,
  Field,
  isEnter,
  JobLocationRegionSelect,
  Spinner,
  TextArea,
  TextInput,
  useKeptForm,
  useStore,
} from "../../kit";
import { roleLabelFromText } from "../../lib/jobs/posting/postingText";
import { dedupeCaseInsensitive, isJobOwnedByClient } from "../../lib/jobs/rows";
import type { JobRow } from "../../lib/records/jobs";
import { useJobs } from "../context";
import type { JobEditorProgressStage, JobEditorValues } from "../jobsInputs";
import { fetchFailureText, fetchJobPostingText } from "./fetchPosting";
import { TagField } from "./TagField";

/** Writes a job down, or changes one. It starts from the job as it was when it was opened. */
export function JobEditorModal() {
  const job = useStore(useJobs().editor, (state) => state.job);
  return job && <JobForm key={job.id} job={job} />;
}

type Draft = Required<JobEditorValues>;

function draftOf(job: JobRow): Draft {
  return {
    url: job.url,
    jobTitle: job.jobTitle ?? "",
    companyName: job.companyName ?? "",
    companyDomain: job.companyDomain ?? "",
    tags: job.tags ?? [],
    jobLocations: job.jobLocations.length > 0 ? job.jobLocations : ["US"],
    jobDescription: job.jobDescription,
  };
}

const sameDraft = (a: Draft, b: Draft) => JSON.stringify(a) === JSON.stringify(b);

/** What was left empty is not there; a description is kept as it was pasted. */
function editedValues({ url, tags, jobLocations, jobDescription, ...texts }: Draft): JobEditorValues {
  return {
    url: url.trim(),
    jobTitle: texts.jobTitle.trim() || undefined,
    companyName: texts.companyName.trim() || undefined,
    companyDomain: texts.companyDomain.trim() || undefined,
    tags: dedupeCaseInsensitive(tags),
    jobLocations,
    jobDescription,
  };
}

/** What cannot be changed does not look as if it could. */
const FIXED_CLASS = "read-only:border-line read-only:bg-transparent";

function JobForm({ job }: { job: JobRow }) {
  const { editor, workspace, rows } = useJobs();
  const { serverUrl, clientId } = useStore(workspace);
  const availableTags = useStore(rows, (state) => state.availableTags);
  const { isNew, isSaving, progressStages } = useStore(editor);
  const kept = useKeptForm(isNew ? "job" : `job ${job.id}`, () => draftOf(job));
  const { fields: draft, setFields: setDraft } = kept;
  const change = (changes: Partial<Draft>) => setDraft((current) => ({ ...current, ...changes }));
  const posting = useFetchedPosting(draft, change);
  const [isLeaving, setLeaving] = useState(false);
  // Escape is soon pressed once too often, and a posting took its time to write down.
  const leave = () => (sameDraft(draft, kept.base) ? editor.close() : setLeaving(true));

  const readOnlyContent = !isNew && !isJobOwnedByClient(job, clientId);
  const savingLabel = isNew ? "Submitting…" : "Saving…";
  const saveLabel = readOnlyContent ? "Save tags" : "Save row";
  const title = isNew ? "Add job" : readOnlyContent ? "View job" : "Edit job";

  return (
    <Dialog
      open
      title={title}
      description={
        readOnlyContent &&
        "Core job fields are read-only for shared jobs. Tags can still be updated and synced."
      }
      onClose={isSaving ? undefined : leave}
      keepsOnPress
      onSubmit={() => editor.saveJob(editedValues(draft), editedValues(kept.base))}
      className="w-190"
      actions={
        <>
          {isSaving && <SavingProgress heading={savingLabel} stages={progressStages} />}
          <Button kind="quiet" disabled={isSaving} onClick={editor.close}>
            Cancel
          </Button>
          <Button type="submit" kind="primary" busy={isSaving}>
            {isSaving ? savingLabel : saveLabel}
          </Button>
        </>
      }
    >
      <ConfirmDialog
        open={isLeaving}
        title="Close without saving?"
        confirmLabel="Discard changes"
        cancelLabel="Keep editing"
        danger
        onConfirm={editor.close}
        onCancel={() => setLeaving(false)}
      >
        What you have changed here will be lost.
      </ConfirmDialog>
      <div className="grid gap-4 sm:grid-cols-2">
        <div className="sm:col-span-2">
          <Field label={readOnlyContent ? "Job URL" : "Job URL (same row; edit to try another link)"}>
            <TextInput
              data-autofocus={isNew || undefined}
              value={draft.url}
              placeholder="https://…"
              readOnly={readOnlyContent}
              spellCheck={false}
              onChange={(event) => change({ url: event.target.value })}
              onKeyDown={(event) => {
                // A link that was just pasted wants to be read, not to be saved alone.
                if (!isEnter(event) || readOnlyContent || draft.jobDescription.trim()) return;
                event.preventDefault();
                void posting.fetchJobTextIntoEditor();
              }}
              className={classNames("font-mono", FIXED_CLASS)}
            />
          </Field>
          <div className="mt-2 flex items-center gap-3">
            <Button
              size="s"
              icon={<Download />}
              busy={posting.isFetching}
              disabled={readOnlyContent}
              onClick={posting.fetchJobTextIntoEditor}
            >
              Fetch from URL
            </Button>
            <p role="status" className="min-w-0 flex-1 text-warning text-xs">
              {posting.message}
            </p>
          </div>
        </div>
        <Field label="Target role label (table & search)">
          <TextInput
            value={draft.jobTitle}
            placeholder="Filled when you fetch from URL - edit if needed"
            readOnly={readOnlyContent}
            className={FIXED_CLASS}
            onChange={(event) => change({ jobTitle: event.target.value })}
          />
        </Field>
        <Field label="Company name">
          {readOnlyContent ? (
            <TextInput readOnly value={draft.companyName} className={FIXED_CLASS} />
          ) : (
            <CompanyAutocomplete
              value={draft.companyName}
              domain={draft.companyDomain}
              serverUrl={serverUrl}
              placeholder="Company"
              onChange={(companyName, companyDomain = "") => change({ companyName, companyDomain })}
            />
          )}
        </Field>
        <TagField tags={draft.tags} availableTags={availableTags} onChange={(tags) => change({ tags })} />
        <div>
          <p className="mb-2 font-[520] text-muted text-s">Regions</p>
          <JobLocationRegionSelect
            value={draft.jobLocations}
            disabled={readOnlyContent}
            showsCodes
            ariaLabel="Regions"
            onChange={(jobLocations) => change({ jobLocations })}
          />
        </div>
        <div className="sm:col-span-2">
          <Field label="Job description (edit or paste)">
            <TextArea
              rows={14}
              value={draft.jobDescription}
              placeholder="Paste the full job posting here, or use Fetch from URL…"
              readOnly={readOnlyContent}
              onChange={(event) => change({ jobDescription: event.target.value })}
              className={classNames("max-h-100 min-h-70", FIXED_CLASS)}
            />
          </Field>
        </div>
      </div>
    </Dialog>
  );
}

const FETCHED_FIELDS = ["jobDescription", "jobTitle"] as const satisfies (keyof Draft)[];

function useFetchedPosting(draft: Draft, change: (changes: Partial<Draft>) => void) {
  const newest = useRef(draft);
  useEffect(() => {
    newest.current = draft;
  }, [draft]);
  const [isFetching, setFetching] = useState(false);
  const [message, setMessage] = useState("");

  const fetchJobTextIntoEditor = async () => {
    if (isFetching) return;
    if (!draft.url.trim()) {
      setMessage("Enter a job URL above, or paste the description below.");
      return;
    }
    setFetching(true);
    setMessage("");
    try {
      const jobDescription = await fetchJobPostingText(draft.url);
      const fetched = { jobDescription, jobTitle: roleLabelFromText(jobDescription) };
      // What was typed or pasted meanwhile is wanted more.
      const isUntouched = (field: keyof typeof fetched) => newest.current[field] === draft[field];
      const taken = FETCHED_FIELDS.filter((field) => fetched[field] && isUntouched(field));
      change(Object.fromEntries(taken.map((field) => [field, fetched[field]])));
      if (!isUntouched("jobDescription"))
        setMessage("Your own description stays. Fetch again to replace it.");
    } catch (error) {
      setMessage(fetchFailureText(error));
    }
    setFetching(false);
  };
  return { isFetching, message, fetchJobTextIntoEditor };
}

/** Where a save stands, beside its buttons. */
function SavingProgress({ heading, stages }: { heading: string; stages: readonly JobEditorProgressStage[] }) {
  const marks = {
    done: <CheckCircle2 className="text-success" />,
    active: <Spinner className="text-accent" />,
    waiting: <Circle className="text-faint" />,
    failed: <Circle className="text-faint" />,
  };
  return (
    <ul aria-label={heading} className="mr-auto flex items-center gap-4 text-muted text-xs">
      {stages.map(({ id, label, status }) => (
        <li key={id} className="flex items-center gap-2">
          {marks[status]}
          {label}
        </li>
      ))}
    </ul>
  );
}
