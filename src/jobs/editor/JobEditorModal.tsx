import { CheckCircle2, Circle, Download } from "lucide-react";
import { useEffect, useState } from "react";
import { type Draft, openDraft } from "#client/drafts";
import { latest } from "#client/latest";
import {
  Button,
  CompanyAutocomplete,
  classNames,
  DraftDialog,
  Field,
  isEnter,
  JobLocationRegionSelect,
  Spinner,
  TextArea,
  TextInput,
  useDraft,
  useStore,
} from "#kit";
import { roleLabelFromText } from "#lib/jobs/posting/postingText";
import { dedupeCaseInsensitive, isJobOwnedByClient } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { patchStore } from "#lib/store";
import type { Whole } from "#lib/values";
import { useJobs } from "../context";
import type { JobEditorProgressStage, JobEditorValues } from "../jobsInputs";
import { fetchFailureText, fetchJobPostingText } from "./fetchPosting";
import { TagField } from "./TagField";

/** Writes a job down, or changes one. It starts from the job as it was when it was opened. */
export function JobEditorModal() {
  const job = useStore(useJobs().editor, (state) => state.job);
  return job && <JobForm key={job.id} job={job} />;
}

type JobFields = Required<JobEditorValues>;

function fieldsOf(job: JobRow): JobFields {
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

/** What was left empty is not there; a description is kept as it was pasted. */
function editedValues({
  url,
  tags,
  jobLocations,
  jobDescription,
  ...texts
}: JobFields): Whole<JobEditorValues> {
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
const FIXED_CLASS = "enabled:read-only:border-line enabled:read-only:bg-transparent";

function JobForm({ job }: { job: JobRow }) {
  const { editor, workspace, rows } = useJobs();
  const { serverUrl, clientId } = useStore(workspace);
  const availableTags = useStore(rows, (state) => state.availableTags);
  const { isNew, isSaving, progressStages } = useStore(editor);
  const name = isNew ? "job" : `job ${job.id}`;
  const draft = useDraft(name, () => fieldsOf(job));
  const { fields } = draft;
  const change = (changes: Partial<JobFields>) => patchStore(draft, changes);
  const posting = useFetchedPosting(draft);
  const [isWaiting, setWaiting] = useState(false);
  const save = async () => {
    // Whoever saves while the posting is read wants its text, too.
    setWaiting(true);
    const isRead = (await posting.underWay) ?? true;
    setWaiting(false);
    if (!isRead) return;
    const saved = draft.get();
    const id = isNew ? draft.sentAs(job.id) : job.id;
    if (!(await editor.saveJob(editedValues(saved), editedValues(draft.base()), id))) return;
    draft.end(saved);
    // Whoever came back while a new job was saved may be writing the next one in the same form: only that stays.
    if (isNew) openDraft(name, fieldsOf(job));
  };

  const readOnlyContent = !isNew && !isJobOwnedByClient(job, clientId);
  const savingLabel = isNew ? "Submitting…" : "Saving…";
  const saveLabel = readOnlyContent ? "Save tags" : "Save row";
  const title = isNew ? "Add job" : readOnlyContent ? "View job" : "Edit job";

  return (
    <DraftDialog
      draft={draft}
      isSaving={isSaving}
      title={title}
      description={
        readOnlyContent &&
        "Core job fields are read-only for shared jobs. Tags can still be updated and synced."
      }
      onClose={editor.close}
      onSubmit={save}
      className="w-190"
      actions={
        <>
          {isSaving && <SavingProgress heading={savingLabel} stages={progressStages} />}
          <Button type="submit" kind="primary" busy={isSaving || isWaiting}>
            {isSaving ? savingLabel : saveLabel}
          </Button>
        </>
      }
    >
      {/* What came into a new job while it is saved would be the next one's. */}
      <fieldset disabled={isNew && isSaving} className="grid min-w-0 gap-4 sm:grid-cols-2">
        <div className="sm:col-span-2">
          <Field label={readOnlyContent ? "Job URL" : "Job URL (same row; edit to try another link)"}>
            <TextInput
              data-autofocus={isNew || undefined}
              value={fields.url}
              placeholder="https://…"
              readOnly={readOnlyContent}
              spellCheck={false}
              onChange={(event) => change({ url: event.target.value })}
              onKeyDown={(event) => {
                // A link that was just pasted wants to be read, not to be saved alone.
                if (!isEnter(event) || readOnlyContent || fields.jobDescription.trim()) return;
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
              busy={posting.underWay !== null}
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
            value={fields.jobTitle}
            placeholder="Filled when you fetch from URL - edit if needed"
            readOnly={readOnlyContent}
            className={FIXED_CLASS}
            onChange={(event) => change({ jobTitle: event.target.value })}
          />
        </Field>
        <Field label="Company name">
          {readOnlyContent ? (
            <TextInput readOnly value={fields.companyName} className={FIXED_CLASS} />
          ) : (
            <CompanyAutocomplete
              value={fields.companyName}
              domain={fields.companyDomain}
              serverUrl={serverUrl}
              placeholder="Company"
              onChange={(companyName, companyDomain = "") => change({ companyName, companyDomain })}
            />
          )}
        </Field>
        <TagField tags={fields.tags} availableTags={availableTags} onChange={(tags) => change({ tags })} />
        <div>
          <p className="mb-2 font-[520] text-muted text-s">Regions</p>
          <JobLocationRegionSelect
            value={fields.jobLocations}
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
              value={fields.jobDescription}
              placeholder="Paste the full job posting here, or use Fetch from URL…"
              readOnly={readOnlyContent}
              onChange={(event) => change({ jobDescription: event.target.value })}
              className={classNames("max-h-100 min-h-70", FIXED_CLASS)}
            />
          </Field>
        </div>
      </fieldset>
    </DraftDialog>
  );
}

const FETCHED_FIELDS = ["jobDescription", "jobTitle"] as const satisfies (keyof JobFields)[];

function useFetchedPosting(draft: Draft<JobFields>) {
  const [underWay, setUnderWay] = useState<Promise<boolean> | null>(null);
  const [message, setMessage] = useState("");
  // A posting that comes after the form has gone is no part of its draft.
  const [reading] = useState(latest);
  useEffect(() => reading.end, [reading]);

  const read = async () => {
    const signal = reading.begin();
    const before = draft.get();
    // What was typed or pasted meanwhile is wanted more.
    const isUntouched = (field: keyof JobFields) => draft.get()[field] === before[field];
    try {
      const jobDescription = await fetchJobPostingText(before.url);
      if (signal.aborted) return false;
      const fetched = { jobDescription, jobTitle: roleLabelFromText(jobDescription) };
      const taken = FETCHED_FIELDS.filter((field) => fetched[field] && isUntouched(field));
      if (!isUntouched("jobDescription"))
        setMessage("Your own description stays. Fetch again to replace it.");
      patchStore(draft, Object.fromEntries(taken.map((field) => [field, fetched[field]])));
      return true;
    } catch (error) {
      if (signal.aborted) return false;
      setMessage(fetchFailureText(error));
      const { url, jobDescription } = draft.get();
      // With another link, the description that the job had may be another posting's.
      const isOld = url !== draft.base().url && jobDescription === draft.base().jobDescription;
      return !isOld && jobDescription.trim() !== "";
    } finally {
      setUnderWay(null);
    }
  };

  return {
    /** Answers whether the job has its description then. Null while nothing is read. */
    underWay,
    message,
    fetchJobTextIntoEditor() {
      if (underWay) return;
      const hasUrl = draft.get().url.trim() !== "";
      setMessage(hasUrl ? "" : "Enter a job URL above, or paste the description below.");
      if (hasUrl) setUnderWay(read());
    },
  };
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
    <ul aria-label={heading} className="order-first mr-auto flex items-center gap-4 text-muted text-xs">
      {stages.map(({ id, label, status }) => (
        <li key={id} className="flex items-center gap-2">
          {marks[status]}
          {label}
        </li>
      ))}
    </ul>
  );
}
