/** Who applied: shown at once, and sent when the clicks on the same jobs have come to rest. */
import {
  isApplicationNotFoundError,
  isProfileNotFoundError,
  isRouteMissingError,
  isServerError,
} from "#client/jobs/refusals";
import { mapWithConcurrency } from "#lib/concurrency";
import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import { canUpdateApplicationStatus } from "#lib/profiles/access";
import { isFilledResult } from "#lib/resume/results";
import { derive, together } from "#lib/store";
import { asList, asRecord, ownEntry } from "#lib/values";
import { outside } from "../../outside";
import { activeProfile, activeProfileId, profiles } from "../../profiles/profiles";
import { resaveOwnedProfile } from "../../profiles/saving";
import { askWorkspace, connection, followServer } from "../../session/connection";
import { clientId, orgRole, workspaceIdentity } from "../../session/session";
import { showFailure, showToast } from "../../toast";
import { keepUnsaved, readUnsaved } from "../../unsaved";
import { rememberWorkspace } from "../../workspace/phase";
import { jobList } from "../list/jobList";
import { refreshJobs } from "../list/loading";
import { saveEach, withJobOnServer } from "../records/jobs";
import {
  saveApplicationOnServer,
  showApplied,
  updateApplicationOnServer,
  updateApplicationsAppliedOnServer,
  withApplied,
} from "../records/results";
import { resultsByRowAndProfile } from "../records/workingCopies";

export const applicationStatusAccess = derive([activeProfile, clientId, orgRole], canUpdateApplicationStatus);

// The click

const APPLIED_COMMIT_DEBOUNCE_MS = 400;

interface Change {
  rowIds: readonly string[];
  /** Of the click: another profile may be selected by the time it is sent. */
  profileId: string;
  /** Undefined clears the status. */
  applied: boolean | undefined;
  /** Counts the clicks. */
  click: number;
  /** Under this name the device keeps it until the server has answered. */
  keptAs: string;
  /** Where it is sent late: all that the server can have, unless somebody has changed it since. */
  before?: readonly unknown[];
}

let clicks = 0;
/** By job and profile: what was clicked before that is never sent again. */
const lastClicks = new Map<string, number>();

/** By the jobs and the profile that they are about. */
const waiting = new Map<string, Change & { cancel(): void }>();
const keyOf = ({ rowIds, profileId }: Change) => [profileId, ...rowIds.toSorted()].join();

const keptAs = () => `${workspaceIdentity.get()} applied`;

function noteClick(rowIds: readonly string[], profileId: string, applied: boolean | undefined): Change {
  const change = { rowIds, profileId, applied, click: ++clicks, keptAs: keptAs() };
  for (const id of rowIds) lastClicks.set(makeProgressKey(id, profileId), change.click);
  return change;
}

interface Kept {
  applied: boolean | null;
  before: readonly unknown[];
}

/** With every status that stood there while it waited: the server can have any of them. */
function keepClicked({ rowIds, profileId, applied, keptAs }: Change): void {
  const kept = readUnsaved(keptAs);
  const clicked = rowIds.map((id) => {
    const key = makeProgressKey(id, profileId);
    const replaced = ownEntry(resultsByRowAndProfile.get(), key)?.applied ?? null;
    const before = [...asList(asRecord(kept[key]).before), replaced];
    return [key, { applied: applied ?? null, before } satisfies Kept];
  });
  keepUnsaved(keptAs, { ...kept, ...Object.fromEntries(clicked) });
}

/** What was clicked on the same jobs since stays. */
function forgetAnswered({ keptAs, click }: Change): void {
  const kept = Object.entries(readUnsaved(keptAs));
  keepUnsaved(keptAs, Object.fromEntries(kept.filter(([key]) => lastClicks.get(key) !== click)));
}

/** Why the status stays as it is; null when it may change. */
function refusal({ rowIds, profileId, applied }: Omit<Change, "click" | "keptAs">): string | null {
  const results = resultsByRowAndProfile.get();
  const hasResult = (id: string) => isFilledResult(ownEntry(results, makeProgressKey(id, profileId)));
  if (applied && profileId && !rowIds.every(hasResult)) {
    return rowIds.length === 1
      ? "Generate or suggest a resume for this job before marking it applied."
      : "Generate or suggest resumes for the selected jobs before marking them applied.";
  }
  const profile = profiles.get().find(({ id }) => id === profileId);
  return canUpdateApplicationStatus(profile, clientId.get(), orgRole.get()).message;
}

/** A status is kept with a resume. The person is told of the jobs that have none. */
function rowsWithResume(rowIds: readonly string[], profileId: string): string[] {
  const results = resultsByRowAndProfile.get();
  const kept = rowIds.filter((id) => ownEntry(results, makeProgressKey(id, profileId)));
  const skipped = rowIds.length - kept.length;
  if (skipped === 1) showToast("Skipped 1 job because it has no resume for this profile.", "info");
  if (skipped > 1) showToast(`Skipped ${skipped} jobs because they have no resume for this profile.`, "info");
  return kept;
}

export function changeAppliedState(
  wantedIds: readonly string[],
  applied: boolean | undefined,
  profileId = activeProfileId.get(),
): void {
  if (wantedIds.length === 0) return;
  const reason = refusal({ rowIds: wantedIds, profileId, applied });
  if (reason) {
    showToast(reason, "info");
    return;
  }
  const rowIds = rowsWithResume(wantedIds, profileId);
  if (rowIds.length === 0) return;
  const change = noteClick(rowIds, profileId, applied);
  keepClicked(change);
  showApplied(rowIds, profileId, applied);
  sendSoon(change);
}

