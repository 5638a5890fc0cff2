/** Jobs from and to CSV files. */

import { markJobsRead } from "#client/jobs/attention";
import {
  canonicalizeJobUrl,
  decodeCsv,
  downloadJobsCsv,
  ignoredCsvColumns,
  parseJobsCsv,
} from "#client/jobs/csv";
import { importLosses, importReport, type JobsImport, mergeImportedJobs } from "#client/jobs/csvImport";
import { saveToDownloads } from "#client/saveToDownloads";
import { CANCELLED_TEXT } from "#lib/backend/errors";
import { EMPTY_COLUMN_FILTERS } from "#lib/jobs/list/filters";
import { isJobOwnedByClient, normalizeJobRow } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { asText } from "#lib/values";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { askPerson } from "../../question";
import { clientId } from "../../session/session";
import { todayKeyInAppZone } from "../../settings/timeZone";
import { showFailure, showToast } from "../../toast";
import { beforeLeaving } from "../../workspace/leaving";
import { rememberWorkspace } from "../../workspace/phase";
import { jobAttention } from "../list/attention";
import { refreshJobs } from "../list/loading";
import { readWholeList } from "../list/wholeList";
import { createJobOnServer, fetchJobsByIds, saveEach, updateJobOnServer } from "../records/jobs";
import { rows } from "../records/workingCopies";
import { loadSelectedRows } from "./batch";
import { patchRowsLocally } from "./editing";

/** Of thousands of selected jobs, a message can't name all. */
const MOST_NAMED = 10;

export async function exportSelectedRowsCsv(): Promise<void> {
  try {
    const selected = await loadSelectedRows();
    if (selected.length === 0) {
      showToast("Check Batch on at least one row to export CSV.", "error");
      return;
    }
    const { written, skipped } = downloadJobsCsv(selected, todayKeyInAppZone(), ({ name, text, type }) =>
      saveToDownloads(new Blob([text], { type }), name),
    );
    const names = skipped.map((row) => row.jobTitle?.trim() || row.companyName?.trim() || "Untitled job");
    const more = names.length > MOST_NAMED ? ` and ${names.length - MOST_NAMED} more` : "";
    const named = `${names.slice(0, MOST_NAMED).join(", ")}${more}`;
    const rest = named && ` Left out for lack of a link or a description: ${named}.`;
    showToast(`Exported ${written.length} selected row(s).${rest}`, written.length > 0 ? "success" : "error");
  } catch (error) {
    showFailure(error, "Could not load selected jobs for CSV export.");
  }
}

// Importing

/** The jobs that stand in the file too. They are looked for among all jobs, not among those in sight. */
async function fetchKnownJobs(incoming: readonly JobRow[]): Promise<JobRow[]> {
  const links = new Set(incoming.map(({ url }) => canonicalizeJobUrl(url)));
  const ids = new Set<string>();
  const allJobs = { profileId: "", searchQuery: "", columnFilters: EMPTY_COLUMN_FILTERS };
  await readWholeList({ ...allJobs, details: "none" }, ({ jobs = [] }) => {
    for (const { id, url } of jobs) if (links.has(canonicalizeJobUrl(asText(url)))) ids.add(id);
  });
  const replies = await fetchJobsByIds([...ids]);
  return replies.flatMap(({ jobs = [] }) => jobs.map((job) => normalizeJobRow(job)));
}

/** First all questions are asked, then their answers are used. */
async function mergeWithQuestions(known: JobRow[], incoming: JobRow[]): Promise<JobsImport> {
  const isSameWorkspace = rememberWorkspace();
  const questions = new Map<JobRow, { text: string; answer: boolean }>();
  const merge = () =>
    mergeImportedJobs(known, incoming, {
      today: todayKeyInAppZone(),
      nowMs: outside.now(),
      mayUpdate: (row) => isJobOwnedByClient(row, clientId.get()),
      confirmUpdate(text, existing) {
        const question = questions.get(existing) ?? { text, answer: false };
        questions.set(existing, question);
        return question.answer;
      },
    });
  merge();
  for (const question of questions.values()) {
    const [title = "", ...text] = question.text.split("\n");
    question.answer = await askPerson({ title, text: text.join("\n"), confirmLabel: "Update" });
    if (!isSameWorkspace()) throw new Error(CANCELLED_TEXT);
  }
  return merge();
}

/** The server does not read the descriptions: a file may hold hundreds. */
async function persistImportedRows(
  { added, updated }: JobsImport,
  profileId: string,
): Promise<{ saved: number; failed: number }> {
  const options = { skipJdAnalysis: true };
  const created: string[] = [];
  const create = async (row: JobRow) => {
    const { id } = await createJobOnServer(row, options);
    created.push(id);
  };
  const update = ({ id, jobTitle, jobDescription, createdAt }: JobRow) =>
    updateJobOnServer(id, { jobTitle, jobDescription, createdAt }, options);
  const saves = [...added.map((row) => () => create(row)), ...updated.map((row) => () => update(row))];
  const outcomes = await saveEach(saves, (save) => save());
  patchRowsLocally(created, { includeInBatch: true });
  // Whoever brings them knows them.
  jobAttention.set((state) => markJobsRead(state, created, profileId));
  const saved = outcomes.filter(({ status }) => status === "fulfilled").length;
  return { saved, failed: outcomes.length - saved };
}

/** Until the list is loaded again. */
function showUnsaved(added: readonly JobRow[]): void {
  rows.set((shown) => [...added, ...shown]);
  patchRowsLocally(
    added.map(({ id }) => id),
    { includeInBatch: true },
  );
}

const UNREADABLE = "Could not import CSV. Check headers and quoting.";

async function readFile(file: File): Promise<{ incoming: JobRow[]; ignored: string[] } | null> {
  try {
    const text = decodeCsv(await file.arrayBuffer(), globalThis.navigator?.language ?? "en");
    return { incoming: parseJobsCsv(text, todayKeyInAppZone()), ignored: ignoredCsvColumns(text) };
  } catch {
    showToast(UNREADABLE, "error");
    return null;
  }
}

export async function importCsv(file: File): Promise<void> {
  const profileId = activeProfileId.get();
  const read = await readFile(file);
  if (!read) return;
  const { incoming, ignored } = read;
  try {
    const merged = await mergeWithQuestions(await fetchKnownJobs(incoming), incoming);
    const saving = persistImportedRows(merged, profileId);
    // Else the rest of the file would go into the next group.
    const server = await saving.finally(beforeLeaving(() => saving));
    // What is saved comes into the list by itself.
    if (server.saved > 0) refreshJobs();
    else showUnsaved(merged.added);
    const { text, variant } = importReport(merged.counts, incoming.length, server);
    const losses = importLosses(ignored, merged.added);
    showToast(`${text} ${losses}`.trim(), losses ? "info" : variant);
  } catch (error) {
    showFailure(error, UNREADABLE);
  }
}
