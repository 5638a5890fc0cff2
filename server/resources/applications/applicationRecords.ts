import type { Based, Unchecked } from "#lib/api/kinds";
import { computeAtsScore } from "#lib/ats/score";
import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import { makeProgressKey } from "#lib/jobs/rows";
import type { Application, ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import { resumeHasContent, resumeToPlainText } from "#lib/resume/content";
import { hasUsableResult, normalizeApplicationResult } from "#lib/resume/results";
import { isFiniteNumber, isRecord } from "#lib/values";
import type { Data, Member, StoredApplication } from "../../data";
import { change } from "../../frame/live";
import { limitSize, refuse } from "../../frame/refusals";
import { profilesAllowing } from "../../frame/rights";
import type { Server } from "../../frame/server";
import type { Files, StoredFile } from "../../frame/store";
import { addDocument, findDocument, removeDocument } from "../documents";
import { announceActivity } from "../jobs/activity";
import { settleResult } from "./settling";

/** A page of jobs carries hundreds. A long resume with its letter and answers has a tenth of this. */
export const LONGEST_RESULT = 500_000;

export function toApplication({ jobId, profileId, result }: StoredApplication): Application {
  return { jobId, profileId, ...result };
}

/**
 * What the member may open of these jobs' results. A list holds the resumes of the profiles that it was made for; the
 * others' are fetched when somebody turns to them.
 */
export function applicationsFor(
  data: Data,
  member: Member,
  hasResumesOf: (profileId: string) => boolean = () => true,
): (jobId: string) => Application[] {
  const { orgId } = member;
  const profileIds = profilesAllowing(data, member, "kestrova", "read").map(({ id }) => id);
  const summaries = data.applications.held(orgId);
  return (jobId) =>
    profileIds.flatMap((profileId) => {
      const summary = summaries.get(makeProgressKey(jobId, profileId));
      if (!summary) return [];
      const stored = hasResumesOf(profileId)
        ? data.applications.find({ orgId, jobId, profileId })
        : undefined;
      return { jobId, profileId, ...(stored?.result ?? summary) };
    });
}

type Place = Omit<StoredApplication, "result"> & { row: JobRow };

/** The score that saving this result would work out. For a long posting that takes a while. */
export function scoreAhead(
  { data, now }: Server,
  { row, ...ids }: Place,
  given: unknown,
): Pick<ApplicationResult, "atsScore" | "atsScoreBreakdown"> {
  const result = readResult(given);
  const { resumeJson } = resumeHasContent(result) ? result : (data.applications.find(ids)?.result ?? result);
  const { atsScore, atsScoreBreakdown } = scored({ ...result, resumeJson }, row, now());
  return { atsScore, atsScoreBreakdown };
}

function readResult(given: unknown): ApplicationResult {
  limitSize(given, LONGEST_RESULT, "This resume is too long to be saved.");
  return normalizeApplicationResult(given);
}

interface Saving extends Unchecked<Based<unknown>> {
  /** The result is about it. */
  document?: StoredFile;
  /** Where the server itself has made the resume. */
  madeAt?: number;
}

/**
 * Puts a result in the place of the stored one. Windows know most results without their resume and send them back like
 * that, so nothing is taken away by leaving it out. Without a base it has the last word.
 */
export function saveResult(
  { data, files, now }: Server,
  { row, ...ids }: Place,
  given: unknown,
  { document, madeAt, ...based }: Saving = {},
): StoredApplication {
  const previous = data.applications.find(ids)?.result;
  const sent = readResult(given);
  const isBased = isRecord(based.base);
  if (isBased && !previous && data.removedThings.find(removedResume(ids, sent.generatedAt))) {
    throw refuse("JOBS_APPLICATION_REMOVED");
  }
  const { appliedAt, documentAssetId, documentFileName, documentMimeType, ...result } =
    previous && isBased
      ? settleResult(sent, previous, based, document ? compareDocuments(files, document, previous) : "none")
      : { ...sent, generatedAt: isOther(sent, previous, document) ? undefined : previous?.generatedAt };
  const applied = result.applied ?? previous?.applied;
  if (previous && !document && !resumeHasContent(result)) result.resumeJson = previous.resumeJson;
  result.applicationQuestions ??= previous?.applicationQuestions;

  // Nobody but the server says which document belongs to a result: its id opens the file.
  const isKept = !document && documentAssetId !== undefined && documentAssetId === previous?.documentAssetId;
  if (!isKept) removeDocument(files, previous?.documentAssetId);
  const documentFields = isKept
    ? { documentAssetId, documentFileName, documentMimeType }
    : document && {
        documentAssetId: addDocument(files, document),
        documentFileName: document.name,
        documentMimeType: document.type,
      };

  const whole = {
    ...scored(result, row, now()),
    ...documentFields,
    generatedAt: madeAt ?? result.generatedAt ?? (document || hasUsableResult(result) ? now() : undefined),
    // Whoever applied did so then, whatever another window knows of it.
    appliedAt: previous?.applied ? previous.appliedAt : appliedAt && Math.min(appliedAt, now()),
  };
  return data.applications.put({ ...ids, result: withApplied(whole, applied, now()) });
}

function compareDocuments(files: Files, { bytes }: StoredFile, { documentAssetId }: ApplicationResult) {
  const stored = findDocument(files, documentAssetId);
  return stored && Buffer.compare(stored.bytes, bytes) === 0 ? "stored" : "new";
}

/** Whether a window that doesn't say what it knew brings another resume. An edit, a new score or a status is none. */
const isOther = (sent: ApplicationResult, previous?: ApplicationResult, document?: StoredFile) =>
  document !== undefined || (sent.source === "preset" && sent.presetResumeId !== previous?.presetResumeId);

/** To the windows that may open the results, but for the one that knows already. They fetch those whose job they show. */
export function announceResults(
  { data, live }: Server,
  orgId: string,
  changed: readonly Pick<StoredApplication, "jobId" | "profileId">[],
  { isRemoved = false, exceptSessionId = "" } = {},
): void {
  live.tell(({ clientId, sessionId, ...reader }) => {
    const member =
      reader.orgId === orgId && sessionId !== exceptSessionId && data.members.find({ orgId, clientId });
    if (!member) return undefined;
    const readable = new Set(profilesAllowing(data, member, "kestrova", "read").map(({ id }) => id));
    return changed
      .filter(({ profileId }) => readable.has(profileId))
      .map(({ jobId, profileId }) => change("jobs.result", { jobId, profileId, isRemoved }));
  });
}

/** Null and undefined clear the status. */
export function withApplied(
  { applied: _, appliedAt, ...result }: ApplicationResult,
  applied: boolean | null | undefined,
  now: number,
): ApplicationResult {
  if (applied === true) return { ...result, applied, appliedAt: appliedAt ?? now };
  return applied === false ? { ...result, applied } : result;
}

function scored(result: ApplicationResult, row: JobRow, now: number): ApplicationResult {
  const canScore = resumeHasContent(result) && row.jobDescription.trim() !== "";
  if (isFiniteNumber(result.atsScore) || !canScore) return result;
  const atsScoreBreakdown = computeAtsScore(
    resumeToPlainText(result.resumeJson),
    row.jobDescription,
    resolveJobPlatform(row),
    { jobTitle: row.jobTitle, currentYear: new Date(now).getFullYear() },
  );
  return { ...result, atsScore: atsScoreBreakdown.overall, atsScoreBreakdown };
}

type Ids = Pick<StoredApplication, "orgId" | "jobId" | "profileId">;

/** The next resume of the same chip is welcome: the time at which the chip got it tells them apart. */
const removedResume = ({ orgId, jobId, profileId }: Ids, generatedAt: unknown) => ({
  orgId,
  id: `${makeProgressKey(jobId, profileId)}::${generatedAt}`,
});

/** Whoever still knows the resume doesn't bring it back. */
export function removeResult(server: Server, ids: Ids): void {
  const generatedAt = server.data.applications.find(ids)?.result.generatedAt;
  if (generatedAt) server.data.removedThings.put(removedResume(ids, generatedAt));
  removeResults(server, ids);
}

/** With their job or profile, which is remembered itself. */
export function removeResults(
  server: Server,
  where: Pick<StoredApplication, "orgId"> & Partial<StoredApplication>,
): void {
  const { data, files } = server;
  const removed = data.applications.list(where);
  for (const { result } of removed) removeDocument(files, result.documentAssetId);
  data.applications.remove(where);
  const jobIds = removed.map(({ jobId }) => jobId);
  announceActivity(server, where.orgId, jobIds);
}
