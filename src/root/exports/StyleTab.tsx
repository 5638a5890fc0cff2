import { derive } from "../../lib/store";
import { ResumeStyleTools } from "../../tailoring/style/ResumeStyleTools";
import type { PreviewSources, ResumeStyle } from "../../tailoring/style/styleInputs";
import { kestrovaFocusedJobId, otherRows, resultsByRowAndProfile, rows } from "../jobs/records/workingCopies";
import { activeProfile, activeProfileId, profiles } from "../profiles/profiles";
import { workspaceStore } from "../stores";
import { loadFullResult } from "../tailoring/fullResult";
import {
  activeStyle,
  exportSettings,
  selectExportPreset,
  setHiddenSectionsForProfile,
  setStyleOverridesForProfile,
  styleOf,
} from "./exportSettings";

const style: ResumeStyle = {
  ...activeStyle,
  selectExportPreset,
  setHiddenSections: (sections) => setHiddenSectionsForProfile(activeProfileId.get(), sections),
  setStyleOverrides: (overrides) => setStyleOverridesForProfile(activeProfileId.get(), overrides),
};

/** It outlasts a look at another tab. */
const previewExampleKey = workspaceStore(() => "");

const sources: PreviewSources = {
  ...derive(
    [
      activeProfile,
      profiles,
      resultsByRowAndProfile,
      rows,
      otherRows,
      kestrovaFocusedJobId,
      previewExampleKey,
      exportSettings,
    ],
    (active, known, results, listed, others, focused, selectedPreviewExampleKey, settings) => ({
      activeProfile: active,
      profiles: known,
      results,
      rows: [...others, ...listed],
      kestrovaFocusedJobId: focused,
      selectedPreviewExampleKey,
      styleOf: (profile, result) => styleOf(settings, profile, result),
    }),
  ),
  selectPreviewExample: (key) => previewExampleKey.set(key),
  loadFullResult,
};

export function StyleTab() {
  return <ResumeStyleTools style={style} sources={sources} />;
}
