/** What the Style tab is given. */
import { parseProgressKey } from "#lib/jobs/rows";
import { derive } from "#lib/store";
import { ownEntry } from "#lib/values";
import type { PreviewSources, ResumeStyle } from "../../tailoring/style/styleInputs";
import { kestrovaFocusedJobId, otherRows, resultsByRowAndProfile, rows } from "../jobs/records/workingCopies";
import { activeProfile, activeProfileId, profiles } from "../profiles/profiles";
import { workspaceStore } from "../stores";
import { loadFullResult } from "../tailoring/fullResult";
import {
  exportSettings,
  hasOwnersStyle,
  rememberExportPresetForProfile,
  selectExportPreset,
  setHiddenSectionsForProfile,
  setStyleOverridesForProfile,
  styleOf,
} from "./exportSettings";

/** It outlasts a look at another tab. */
const previewExampleKey = workspaceStore(() => "");

/** Of the resume in the preview. */
const shownStyle = derive(
  [exportSettings, activeProfile, resultsByRowAndProfile, previewExampleKey],
  (settings, profile, results, key) => {
    // The previewed key can outlive a change of the active profile. Its result is used only while
    // both belong together, or one person's tailored style would show for another.
    const isOfProfile = parseProgressKey(key)?.profileId === profile?.id;
    // Without an active profile the empty id carries no profileAccess, so styleOf takes the path
    // of one's own profiles and needs no result.
    return styleOf(settings, profile ?? { id: "" }, isOfProfile ? ownEntry(results, key) : undefined);
  },
);

/**
 * The first choice for a teammate's profile changes one thing about its resumes. All else stays as it was shown, and the
 * layout tells from then on that something was chosen.
 */
const choosing =
  <Choice>(choose: (choice: Choice) => void) =>
  (choice: Choice): void => {
    // The profile is read at the time of the choice, not when the setter is made, so one set of
    // setters serves whichever profile is active.
    const profile = activeProfile.get();
    // True only until the first of the three writes below, since an entry in any of the maps ends
    // the owner's style. Later choices go straight to choose.
    if (profile && hasOwnersStyle(exportSettings.get(), profile)) {
      // All three are read before anything is written. After the first write shownStyle would come
      // from the chosen settings, and the tailored sections and overrides would be lost.
      const { selectedExportPreset, hiddenSections, styleOverrides } = shownStyle.get();
      rememberExportPresetForProfile(profile.id, selectedExportPreset);
      setHiddenSectionsForProfile(profile.id, hiddenSections);
      setStyleOverridesForProfile(profile.id, styleOverrides);
    }
    // Comes last, so that the choice replaces its part of the copied style. Before the copying, a
    // new accent colour would be overwritten by the old one.
    choose(choice);
  };

/**
 * Reading goes through the derived store that is spread in here, and writing through the wrapped
 * setters, whose changes to exportSettings come back by way of shownStyle.
 */
export const style: ResumeStyle = {
  ...shownStyle,
  selectExportPreset: choosing(selectExportPreset),
  setHiddenSections: choosing((sections) => setHiddenSectionsForProfile(activeProfileId.get(), sections)),
  setStyleOverrides: choosing((overrides) => setStyleOverridesForProfile(activeProfileId.get(), overrides)),
};

export const sources: PreviewSources = {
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
      // Bound to the settings of this derivation, so a change of exportSettings hands the previews
      // a new function along with the new state.
      styleOf: (profile, result) => styleOf(settings, profile, result),
    }),
  ),
  selectPreviewExample: (key) => previewExampleKey.set(key),
  loadFullResult,
};
