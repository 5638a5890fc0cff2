import type { PresetResume } from "../records/profiles";
import type { knownPresetSyncEntries } from "../resume/presets";
import type { FileReply, Nothing } from "./kinds";

/** A list that was asked for without details leaves the resumes out. */
export type SentPreset = Omit<PresetResume, "resumeJson"> &
  Partial<Pick<PresetResume, "resumeJson">> & { profileId: string };

interface PresetList {
  presets: SentPreset[];
  deletedPresets: { profileId: string; presetId: string }[];
}

interface OnePreset {
  preset: SentPreset;
}

/** The resumes that a profile keeps to apply with. Nobody changes one: it is added, and removed. */
export interface PresetApi {
  "GET /api/profiles/presets": {
    query: { profileIds?: string; metadataOnly?: 1 };
    reply: PresetList;
  };
  /** For more profiles than fit into an address, and for whoever tells what they know: the answer is what is new to them. */
  "POST /api/profiles/presets/list": {
    body: {
      profileIds: string[];
      metadataOnly?: true;
      knownPresets?: ReturnType<typeof knownPresetSyncEntries>;
    };
    reply: PresetList;
  };
  "GET /api/profiles/:profileId/presets/:presetId": { reply: OnePreset };
  "GET /api/profiles/:profileId/presets/:presetId/document": { reply: FileReply };
  "PUT /api/profiles/:profileId/presets": {
    body: { preset: Partial<PresetResume>; fileName: string; mimeType: string; base64: string };
    reply: OnePreset;
  };
  "DELETE /api/profiles/:profileId/presets/:presetId": Nothing;
}
