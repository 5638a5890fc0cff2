import { KestrovaPage } from "../../jobs/KestrovaPage";
import { jobsInputs } from "./inputs";

export function JobsView() {
  return <KestrovaPage jobs={jobsInputs} />;
}
