import type { JobApi } from "#lib/api/jobs";
import { isJobOwnedByClient, normalizeJobTags } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { asRecord, distinctTexts, trimmedText } from "#lib/values";
import type { Member, StoredJob } from "../../data";
import { settleEdits } from "../../frame/edits";
import { eachOf } from "../../frame/entries";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { applicationsFor } from "../applications/applicationRecords";
import { activityOf } from "./activity";
import { analyzeJob, withoutOldReading } from "./analysis";
import { announceJob, findJob, readJobPatch, readNewJob, removeJob, withJobPatch } from "./jobRecords";
import { jobsPage } from "./list";
import { openSubmissions } from "./submissions";

export function jobRoutes(server: Server): void {
  const { routes, data, now } = server;
  const announceSubmission = openSubmissions(server);

  const save = (job: StoredJob, fields?: Parameters<typeof announceJob>[2]) => {
    announceJob(server, data.jobs.put(job), fields);
    return job;
  };
  /** The windows show that the job is being read until they hear of the end. */
  const analyze = (job: StoredJob) => save({ ...job, row: analyzeJob(job.row) }, { jdAnalyzing: false });

  const requireOwnJob = ({ clientId }: Member, { row }: StoredJob) => {
    if (isJobOwnedByClient(row, clientId)) return;
    throw refuse(403, "This job belongs to another member. You can change its tags only.");
  };

  routes.member<JobApi>(
    {
      "GET /api/jobs": async ({ member, account, query }) => {
        const timeZone = account.settings.calendarTimezone ?? "UTC";
        const { jobs, jobIds, ...counts } = await jobsPage(data, member, query, { timeZone, now: now() });
        const isBare = query.details !== undefined;
        const hasResumesOf = (id: string) => !isBare && (!query.profileId || query.profileId === id);
        return {
          jobs: jobs(),
          ...counts,
          serverTime: now(),
          applications: eachOf(jobIds, applicationsFor(data, member, hasResumesOf)),
          ...(!isBare && { profileActivityByJobId: activityOf(data, member, jobIds) }),
        };
      },

      "GET /api/jobs/tags": ({ member }) => {
        const tags = new Set<string>();
        for (const row of data.jobs.held(member.orgId).values())
          for (const tag of row.tags ?? []) tags.add(tag);
        return { tags: (normalizeJobTags([...tags]) ?? []).sort((a, b) => a.localeCompare(b)) };
      },

      "POST /api/jobs/by-ids": ({ member, body }) => {
        const { orgId } = member;
        const held = data.jobs.held(orgId);
        const jobIds = distinctTexts(body.jobIds).filter((id) => held.has(id));
        const forProfile = trimmedText(body.profileId);
        const hasResumesOf = (id: string) => !forProfile || forProfile === id;
        return {
          jobs: eachOf(jobIds, (id) => data.jobs.find({ orgId, id })?.row),
          applications: eachOf(jobIds, applicationsFor(data, member, hasResumesOf)),
          profileActivityByJobId: activityOf(data, member, jobIds),
        };
      },

      "POST /api/jobs/profile-activity": ({ member, body }) => ({
        activityByJobId: activityOf(data, member, distinctTexts(body.jobIds)),
      }),

      "POST /api/jobs": ({ member, account, body }) => {
        requireRole(member, "kestrova", "create");
        const { orgId, clientId } = member;
        const timeZone = account.settings.calendarTimezone ?? "UTC";
        const row = readNewJob(body.job, clientId, timeZone, now());
        if (data.jobs.find({ orgId, id: row.id })) throw refuse(409, "This job exists already.");
        if (data.removedThings.find({ orgId, id: row.id })) throw refuse("JOBS_JOB_REMOVED");

        const isToldOf = announceSubmission(member, row);
        const isRead = body.analyzeJd !== false && row.jobDescription.trim() !== "";
        // Windows take a job that they were told of as being read, until they hear otherwise.
        const jdAnalyzing = isRead || (isToldOf ? false : undefined);
        const job = save({ orgId, id: row.id, row }, { isSubmission: true, jdAnalyzing });
        return { job: (isRead ? analyze(job) : job).row };
      },

      "PATCH /api/jobs/:id": ({ member, params, body }) => {
        requireRole(member, "kestrova", "update");
        const job = findJob(server, member.orgId, params.id);
        const patch = readJobPatch(body.patch);
        const isOnlyTags = Object.keys(patch).every((field) => field === "tags");
        if (!isOnlyTags) requireOwnJob(member, job);
        // Only lists are merged by their entries, and a row without tags has none.
        const patched = (row: JobRow, changes: Record<string, unknown>) => ({
          tags: [],
          ...withJobPatch(row, changes),
        });
        const seen = patched(job.row, readJobPatch(asRecord(body.base).patch));
        const edits = { base: seen, edited: patched(seen, patch) };
        const settled = withJobPatch(settleEdits(edits, patched(job.row, {}), body.replace), {});
        const row = "jobDescription" in patch ? withoutOldReading(job.row, settled) : settled;
        const isRead = "jobDescription" in patch && body.analyzeJd !== false && row.jobDescription.trim();
        return { job: (isRead ? analyze({ ...job, row }) : save({ ...job, row })).row };
      },

      "POST /api/jobs/:id/analyze-jd": ({ member, params }) => {
        requireRole(member, "kestrova", "update");
        const job = findJob(server, member.orgId, params.id);
        requireOwnJob(member, job);
        announceJob(server, job, { jdAnalyzing: true });
        analyze(job);
      },

      "DELETE /api/jobs/:id": ({ member, params }) => {
        requireRole(member, "kestrova", "delete");
        const job = data.jobs.find({ orgId: member.orgId, id: params.id });
        // One that is gone already is no reason to complain.
        if (!job) return;
        requireOwnJob(member, job);
        removeJob(server, job);
      },
    },
    {
      "GET /api/jobs": { inTurn: true },
      "POST /api/jobs/by-ids": { most: { jobIds: 5000 }, storesNothing: true, inTurn: true },
      "POST /api/jobs/profile-activity": { most: { jobIds: 5000 }, storesNothing: true, inTurn: true },
    },
  );
}
