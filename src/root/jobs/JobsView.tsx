import { KestrovaPage } from "../../jobs/KestrovaPage";
import { PresetPicker } from "../presets/PresetPicker";
import { jobsInputs } from "./inputs";

export function JobsView() {
  return (
    <>
      <KestrovaPage jobs={jobsInputs} />
      <PresetPicker />
    </>
  );
}
