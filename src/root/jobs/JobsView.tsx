import { KestrovaPage } from "../../jobs/KestrovaPage";
import { ChipWindows } from "../../tailoring/chip/ChipWindows";
import { chipInputs } from "../tailoring/inputs";
import { jobsInputs } from "./inputs";

export function JobsView() {
  return (
    <ChipWindows inputs={chipInputs}>
      <KestrovaPage jobs={jobsInputs} />
    </ChipWindows>
  );
}
