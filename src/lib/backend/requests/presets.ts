/*
 * Lists, fetches, saves and deletes the preset resumes of profiles, and downloads their documents.
 * Single presets go through a `route`, while the list builds its request with `toRequest`
 * directly, because it chooses between two addresses for each call. File bytes are turned into
 * base64 before they enter a JSON body.
 */
import { bytesToBase64 } from "../../base64";
import type { DocumentFile } from "../../records/applications";
import type { PresetResume } from "../../records/profiles";
import type { knownPresetSyncEntries } from "../../resume/presets";
import { distinctTexts } from "../../values";
import { LONG_REQUEST_TIMEOUT_MS, requestJsonData } from "../request";
import { type CallOptions, downloadRoute, route, toRequest } from "./route";

const timeoutMs = LONG_REQUEST_TIMEOUT_MS;

/** A longer list of profiles no longer fits into an address. */
const PRESET_QUERY_MAX_PROFILE_IDS = 8;

/** Presets come as they were stored; `normalizePresetResume` reads them. */
interface PresetsReply {
  presets: unknown[];
  deletedPresets: { profileId: string; presetId: string }[];
}

interface PresetListOptions extends CallOptions {
  metadataOnly?: boolean;
  /** What the caller holds already: the server then answers with the changes alone. */
  knownPresets?: ReturnType<typeof knownPresetSyncEntries>;
}

export function fetchProfilePresets(
  serverUrl: string,
  profileIds: string[],
  { metadataOnly, knownPresets, ...options }: PresetListOptions = {},
): Promise<Partial<PresetsReply>> {
  const ids = distinctTexts(profileIds);
  // Eight distinct ids still fit the GET, nine need the POST. Known presets take the POST at any
  // number of ids, even as an empty list, since an array is truthy.
  const isLong = knownPresets || ids.length > PRESET_QUERY_MAX_PROFILE_IDS;
  // The client argument is `{}` in both cases, so neither request carries a client id. A false
  // `metadataOnly` is left out of both; a true one travels as `true` in the body and as 1 in the
  // query.
  const request = isLong
    ? toRequest(serverUrl, "POST /api/profiles/presets/list", { body: ["..."], timeoutMs }, {}, [
        { profileIds: ids, metadataOnly: metadataOnly || undefined, knownPresets },
        options,
      ])
    : toRequest(serverUrl, "GET /api/profiles/presets", {}, {}, [
        {
          ...options,
          query: { profileIds: ids.join(",") || undefined, metadataOnly: metadataOnly ? 1 : undefined },
        },
      ]);
  return requestJsonData<PresetsReply>(...request);
}

interface PresetReply {
  preset: unknown;
}
type OnePreset = [profileId: string, presetId: string];

export const fetchProfilePreset = route<OnePreset, PresetReply>(
  "GET /api/profiles/:profileId/presets/:presetId",
  { timeoutMs },
);
export const deleteProfilePreset = route<OnePreset>("DELETE /api/profiles/:profileId/presets/:presetId", {
  body: [],
});
export const downloadPresetDocument = downloadRoute<OnePreset>(
  "GET /api/profiles/:profileId/presets/:presetId/document",
  { timeoutMs },
);

const putPreset = route<[profileId: string, upload: object], PresetReply>(
  "PUT /api/profiles/:profileId/presets",
  {
    body: ["..."],
    timeoutMs,
  },
);

export function saveProfilePreset(
  serverUrl: string,
  clientId: string,
  profileId: string,
  { data, ...upload }: DocumentFile & { preset: Partial<PresetResume> },
  options?: CallOptions,
) {
  // `data` is separated from `upload` so that the bytes travel once, as base64; `preset` stays a
  // nested field.
  return putPreset(serverUrl, clientId, profileId, { ...upload, base64: bytesToBase64(data) }, options);
}
