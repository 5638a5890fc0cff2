/** The results of the jobs, one for each job and profile, as the server keeps them. */

import { downloadFile } from "#client/backend/callServer";
import { bytesToBase64 } from "#client/base64";
import type { Replace } from "#lib/api/kinds";
import { hasCode } from "#lib/backend/errors";
import { mapWithConcurrency, piecesOf } from "#lib/concurrency";
import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult, DocumentFile } from "#lib/records/applications";
import { EMPTY_RESUME } from "#lib/resume/content";
import { mergeApplicationResult, normalizeApplicationResult } from "#lib/resume/results";
import { sameShallow } from "#lib/store";
import { asList, asRecord, isFiniteNumber, trimmedText } from "#lib/values";
import { askWorkspace, inWorkspace } from "../../session/connection";
import { workspaceStore } from "../../stores";
import { createClickQueue } from "./clicks";
import { changeResults, resultsByRowAndProfile, unlessChanged } from "./workingCopies";

const APPLIED_COMMIT_DEBOUNCE_MS = 400;

export interface AppliedClick {
  /** Null clears it. */
  applied: boolean | null;
  /** All that the server can have, unless somebody has changed it since. */
  before: readonly unknown[];
}

/** Who applied. One request takes all of one profile that get the same status. */
export const appliedClicks = createClickQueue<AppliedClick>("applied", {
  settleMs: APPLIED_COMMIT_DEBOUNCE_MS,
  requestOf: (key, { applied }) => `${applied} ${parseProgressKey(key)?.profileId}`,
});

/** Until the server has answered, the last click holds, whatever it says of the status. */
function asClicked(key: string, result: ApplicationResult): ApplicationResult {
  const click = appliedClicks.of(key).at(-1);
  return click ? withApplied(result, click.applied) : result;
}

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

/** As the server last sent them with a list. A result that comes again as it was need not be read again. */
const sentTexts = workspaceStore(() => new Map<string, string>());

/** What was asked for before says nothing about this chip. */
export function noteChange(key: string): void {
  lastChanges.get().set(key, ++changeCount);
  sentTexts.get().delete(key);
}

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
        const text = JSON.stringify(application);
        if (known[key] && sentTexts.get().get(key) === text) return [key, known[key]] as const;
        const result = readResult(application, known[key]);
        const shown = asClicked(key, result);
        if (shown === result) sentTexts.get().set(key, text);
        return [key, unlessChanged(shown, known[key])] as const;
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
  noteChange(key);
  changeResults(
    (known) => ({ ...known, [key]: unlessChanged(asClicked(key, read(known[key])), known[key]) }),
    [rowId],
  );
  return resultsByRowAndProfile.get()[key]!;
}

export function forgetResult(rowId: string, profileId: string): void {
  const key = makeProgressKey(rowId, profileId);
  noteChange(key);
  changeResults(({ [key]: _removed, ...others }) => others, [rowId]);
}

// Reading and saving one

export async function loadApplicationFromServer(
  rowId: string,
  profileId: string,
): Promise<ApplicationResult> {
  const chip = { jobId: rowId, profileId };
  const { application } = await askWorkspace("GET /api/jobs/applications/:jobId/:profileId", chip);
  return takeResult(rowId, profileId, (known) => readResult(application, known));
}

/** What cannot be loaded now comes with the next load of the list. */
export async function showStoredResult(rowId: string, profileId: string): Promise<void> {
  await loadApplicationFromServer(rowId, profileId).catch(() => {});
}

/** A server that stumbles over how the resume is printed says so in these words. */
function isRenderConfigRejection(error: unknown): boolean {
  const message = error instanceof Error ? error.message : String(error);
  return message.includes("replace") && message.includes("undefined");
}

async function save(
  rowId: string,
  profileId: string,
  result: ApplicationResult,
  send: (result: ApplicationResult) => Promise<{ application?: unknown }>,
): Promise<ApplicationResult> {
  const { application } = await send(result).catch((error) => {
    if (hasCode(error, "JOBS_APPLICATION_REMOVED")) forgetResult(rowId, profileId);
    if (!result.renderConfig || !isRenderConfigRejection(error)) throw error;
    const { renderConfig, ...withoutRenderConfig } = result;
    return send(withoutRenderConfig);
  });
  return takeResult(rowId, profileId, (known) => readResult(application, known, result));
}

