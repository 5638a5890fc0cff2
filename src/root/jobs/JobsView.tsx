import { JobsPage } from "../../jobs/JobsPage";
import { ChipWindows } from "../../tailoring/chip/ChipWindows";
import { chipInputs } from "../tailoring/forTailoring";
import { jobsInputs } from "./forJobs";

export function JobsView() {
  return (
    <ChipWindows inputs={chipInputs}>
      <JobsPage jobs={jobsInputs} />
    </ChipWindows>
  );
}
