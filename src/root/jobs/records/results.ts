/** The results of the jobs, one for each job and profile, as the server keeps them. */
import {
  type DocumentFile,
  deleteApplication,
  downloadApplicationDocument,
  fetchApplication,
  saveApplication,
  saveApplicationDocumentCopy,
  updateApplication,
  updateApplicationsApplied,
} from "../../../lib/backend/requests/jobs";
import { makeProgressKey, parseProgressKey } from "../../../lib/jobs/rows";
import type { ApplicationResult } from "../../../lib/records/applications";
import { EMPTY_RESUME } from "../../../lib/resume/content";
import { mergeApplicationResult, normalizeApplicationResult } from "../../../lib/resume/results";
import { sameShallow } from "../../../lib/store";
import { asList, asRecord, isFiniteNumber, trimmedText } from "../../../lib/values";
import { askWorkspace } from "../../session/connection";
import { workspaceStore } from "../../stores";
import { changeResults, resultsByRowAndProfile, unlessChanged } from "./workingCopies";

/**
 * The server's record as it stands, so that what was cleared there is cleared here. Only a resume and answers that are
 * known already stay where it comes without them.
 */
function readResult(
  application: unknown,
  known: ApplicationResult | undefined,
  sent?: ApplicationResult,
): ApplicationResult {
  const { resumeJson = EMPTY_RESUME, applicationQuestions } = known ?? {};
  return mergeApplicationResult(
    { resumeJson, applicationQuestions },
    sent,
    normalizeApplicationResult(application),
  );
}

/** Counts the changes of single results, and notes which of them was each chip's last. */
let changeCount = 0;
const lastChanges = workspaceStore(() => new Map<string, number>());

/** To be taken when a list is asked for: its answer may not know of what changes from then on. */
export const resultsVersion = () => changeCount;

/** Takes over all results of these jobs: one that is missing among them is gone, unless it is newer than they are. */
export function takeApplications(rowIds: readonly string[], applications: unknown, version: number): void {
  const asked = new Set(rowIds);
  const isNewer = (key: string) => (lastChanges.get().get(key) ?? 0) > version;
  const sent = asList(applications).flatMap((application) => {
    const { jobId, profileId } = asRecord(application);
    const isWanted = asked.has(trimmedText(jobId)) && trimmedText(profileId);
    return isWanted ? [{ key: makeProgressKey(String(jobId), String(profileId)), application }] : [];
  });
  changeResults((known) => {
    const others = Object.entries(known).filter(
      ([key]) => isNewer(key) || !asked.has(parseProgressKey(key)?.rowId ?? ""),
    );
    const taken = sent
      .filter(({ key }) => !isNewer(key))
      .map(({ key, application }) => {
        const result = readResult(application, known[key]);
        return [key, unlessChanged(result, known[key])] as const;
      });
    const next = Object.fromEntries([...others, ...taken]);
    return sameShallow(next, known) ? known : next;
  }, rowIds);
}

export function takeResult(
  rowId: string,
  profileId: string,
  read: (known?: ApplicationResult) => ApplicationResult,
) {
  const key = makeProgressKey(rowId, profileId);
  lastChanges.get().set(key, ++changeCount);
  changeResults((known) => ({ ...known, [key]: unlessChanged(read(known[key]), known[key]) }), [rowId]);
  return resultsByRowAndProfile.get()[key];
}

export function forgetResult(rowId: string, profileId: string): void {
  const key = makeProgressKey(rowId, profileId);
  lastChanges.get().set(key, ++changeCount);
  changeResults(({ [key]: _removed, ...others }) => others, [rowId]);
}

// Reading and saving one

export async function loadApplicationFromServer(
  rowId: string,
  profileId: string,
): Promise<ApplicationResult> {
  const { application } = await askWorkspace((...target) => fetchApplication(...target, rowId, profileId));
  return takeResult(rowId, profileId, (known) => readResult(application, known));
}

/** Older servers stumble over how the resume is printed, and say so in these words. */
function isRenderConfigRejection(error: unknown): boolean {
  const message = error instanceof Error ? error.message : String(error);
  return message.includes("replace") && message.includes("undefined");
}

async function save(
  rowId: string,
  profileId: string,
  result: ApplicationResult,
  send: (target: [string, string], result: ApplicationResult) => Promise<{ application?: unknown }>,
): Promise<ApplicationResult> {
  const { application } = await askWorkspace(async (...target) => {
    try {
      return await send(target, result);
    } catch (error) {
      if (!result.renderConfig || !isRenderConfigRejection(error)) throw error;
      const { renderConfig, ...withoutRenderConfig } = result;
      return send(target, withoutRenderConfig);
    }
  });
  return takeResult(rowId, profileId, (known) => readResult(application, known, result));
}

export function saveApplicationOnServer(rowId: string, profileId: string, result: ApplicationResult) {
  return save(rowId, profileId, result, (target, sent) => saveApplication(...target, rowId, profileId, sent));
}

export function saveApplicationDocumentOnServer(
  rowId: string,
  profileId: string,
  document: DocumentFile,
  result: ApplicationResult,
) {
  return save(rowId, profileId, result, (target, sent) =>
    saveApplicationDocumentCopy(...target, rowId, profileId, document, sent),
  );
}

export function loadApplicationDocumentFromServer(rowId: string, profileId: string) {
  return askWorkspace((...target) => downloadApplicationDocument(...target, rowId, profileId));
}

export async function deleteApplicationOnServer(rowId: string, profileId: string): Promise<void> {
  await askWorkspace((...target) => deleteApplication(...target, rowId, profileId));
  forgetResult(rowId, profileId);
}

// Who applied

/** Undefined and null clear the status. */
export type AppliedStatus = boolean | null | undefined;

export function withApplied(result: ApplicationResult, status: AppliedStatus): ApplicationResult {
  const { applied, appliedAt, ...rest } = result;
  if (typeof status !== "boolean") return rest;
  return { ...rest, applied: status, ...(status && isFiniteNumber(appliedAt) && { appliedAt }) };
}

/** The status that was sent holds, whatever the reply says of it. */
function mergeAppliedResult(
  known: ApplicationResult | undefined,
  application: unknown,
  status: AppliedStatus,
): ApplicationResult {
  return withApplied(readResult(application, known), status);
}

export async function updateApplicationOnServer(
  rowId: string,
  profileId: string,
  patch: { applied: boolean | null },
): Promise<ApplicationResult> {
  const { application } = await askWorkspace((...target) =>
    updateApplication(...target, rowId, profileId, patch),
  );
  return takeResult(rowId, profileId, (known) => mergeAppliedResult(known, application, patch.applied));
}

/** Answers the rows that the server changed. */
export async function updateApplicationsAppliedOnServer(
  rowIds: string[],
  applied: boolean | null,
  profileId: string,
): Promise<string[]> {
  const { applications } = await askWorkspace((...target) =>
    updateApplicationsApplied(...target, rowIds, { applied }, profileId),
  );
  const changed = asList(applications).map(asRecord);
  for (const application of changed) {
    takeResult(String(application.jobId), String(application.profileId), (known) =>
      mergeAppliedResult(known, application, applied),
    );
  }
  return changed.filter((one) => one.profileId === profileId).map(({ jobId }) => String(jobId));
}
