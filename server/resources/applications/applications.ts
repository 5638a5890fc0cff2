import { makeProgressKey } from "../../../src/lib/jobs/rows";
import { resumeHasContent } from "../../../src/lib/resume/content";
import { asList, asRecord, distinctTexts, isRecord, trimmedText } from "../../../src/lib/values";
import type { Member, StoredApplication } from "../../data";
import { sendFile } from "../../frame/files";
import { inPieces } from "../../frame/pieces";
import { refuse } from "../../frame/refusals";
import { profilesAllowing, requireProfile } from "../../frame/rights";
import type { MemberCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import type { StoredFile } from "../../frame/store";
import { findDocument, readDocument } from "../documents";
import { announceActivity } from "../jobs/activity";
import { findJob } from "../jobs/records";
import { announceResult, removeResults, saveResult, scoreAhead, toApplication, withApplied } from "./records";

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
  const save = (
    member: Member,
    ids: Record<string, unknown>,
    result: unknown,
    document?: StoredFile,
  ): StoredApplication => {
    // When it was made is the server's to say.
    const { generatedAt: _claimed, ...given } = asRecord(result);
    return saveResult(server, findPlace(member, ids), given, document);
  };
  const announced = (member: Member, applications: StoredApplication[]) => {
    const jobIds = applications.map(({ jobId }) => jobId);
    announceActivity(server, member.orgId, jobIds);
    return applications.map(toApplication);
  };
  const announcedOne = (member: Member, application: StoredApplication) => ({
    application: announced(member, [application])[0],
  });

  /** Other windows show the new resume at once. */
  const announcedResume = ({ member, session }: MemberCall, application: StoredApplication) => {
    announceResult(server, application, { exceptSessionId: session.id });
    return announcedOne(member, application);
  };

  routes.member("PUT /api/jobs/applications", (call) =>
    announcedResume(call, save(call.member, call.body, call.body.result)),
  );

  routes.member(
    "PUT /api/jobs/applications/batch",
    async ({ member, body }) => {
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
          scored.map((entry) => save(member, entry, entry)),
        ),
      }));
    },
    { large: true, waits: true, most: { applications: 500 }, atOnce: 2 },
  );

  // Who applied

  const readApplied = (patch: unknown) => {
    const { applied } = asRecord(patch);
    if (applied === null || typeof applied === "boolean") return applied;
    throw refuse(400, "Choose whether you have applied.");
  };
  const setApplied = (application: StoredApplication, applied: boolean | null) =>
    data.applications.put({ ...application, result: withApplied(application.result, applied, now()) });

  routes.member("PATCH /api/jobs/applications/:jobId/:profileId", ({ member, params, body }) => {
    requireProfile(data, member, params.profileId, "kestrova", "update");
    return announcedOne(member, setApplied(find(member, params), readApplied(body.patch)));
  });

  // Jobs without a result are left out of the answer, and the window looks after them one by one.
  routes.member(
    "PATCH /api/jobs/applications/batch-applied",
    ({ member, body }) => {
      const { orgId } = member;
      const applied = readApplied(body.patch);
      const profiles = body.profileId
        ? [requireProfile(data, member, trimmedText(body.profileId), "kestrova", "update")]
        : profilesAllowing(data, member, "kestrova", "update");
      const results = data.applications.held(orgId);
      const applications = distinctTexts(body.jobIds).flatMap((jobId) =>
        profiles
          .filter(({ id }) => results.has(makeProgressKey(jobId, id)))
          .flatMap(({ id: profileId }) => data.applications.find({ orgId, jobId, profileId }) ?? []),
      );
      return {
        applications: announced(
          member,
          applications.map((entry) => setApplied(entry, applied)),
        ),
      };
    },
    { most: { jobIds: 5000 } },
  );

  // One result

  routes.member("GET /api/jobs/applications/:jobId/:profileId", ({ member, params }) => {
    requireProfile(data, member, params.profileId, "kestrova", "read");
    return { application: toApplication(find(member, params)) };
  });

  // A role that may not delete jobs may still take back what it tailored.
  routes.member("DELETE /api/jobs/applications/:jobId/:profileId", ({ member, session, params }) => {
    requireProfile(data, member, params.profileId, "kestrova", "update");
    const ids = { orgId: member.orgId, jobId: params.jobId, profileId: params.profileId };
    removeResults(server, ids);
    announceResult(server, ids, { isRemoved: true, exceptSessionId: session.id });
  });

  routes.member("GET /api/jobs/applications/:jobId/:profileId/document", ({ member, params, reply }) => {
    requireProfile(data, member, params.profileId, "kestrova", "read");
    return sendFile(reply, findDocument(files, find(member, params).result.documentAssetId));
  });

  /** The document of a preset, or one that comes along. */
  routes.member(
    "PUT /api/jobs/applications/:jobId/:profileId/document-copy",
    (call) => {
      const { member, params, body } = call;
      const id = trimmedText(body.sourcePresetId);
      if (!id) return announcedResume(call, save(member, params, body.result, readDocument(body)));

      const { profileId } = params;
      requireProfile(data, member, profileId, "kestrova", "create");
      const preset = data.presets.find({ orgId: member.orgId, profileId, id });
      const document = findDocument(files, preset?.documentAssetId);
      if (!preset || !document) throw refuse(404, "This preset is no longer there.");
      const result = asRecord(body.result);
      const resumeJson = resumeHasContent(result) ? result.resumeJson : preset.resumeJson;
      return announcedResume(call, save(member, params, { ...result, resumeJson }, document));
    },
    { large: true },
  );
}
