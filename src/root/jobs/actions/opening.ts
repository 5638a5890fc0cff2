/** The way to a single job: into the editor, or from another view into the list. */
import { clearJobNew, clearJobPendingNew, markJobDescriptionOpened } from "#client/jobs/attention";
import { latest } from "#client/latest";
import { canOpenJobsForProfile } from "#lib/profiles/access";
import { onChange, patchStore, together } from "#lib/store";
import { shownView } from "../../navigation/navigation";
import { switchTabWithFly } from "../../navigation/switchView";
import { activeProfileId, profiles, turnToProfile } from "../../profiles/profiles";
import { clientId } from "../../session/session";
import { showFailure, showToast } from "../../toast";
import { jobAttention } from "../list/attention";
import { jobList, resetJobListFilters } from "../list/jobList";
import { loadJobRowDetail } from "../records/jobs";
import { findRow, kestrovaFocusedJobId } from "../records/workingCopies";
import { closeJobEditor, jobEditor, openJobEditor } from "./editor";

function noteOpening(id: string): void {
  const profileId = activeProfileId.get();
  jobAttention.set((state) => {
    const seen = profileId ? markJobDescriptionOpened(clearJobNew(state, id), id, profileId) : state;
    return clearJobPendingNew(seen, id);
  });
}

/** Of the one job that is being loaded for the editor. */
const opening = latest();

const NOT_FOUND = "Could not find that job in Kestrova.";

/** Opens the job in the editor, also one that is not in the list as it stands. Null closes the editor. */
export async function openJobRow(id: string | null): Promise<void> {
  const signal = opening.begin();
  if (!id) {
    closeJobEditor();
    return;
  }
  noteOpening(id);
  try {
    const held = findRow(id);
    const row = held && held.detailsLoaded !== false ? held : await loadJobRowDetail(id);
    if (signal.aborted) return;
    if (row) openJobEditor(row);
    else showToast(NOT_FOUND, "error");
  } catch (error) {
    showFailure(error, "Could not load this job.");
  }
}

/** Shows the job alone in the list, for the profile that it is about, and opens it. */
export async function openJobInKestrova(jobId: string, profileId = ""): Promise<void> {
  const id = jobId.trim();
  if (!id) return;
  const profile = profiles.get().find((known) => known.id === profileId);
  if (profile && !canOpenJobsForProfile(profile, clientId.get())) {
    showToast("Kestrova access was not shared for this profile. Calendar view only.", "info");
    return;
  }
  switchTabWithFly("jobs");
  kestrovaFocusedJobId.set(id);
  if (profile) turnToProfile(profileId);
  resetJobListFilters();
  patchStore(jobList, { page: 1 });
  const isWanted = () => kestrovaFocusedJobId.get() === id;
  try {
    const row = await loadJobRowDetail(id);
    if (!isWanted()) return;
    if (row) {
      await openJobRow(id);
      return;
    }
    clearJobFocus();
    showToast(NOT_FOUND, "error");
  } catch (error) {
    if (!isWanted()) return;
    clearJobFocus();
    showFailure(error, "Could not open that job in Kestrova.");
  }
}

export function clearJobFocus(): void {
  kestrovaFocusedJobId.set(null);
}

/** Whoever leaves the list finds all jobs again. */
export function followJobFocus(): () => void {
  return together(
    // One that comes late takes nobody away from what they are writing by then.
    onChange(jobEditor, opening.end),
    onChange(shownView, (view) => {
      if (view === "jobs") return;
      opening.end();
      clearJobFocus();
    }),
  );
}
