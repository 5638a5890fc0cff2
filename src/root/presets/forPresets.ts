import { derive } from "#lib/store";
import type { ProfilePresets } from "../../profiles/profilesInputs";
import { showFailure } from "../toast";
import { presetWork, removePresetResume, uploadPresetResume } from "./adding";
import { loadPresetPdf } from "./documents";
import { fetchAndMergeRemotePresets, presetsByProfileId } from "./library";

/** For the profiles view. */
export const profilePresets: ProfilePresets = {
  ...derive([presetsByProfileId, presetWork], (lists, { presetUploadBusyProfileId }) => ({
    presetsByProfileId: lists,
    presetUploadBusyProfileId,
  })),
  // A card can do without its count.
  countPresets: (profileIds) => void fetchAndMergeRemotePresets(profileIds).catch(() => {}),
  fetchProfilePresets: (profileId) =>
    fetchAndMergeRemotePresets([profileId]).catch((error) =>
      showFailure(error, "Failed to load preset resumes."),
    ),
  uploadPresetResume,
  removePresetResume,
  loadPresetPdf,
};