/** A later click on the same takes the earlier one's place. */
function sendSoon(change: Change): void {
  const key = keyOf(change);
  const isSameWorkspace = rememberWorkspace();
  waiting.get(key)?.cancel();
  const cancel = outside.after(APPLIED_COMMIT_DEBOUNCE_MS, () => {
    waiting.delete(key);
    if (isSameWorkspace()) void commitAppliedState(change);
  });
  waiting.set(key, { ...change, cancel });
}

/** For whoever is about to leave the workspace. */
export async function commitAppliedStatesNow(): Promise<void> {
  const changes = [...waiting.values()];
  waiting.clear();
  for (const { cancel } of changes) cancel();
  await Promise.all(changes.map((change) => commitAppliedState(change)));
}

/** What had no answer when the window, the session or the connection ended. */
async function sendKept(isLastTry: boolean): Promise<void> {
  const changes = Object.entries(readUnsaved(keptAs())).map(([key, clicked]) => {
    const { rowId = "", profileId = "" } = parseProgressKey(key) ?? {};
    const { applied, before } = clicked as Kept;
    return { ...noteClick([rowId], profileId, applied ?? undefined), before };
  });
  if (changes.length === 0) return;
  await saveEach(changes, (change) => commitAppliedState(change, isLastTry));
  refreshJobs();
}

/** Whether somebody has changed it since, here or elsewhere, or the resume is gone that it was about. */
async function isOvertaken({ rowIds: [jobId = ""], profileId, click, before }: Change): Promise<boolean> {
  if (!before) return false;
  try {
    const chip = { jobId, profileId };
    const { application } = await askWorkspace("GET /api/jobs/applications/:jobId/:profileId", chip);
    const isNewest = lastClicks.get(makeProgressKey(jobId, profileId)) === click;
    return !isNewest || !before.includes(application?.applied ?? null);
  } catch (error) {
    if (isApplicationNotFoundError(error)) return true;
    throw error;
  }
}

export function followAppliedStates(): () => void {
  return together(followServer(sendKept), commitAppliedStatesNow);
}

// The way to the server, which may lack a route, a profile or a result

async function commitAppliedState(change: Change, isLastTry = false): Promise<void> {
  const { rowIds, profileId, applied: status } = change;
  const applied = status ?? null;
  const isOne = rowIds.length === 1;
  const isSameWorkspace = rememberWorkspace();
  try {
    if (!(await isOvertaken(change))) {
      await (isOne ? updateOne(rowIds[0]!, profileId, applied) : updateMany(rowIds, profileId, applied));
    }
  } catch (error) {
    // The device has it until the server is back, or whoever has to sign in again.
    if (!isSameWorkspace() || (connection.get().isLost && !isLastTry)) return;
    forgetAnswered(change);
    const what = isOne ? "Application status" : "Some application statuses";
    showFailure(error, `${what} could not be updated. Try again.`);
    refreshJobs();
    return;
  }
  forgetAnswered(change);
  const { columnFilters, sort } = jobList.get();
  if (columnFilters.applied || sort.key === "applied") refreshJobs();
}

/** Tries once more after the server has got its profile back. */
async function withProfile<Result>(profileId: string, send: () => Promise<Result>): Promise<Result> {
  try {
    return await send();
  } catch (error) {
    if (!isProfileNotFoundError(error)) throw error;
    await resaveOwnedProfile(profileId);
    return send();
  }
}

async function updateOne(rowId: string, profileId: string, applied: boolean | null): Promise<void> {
  try {
    await withProfile(profileId, () => updateApplicationOnServer(rowId, profileId, { applied }));
  } catch (error) {
    if (!isApplicationNotFoundError(error)) throw error;
    await saveWhole(rowId, profileId, applied);
  }
}

/** Without a result there is nothing that the status could be kept with. */
async function saveWhole(rowId: string, profileId: string, applied: boolean | null): Promise<void> {
  const held = ownEntry(resultsByRowAndProfile.get(), makeProgressKey(rowId, profileId));
  if (!held) return;
  const save = () =>
    withProfile(profileId, () =>
      saveApplicationOnServer(rowId, profileId, withApplied(held, applied), { before: held }),
    );
  await withJobOnServer(rowId, save);
}

const UPDATES_AT_ONCE = 8;

async function updateMany(
  rowIds: readonly string[],
  profileId: string,
  applied: boolean | null,
): Promise<void> {
  const done = await updateTogether(rowIds, profileId, applied);
  const others = rowIds.filter((id) => !done.includes(id));
  const failures = await mapWithConcurrency(others, UPDATES_AT_ONCE, (id) =>
    updateOne(id, profileId, applied).then(
      () => null,
      (error) => ({ error }),
    ),
  );
  const first = failures.find(Boolean);
  if (first) throw first.error;
}

/** Answers the jobs that this took care of: none on a server that cannot change many at once. */
async function updateTogether(
  rowIds: readonly string[],
  profileId: string,
  applied: boolean | null,
): Promise<string[]> {
  try {
    return await withProfile(profileId, () =>
      updateApplicationsAppliedOnServer([...rowIds], applied, profileId),
    );
  } catch (error) {
    if (isRouteMissingError(error) || isServerError(error)) return [];
    throw error;
  }
}
