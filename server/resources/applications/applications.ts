import { setImmediate } from "node:timers/promises";
import type { ApplicationApi } from "#lib/api/applications";
import { makeProgressKey } from "#lib/jobs/rows";
import type { Application } from "#lib/records/applications";
import { resumeHasContent } from "#lib/resume/content";
import { asList, asRecord, distinctTexts, isRecord, trimmedText } from "#lib/values";
import type { Member, StoredApplication } from "../../data";
import { sendFile } from "../../frame/files";
import { inPieces } from "../../frame/pieces";
import { refuse } from "../../frame/refusals";
import { profilesAllowing, requireProfile } from "../../frame/rights";
import type { MemberCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import type { StoredFile } from "../../frame/store";
import { findDocument, openDocument, readDocument } from "../documents";
import { announceActivity } from "../jobs/activity";
import { findJob } from "../jobs/jobRecords";
import {
  announceResults,
  removeResult,
  saveResult,
  scoreAhead,
  toApplication,
  withApplied,
} from "./applicationRecords";

type Saver = Pick<MemberCall, "member" | "session">;

/** Everybody waits for a write. Where one of many fails, the window sets what is left one by one. */
const WRITTEN_AT_ONCE = 100;

export function applicationRoutes(server: Server): void {
  const { routes, data, files, write, now } = server;

  const find = ({ orgId }: Member, { jobId, profileId }: Record<string, string>) => {
    const application = data.applications.find({ orgId, jobId, profileId });
    if (!application) throw refuse("JOBS_APPLICATION_NOT_FOUND");
    return application;
  };

  // Writing a result

  const findPlace = (member: Member, ids: Record<string, unknown>) => {
    const profileId = trimmedText(ids.profileId);
    requireProfile(data, member, profileId, "kestrova", "create");
    const { orgId } = member;
    const { id: jobId, row } = findJob(server, orgId, trimmedText(ids.jobId));
    return { orgId, jobId, profileId, row };
  };

  const announced = (member: Member, applications: StoredApplication[]) => {
    const jobIds = applications.map(({ jobId }) => jobId);
    announceActivity(server, member.orgId, jobIds);
    return applications.map(toApplication);
  };
  /** Other windows show the new resume at once. */
  const announcedResume = ({ member, session }: Saver, saved: StoredApplication) => {
    announceResults(server, member.orgId, [saved], { exceptSessionId: session.id });
    announceActivity(server, member.orgId, [saved.jobId]);
    return { application: toApplication(saved) };
  };

  // Who applied

  const readApplied = (patch: unknown) => {
    const { applied } = asRecord(patch);
    if (applied === null || typeof applied === "boolean") return applied;
    throw refuse(400, "Choose whether you have applied.");
  };
  /** Other windows show it at once, or two people would apply for the same profile. */
  const setApplied = (
    { member, session }: Saver,
    applications: readonly StoredApplication[],
    applied: boolean | null,
  ) => {
    const changed = applications.map(({ result, ...ids }) =>
      data.applications.put({ ...ids, result: withApplied(result, applied, now()) }),
    );
    announceResults(server, member.orgId, changed, { exceptSessionId: session.id });
    return announced(member, changed);
  };

  routes.member<ApplicationApi>(
    {
      "PUT /api/jobs/applications": (call) => {
        const { member, body } = call;
        const { result, base, replace } = body;
        return announcedResume(call, saveResult(server, findPlace(member, body), result, { base, replace }));
      },

      "PUT /api/jobs/applications/batch": async ({ member, body }) => {
        // Of what is given for one job and profile the last counts.
        const given = new Map(
          asList(body.applications)
            .filter(isRecord)
            .map((entry) => [makeProgressKey(trimmedText(entry.jobId), trimmedText(entry.profileId)), entry]),
        );
        const scored = await inPieces(given.values(), (entry) => ({
          ...entry,
          ...scoreAhead(server, findPlace(member, entry), entry),
        }));
        return write(() => ({
          applications: announced(
            member,
            scored.map((entry) => saveResult(server, findPlace(member, entry), entry)),
          ),
        }));
      },

      "PATCH /api/jobs/applications/:jobId/:profileId": (call) => {
        const { member, params, body } = call;
        requireProfile(data, member, params.profileId, "kestrova", "update");
        const [application] = setApplied(call, [find(member, params)], readApplied(body.patch));
        return { application: application! };
      },

      // Jobs without a result are left out of the answer, and the window looks after them one by one.
      "PATCH /api/jobs/applications/batch-applied": async (call) => {
        const { member, body } = call;
        const { orgId } = member;
        const applied = readApplied(body.patch);
        const setFor = (jobIds: string[]) => {
          const profiles = body.profileId
            ? [requireProfile(data, member, trimmedText(body.profileId), "kestrova", "update")]
            : profilesAllowing(data, member, "kestrova", "update");
          const results = data.applications.held(orgId);
          const applications = jobIds.flatMap((jobId) =>
            profiles
              .filter(({ id }) => results.has(makeProgressKey(jobId, id)))
              .flatMap(({ id: profileId }) => data.applications.find({ orgId, jobId, profileId }) ?? []),
          );
          return setApplied(call, applications, applied);
        };
        const jobIds = distinctTexts(body.jobIds);
        const applications: Application[] = [];
        for (let at = 0; at < jobIds.length; at += WRITTEN_AT_ONCE) {
          applications.push(...write(() => setFor(jobIds.slice(at, at + WRITTEN_AT_ONCE))));
          await setImmediate();
        }
        return { applications };
      },

      "GET /api/jobs/applications/:jobId/:profileId": ({ member, params }) => {
        requireProfile(data, member, params.profileId, "kestrova", "read");
        return { application: toApplication(find(member, params)) };
      },

      // A role that may not delete jobs may still take back what it tailored.
      "DELETE /api/jobs/applications/:jobId/:profileId": ({ member, session, params }) => {
        requireProfile(data, member, params.profileId, "kestrova", "update");
        const ids = { orgId: member.orgId, jobId: params.jobId, profileId: params.profileId };
        removeResult(server, ids);
        announceResults(server, ids.orgId, [ids], { isRemoved: true, exceptSessionId: session.id });
      },

      "GET /api/jobs/applications/:jobId/:profileId/document": ({ member, params, reply }) => {
        requireProfile(data, member, params.profileId, "kestrova", "read");
        return sendFile(reply, openDocument(files, find(member, params).result.documentAssetId));
      },

      /** The document of a preset, or one that comes along. */
      "PUT /api/jobs/applications/:jobId/:profileId/document-copy": (call) => {
        const { member, params, body } = call;
        const { base, replace } = body;
        const place = findPlace(member, params);
        const save = (result: unknown, document: StoredFile) =>
          announcedResume(call, saveResult(server, place, result, { base, replace, document }));
        const id = trimmedText(body.sourcePresetId);
        if (!id) return save(body.result, readDocument(body));

        const { profileId } = place;
        const result = asRecord(body.result);
        const preset = data.presets.find({ orgId: member.orgId, profileId, id });
        const document = findDocument(files, preset?.documentAssetId);
        if (!preset || !document) throw refuse(404, "This preset is no longer there.");
        const resumeJson = resumeHasContent(result) ? result.resumeJson : preset.resumeJson;
        return save({ ...result, resumeJson }, document);
      },
    },
    {
      "PUT /api/jobs/applications/batch": {
        large: true,
        waits: true,
        most: { applications: 500 },
        atOnce: 2,
      },
      "PATCH /api/jobs/applications/batch-applied": { waits: true, most: { jobIds: 5000 }, atOnce: 2 },
      "PUT /api/jobs/applications/:jobId/:profileId/document-copy": { large: true },
    },
  );
}
