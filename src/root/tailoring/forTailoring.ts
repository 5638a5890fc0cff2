import { derive } from "#lib/store";
import type { ChipInputs } from "../../tailoring/tailoringInputs";
import {
  ensureExportFile,
  exportBlobs,
  exportFaults,
  exportProgress,
  fetchPreviewDocument,
} from "../exports/exportFiles";
import { exportSettings, styleOf } from "../exports/exportSettings";
import { resultsByRowAndProfile, rows } from "../jobs/records/workingCopies";
import { presetWork } from "../presets/adding";
import { profileSelection, profiles } from "../profiles/profiles";
import { clientId } from "../session/session";
import { loadFullResult } from "./fullResult";
import { cancelChipBuild } from "./generating";
import {
  dismissRowProfileExport,
  persistApplicationQuestions,
  rescoreProfile,
  saveChipResumeToPresetLibrary,
  saveEditedChipResume,
} from "./results";
import { genProgress } from "./tailoringState";

/** For the result chips. */
export const chipInputs: ChipInputs = {
  workspace: derive(
    [clientId, profiles, profileSelection, exportSettings, presetWork],
    (id, list, { selectedProfileIds }, settings, { presetLibrarySaveBusyProfileId }) => ({
      clientId: id,
      profiles: list,
      selectedProfileIds,
      styleOf: (profile, result) => styleOf(settings, profile, result),
      presetLibrarySaveBusyProfileId,
    }),
  ),
  rows,
  results: {
    get: resultsByRowAndProfile.get,
    subscribe: resultsByRowAndProfile.subscribe,
    loadFullResult,
    saveEditedChipResume,
    rescoreProfile,
    persistApplicationQuestions,
    saveChipResumeToPresetLibrary,
    dismissRowProfileExport,
  },
  files: {
    ...derive([exportBlobs, exportProgress, exportFaults], (files, progress, faults) => ({
      exportBlobs: files,
      exportProgress: progress,
      exportFaults: faults,
    })),
    ensureExportFile,
    fetchPreviewDocument,
  },
  generation: { get: genProgress.get, subscribe: genProgress.subscribe, cancelChipBuild },
};