/** What the person knew the chip to hold, undefined for nothing, and what of others they replace. */
export interface Knowing {
  before: ApplicationResult | undefined;
  replace?: Replace;
}

/** Whether somebody applied has its own request: what this window knows of it travels as known, not as changed. */
function basedOn({ before, replace }: Knowing, { applied }: ApplicationResult) {
  if (!before) return { base: { result: null }, replace };
  const { resumeJson, applicationQuestions, generatedAt } = before;
  return { base: { result: { resumeJson, applicationQuestions, generatedAt, applied } }, replace };
}

export function saveApplicationOnServer(
  rowId: string,
  profileId: string,
  result: ApplicationResult,
  knowing: Knowing,
) {
  const chip = { jobId: rowId, profileId };
  return save(rowId, profileId, result, (sent) =>
    askWorkspace("PUT /api/jobs/applications", {
      body: { ...chip, result: sent, ...basedOn(knowing, sent) },
    }),
  );
}

/** A preset's document is on the server already, so its id stands for it. */
export function saveApplicationDocumentOnServer(
  rowId: string,
  profileId: string,
  { data, ...document }: DocumentFile,
  result: ApplicationResult,
  knowing: Knowing,
) {
  const chip = { jobId: rowId, profileId };
  const sourcePresetId = result.source === "preset" ? result.presetResumeId?.trim() : "";
  const content = sourcePresetId ? { sourcePresetId } : { base64: bytesToBase64(data) };
  return save(rowId, profileId, result, (sent) =>
    askWorkspace("PUT /api/jobs/applications/:jobId/:profileId/document-copy", {
      ...chip,
      body: { ...document, ...content, result: sent, ...basedOn(knowing, sent) },
    }),
  );
}

export function loadApplicationDocumentFromServer(rowId: string, profileId: string) {
  const chip = { jobId: rowId, profileId };
  return inWorkspace((target) =>
    downloadFile(target, "GET /api/jobs/applications/:jobId/:profileId/document", chip),
  );
}

export async function deleteApplicationOnServer(rowId: string, profileId: string): Promise<void> {
  const chip = { jobId: rowId, profileId };
  await askWorkspace("DELETE /api/jobs/applications/:jobId/:profileId", { ...chip, body: {} });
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

/** Before the server has it. A list that is asked for from now on tells again what it knows. */
export function showApplied(rowIds: readonly string[], profileId: string, status: AppliedStatus): void {
  const known = resultsByRowAndProfile.get();
  const keys = rowIds.map((id) => makeProgressKey(id, profileId)).filter((key) => Object.hasOwn(known, key));
  for (const key of keys) noteChange(key);
  const shown = keys.map((key) => [key, withApplied(known[key]!, status)]);
  changeResults((held) => ({ ...held, ...Object.fromEntries(shown) }), rowIds);
}

export async function updateApplicationOnServer(
  rowId: string,
  profileId: string,
  patch: { applied: boolean | null },
): Promise<ApplicationResult> {
  const { application } = await askWorkspace("PATCH /api/jobs/applications/:jobId/:profileId", {
    jobId: rowId,
    profileId,
    body: { patch },
    // It arrives even when the window goes meanwhile.
    keepalive: true,
  });
  return takeResult(rowId, profileId, (known) => readResult(application, known));
}

const APPLIED_AT_ONCE = 1000;

/** Answers the rows that the server changed. */
export async function updateApplicationsAppliedOnServer(
  rowIds: string[],
  applied: boolean | null,
  profileId: string,
): Promise<string[]> {
  const changed = await mapWithConcurrency(piecesOf(rowIds, APPLIED_AT_ONCE), 1, async (jobIds) => {
    const { applications = [] } = await askWorkspace("PATCH /api/jobs/applications/batch-applied", {
      body: { jobIds, patch: { applied }, profileId },
    });
    const taken = applications.map((one) => ({ key: makeProgressKey(one.jobId, one.profileId), one }));
    for (const { key } of taken) noteChange(key);
    changeResults(
      (known) => ({
        ...known,
        ...Object.fromEntries(
          taken.map(({ key, one }) => [key, asClicked(key, readResult(one, known[key]))]),
        ),
      }),
      jobIds,
    );
    return applications.filter((one) => one.profileId === profileId).map(({ jobId }) => jobId);
  });
  return changed.flat();
}
