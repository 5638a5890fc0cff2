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
import { derive } from "#lib/store";
import { ownEntry } from "#lib/values";
import { activeProfile, activeProfileId, profiles } from "../../profiles/profiles";
import { resaveOwnedProfile } from "../../profiles/saving";
import { askWorkspace } from "../../session/connection";
import { clientId, orgRole } from "../../session/session";
import { showFailure, showToast } from "../../toast";
import { jobList } from "../list/jobList";
import { refreshJobs, refreshJobsSoon } from "../list/loading";
import type { Clicked } from "../records/clicks";
import { withJobOnServer } from "../records/jobs";
import {
  type AppliedClick,
  appliedClicks,
  saveApplicationOnServer,
  showApplied,
  updateApplicationOnServer,
  updateApplicationsAppliedOnServer,
  withApplied,
} from "../records/results";
import { resultsByRowAndProfile } from "../records/workingCopies";

export const applicationStatusAccess = derive([activeProfile, clientId, orgRole], canUpdateApplicationStatus);

// The click

/** Why the status stays as it is; null when it may change. */
function refusal(rowIds: readonly string[], profileId: string, applied: boolean | undefined): string | null {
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
  const reason = refusal(wantedIds, profileId, applied);
  if (reason) {
    showToast(reason, "info");
    return;
  }
  const rowIds = rowsWithResume(wantedIds, profileId);
  if (rowIds.length === 0) return;
  const results = resultsByRowAndProfile.get();
  const clicks = rowIds.map((id) => {
    const key = makeProgressKey(id, profileId);
    const earlier = appliedClicks.of(key).at(-1)?.before ?? [];
    const before = [...earlier, ownEntry(results, key)?.applied ?? null];
    return [key, { applied: applied ?? null, before }] as const;
  });
  appliedClicks.add(clicks);
  showApplied(rowIds, profileId, applied);
}

/** For whoever is about to leave the workspace. */
export const commitAppliedStatesNow = appliedClicks.sendNow;

export const followAppliedStates = (): (() => void) =>
  appliedClicks.follow({
    send: commitAppliedStates,
    giveUp(error, { length }) {
      const what = length === 1 ? "Application status" : "Some application statuses";
      showFailure(error, `${what} could not be updated. Try again.`);
      refreshJobs();
    },
  });

// The way to the server, which may lack a route, a profile or a result

/** All of one profile, and all to the same status. */
async function commitAppliedStates(
  clicked: readonly Clicked<AppliedClick>[],
  isLate: boolean,
): Promise<void> {
  const [[key, status]] = clicked as [Clicked<AppliedClick>];
  const { profileId = "" } = parseProgressKey(key) ?? {};
  const rowIds = clicked.map(([one]) => parseProgressKey(one)?.rowId ?? "");
  const isOvertaken = isLate && (await isChangedSince(rowIds[0]!, profileId, status));
  if (!isOvertaken) {
    await (clicked.length === 1
      ? updateOne(rowIds[0]!, profileId, status.applied)
      : updateMany(rowIds, profileId, status.applied));
  }
  const { columnFilters, sort } = jobList.get();
  // What is late comes one by one, and makes one load.
  const refresh = isLate ? refreshJobsSoon : refreshJobs;
  if (isOvertaken || columnFilters.applied || sort.key === "applied") refresh();
}

/** Whether somebody has changed it since, or the resume is gone that it was about. */
async function isChangedSince(jobId: string, profileId: string, { before }: AppliedClick): Promise<boolean> {
  try {
    const chip = { jobId, profileId };
    const { application } = await askWorkspace("GET /api/jobs/applications/:jobId/:profileId", chip);
    return !before.includes(application?.applied ?? null);
  } catch (error) {
    if (isApplicationNotFoundError(error)) return true;
    throw error;
  }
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
