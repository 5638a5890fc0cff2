/** The preset resumes of the profiles. Lists come without contents; those are fetched where they are needed. */

import { callServer, downloadFile } from "#client/backend/callServer";
import type { PresetApi } from "#lib/api/presets";
import type { PresetResume } from "#lib/records/profiles";
import { EMPTY_RESUME } from "#lib/resume/content";
import {
  createPresetResumeContentCache,
  knownPresetSyncEntries,
  mergePresetLists,
  presetHasContent,
  presetListsEqual,
} from "#lib/resume/presets";
import { asList, asRecord, asText, distinctTexts, isFiniteNumber, isRecord, ownEntry } from "#lib/values";
import { type PresetFileAccess, warmPresetFileCache } from "../../tailoring/presets/files";
import { outside } from "../outside";
import { askWorkspace, inWorkspace } from "../session/connection";
import { workspaceStore } from "../stores";

/** A profile has no entry until its presets were listed. */
export const presetsByProfileId = workspaceStore<Readonly<Record<string, readonly PresetResume[]>>>(
  () => ({}),
);

export const presetContents = workspaceStore(createPresetResumeContentCache);

/** Whoever asks for a profile's contents while they are on their way waits for the same answer. */
const hydrations = workspaceStore(() => new Map<string, Promise<PresetResume[]>>());

export const presetFileAccess = (): PresetFileAccess => ({
  bridge: outside.bridge,
  download: (profileId, presetId) =>
    inWorkspace((target) =>
      downloadFile(target, "GET /api/profiles/:profileId/presets/:presetId/document", {
        profileId,
        presetId,
      }),
    ),
});

export function presetResumeFromServer(record: unknown): PresetResume {
  const sent = asRecord(record);
  const { documentAssetId, documentMimeType, detailsLoaded, resumeJson, uploadedAt, updatedAt } = sent;
  return {
    id: asText(sent.id),
    kind: sent.kind === "kestrova_json" ? "kestrova_json" : "uploaded_pdf",
    tag: asText(sent.tag) || "General",
    fileName: asText(sent.fileName) || "preset.pdf",
    filePath: asText(sent.filePath),
    ...(typeof documentAssetId === "string" && { documentAssetId }),
    ...(typeof documentMimeType === "string" && { documentMimeType }),
    resumeJson: isRecord(resumeJson) ? resumeJson : EMPTY_RESUME,
    ...(typeof detailsLoaded === "boolean" && { detailsLoaded }),
    uploadedAt: isFiniteNumber(uploadedAt) ? uploadedAt : outside.now(),
    ...(isFiniteNumber(updatedAt) && { updatedAt }),
  };
}

/** Newest first, each with the content that is known of it. */
export function getProfilePresets(profileId: string): PresetResume[] {
  return presetContents.get().applyToList(profileId, ownEntry(presetsByProfileId.get(), profileId) ?? []);
}

export function findPreset(profileId: string, presetId: string): PresetResume | undefined {
  return getProfilePresets(profileId).find(({ id }) => id === presetId);
}

function changePresets(profileId: string, change: (known: readonly PresetResume[]) => PresetResume[]): void {
  presetsByProfileId.set((lists) => {
    const known = ownEntry(lists, profileId);
    const changed = change(known ?? []);
    return known && presetListsEqual(known, changed) ? lists : { ...lists, [profileId]: changed };
  });
}

/** Lays what the server sent over what is known. */
export function takePresets(profileId: string, presets: readonly PresetResume[]): void {
  for (const preset of presets) presetContents.get().rememberPreset(profileId, preset);
  changePresets(profileId, (known) => mergePresetLists(known, presets));
}

export function dropPreset(profileId: string, presetId: string): void {
  presetContents.get().forget(profileId, presetId);
  changePresets(profileId, (known) => known.filter(({ id }) => id !== presetId));
}

/** A longer list of profiles no longer fits into an address. */
const MOST_PROFILES_IN_ADDRESS = 8;

type Known = PresetApi["POST /api/profiles/presets/list"]["body"]["knownPresets"];

/** The server answers whoever tells what they know with the changes alone. Who asks is in the session. */
function listPresets(profileIds: string[], knownPresets?: Known) {
  const isLong = knownPresets || profileIds.length > MOST_PROFILES_IN_ADDRESS;
  return inWorkspace(({ serverUrl }) =>
    isLong
      ? callServer({ serverUrl }, "POST /api/profiles/presets/list", {
          body: { profileIds, knownPresets, metadataOnly: knownPresets ? undefined : true },
        })
      : callServer({ serverUrl }, "GET /api/profiles/presets", {
          query: { profileIds: profileIds.join(","), metadataOnly: 1 },
        }),
  );
}

function presetsOf(profileId: string, records: unknown): PresetResume[] {
  return asList(records)
    .filter((record) => asRecord(record).profileId === profileId)
    .map(presetResumeFromServer);
}

/** Lists these profiles anew, and fetches their PDFs in the background. A failure is the caller's to tell. */
export async function fetchAndMergeRemotePresets(profileIds: readonly string[]): Promise<void> {
  const ids = distinctTexts(profileIds);
  if (ids.length === 0) return;
  const answer = await listPresets(ids);
  const files = ids.flatMap((profileId) => {
    const listed = presetsOf(profileId, answer.presets);
    changePresets(profileId, () => mergePresetLists([], listed));
    return listed.map((preset) => ({ profileId, preset }));
  });
  void warmPresetFileCache(presetFileAccess(), files);
}

export async function fetchAndMergeRemotePresetDetail(profileId: string, presetId: string): Promise<void> {
  const answer = await askWorkspace("GET /api/profiles/:profileId/presets/:presetId", {
    profileId,
    presetId,
  });
  takePresets(profileId, [presetResumeFromServer(answer.preset)]);
}

/** The presets that have a content. The server is told what is known, and answers with the changes alone. */
export function getHydratedProfilePresetsForScoring(profileId: string): Promise<PresetResume[]> {
  const running = hydrations.get();
  const hydration = running.get(profileId) ?? hydrate(profileId).finally(() => running.delete(profileId));
  running.set(profileId, hydration);
  return hydration;
}

async function hydrate(profileId: string): Promise<PresetResume[]> {
  // To the server no profile means all of them.
  if (!profileId.trim()) return [];
  const knownPresets = knownPresetSyncEntries(profileId, getProfilePresets(profileId));
  const answer = await listPresets([profileId], knownPresets);
  for (const deleted of answer.deletedPresets ?? []) dropPreset(deleted.profileId, deleted.presetId);
  takePresets(profileId, presetsOf(profileId, answer.presets));
  return getProfilePresets(profileId).filter(presetHasContent);
}
