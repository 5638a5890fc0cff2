import type { PresetApi } from "#lib/api/presets";
import { createId, isUsableId } from "#lib/ids";
import { canAddProfilePresets, canRemoveProfilePresets, canViewProfilePresets } from "#lib/profiles/shares";
import { placeholderPresetResume } from "#lib/resume/presets";
import { normalizeResumeTextDeep } from "#lib/resume/text";
import { asList, asRecord, asText, distinctTexts, firstText, isFiniteNumber, isRecord } from "#lib/values";
import type { LightPreset, Member, StoredPreset } from "../data";
import { eachOf } from "../frame/entries";
import { sendFile } from "../frame/files";
import { limitSize, refuse } from "../frame/refusals";
import { profilesSeenBy, visibleProfile } from "../frame/rights";
import type { Server } from "../frame/server";
import { LONGEST_RESULT } from "./applications/applicationRecords";
import { addDocument, openDocument, readDocument, removeDocument } from "./documents";

/** As windows know it; without its resume it is a line of the library. */
function describePreset(
  { orgId, resumeJson, ...preset }: LightPreset & Partial<StoredPreset>,
  detailsLoaded: boolean,
) {
  return { ...preset, filePath: "", ...(detailsLoaded && { resumeJson }), detailsLoaded };
}

const placeOf = ({ profileId, id }: { profileId?: unknown; id?: unknown }) =>
  `${asText(profileId)}/${asText(id)}`;

export function presetRoutes(server: Server): void {
  const { routes, data, files, now } = server;

  /** Of the profiles asked for, or of all that the member may see. */
  const list = (
    member: Member,
    profileIds: string[],
    { metadataOnly, known = [] }: { metadataOnly: boolean; known?: unknown[] },
  ) => {
    const { orgId, clientId } = member;
    const wanted = new Set(
      profilesSeenBy(data, member)
        .filter((profile) => canViewProfilePresets(profile, clientId))
        .map(({ id }) => id)
        .filter((id) => profileIds.length === 0 || profileIds.includes(id)),
    );
    const presets = [...data.presets.held(orgId).values()].filter(({ profileId }) => wanted.has(profileId));

    const entries = new Map(known.filter(isRecord).map((entry) => [placeOf(entry), entry]));
    const isNews = (preset: LightPreset) => {
      const entry = entries.get(placeOf(preset));
      return entry?.updatedAt !== preset.updatedAt || entry.detailsLoaded !== true;
    };
    const places = new Set(presets.map(placeOf));
    return {
      presets: eachOf(presets.filter(isNews), (light) => {
        const { profileId, id } = light;
        const preset = metadataOnly ? light : data.presets.find({ orgId, profileId, id });
        return preset && describePreset(preset, !metadataOnly);
      }),
      deletedPresets: Array.from(entries.values())
        .filter((entry) => !places.has(placeOf(entry)))
        .map(({ profileId, id }) => ({ profileId: asText(profileId), presetId: asText(id) })),
    };
  };

  const find = (member: Member, { profileId, presetId: id }: { profileId: string; presetId: string }) => {
    const profile = visibleProfile(data, member, profileId);
    if (!canViewProfilePresets(profile, member.clientId)) {
      throw refuse("PROFILES_SHARE_PRESET_DOCUMENT_READ_FORBIDDEN");
    }
    const preset = data.presets.find({ orgId: member.orgId, profileId, id });
    if (!preset) throw refuse(404, "This preset is no longer there.");
    return preset;
  };

  routes.member<PresetApi>(
    {
      "GET /api/profiles/presets": ({ member, query }) =>
        list(member, (query.profileIds ?? "").split(",").filter(Boolean), {
          metadataOnly: query.metadataOnly === "1",
        }),

      "POST /api/profiles/presets/list": ({ member, body }) =>
        list(member, distinctTexts(body.profileIds), {
          metadataOnly: body.metadataOnly === true,
          known: asList(body.knownPresets),
        }),

      "GET /api/profiles/:profileId/presets/:presetId": ({ member, params }) => ({
        preset: describePreset(find(member, params), true),
      }),

      "GET /api/profiles/:profileId/presets/:presetId/document": ({ member, params, reply }) =>
        sendFile(reply, openDocument(files, find(member, params).documentAssetId)),

      "PUT /api/profiles/:profileId/presets": ({ member, params, body }) => {
        const { orgId, clientId } = member;
        const { profileId } = params;
        const given = asRecord(body.preset);
        const id = firstText(given.id) || createId();
        const replaced = data.presets.find({ orgId, profileId, id });
        // Who may not remove a preset may not write over it either.
        const mayWrite = replaced ? canRemoveProfilePresets : canAddProfilePresets;
        if (!mayWrite(visibleProfile(data, member, profileId), clientId)) {
          throw refuse("PROFILES_SHARE_PRESET_WRITE_FORBIDDEN");
        }
        if (!replaced && !isUsableId(id))
          throw refuse(400, "A preset's id has letters, digits, dots and dashes.");
        limitSize(given, LONGEST_RESULT, "This PDF holds too much text for a resume.");
        const document = readDocument(body);
        const tag = firstText(given.tag, "General").slice(0, 200);
        removeDocument(files, replaced?.documentAssetId);
        const preset = data.presets.put({
          orgId,
          profileId,
          id,
          kind: given.kind === "kestrova_json" ? given.kind : "uploaded_pdf",
          tag,
          fileName: document.name,
          documentAssetId: addDocument(files, document),
          documentMimeType: document.type,
          resumeJson: isRecord(given.resumeJson)
            ? normalizeResumeTextDeep(given.resumeJson)
            : placeholderPresetResume(document.name, tag),
          uploadedAt: isFiniteNumber(given.uploadedAt) ? given.uploadedAt : now(),
          updatedAt: now(),
        });
        return { preset: describePreset(preset, true) };
      },

      "DELETE /api/profiles/:profileId/presets/:presetId": ({ member, params }) => {
        const { profileId, presetId: id } = params;
        const profile = visibleProfile(data, member, profileId);
        if (!canRemoveProfilePresets(profile, member.clientId)) {
          throw refuse("PROFILES_SHARE_PRESET_WRITE_FORBIDDEN");
        }
        removePresets(server, { orgId: member.orgId, profileId, id });
      },
    },
    {
      "GET /api/profiles/presets": { inTurn: true },
      "POST /api/profiles/presets/list": { storesNothing: true, inTurn: true },
      "PUT /api/profiles/:profileId/presets": { large: true },
    },
  );
}

export function removePresets({ data, files }: Server, where: Partial<StoredPreset>): void {
  for (const { documentAssetId } of data.presets.list(where)) removeDocument(files, documentAssetId);
  data.presets.remove(where);
}
