import { useStore } from "#kit";
import { PresetAtsPickerModal } from "../../tailoring/presets/PresetAtsPickerModal";
import { profiles } from "../profiles/profiles";
import { loadPresetPdf } from "./documents";
import { applyPresetResumeToRow, closePresetPicker, presetPicker } from "./picker";

export function PresetPicker() {
  const picker = useStore(presetPicker);
  const profile = useStore(profiles, (known) => known.find(({ id }) => id === picker?.profileId));
  if (!picker || !profile) return null;
  return (
    <PresetAtsPickerModal
      key={picker.rowId}
      rowTitle={picker.rowTitle}
      profile={profile}
      candidates={picker.candidates}
      hasDescription={picker.hasDescription}
      selecting={picker.isSelecting}
      onClose={closePresetPicker}
      onSelect={applyPresetResumeToRow}
      loadPresetPdf={(presetId) => loadPresetPdf(profile.id, presetId)}
    />
  );
}
