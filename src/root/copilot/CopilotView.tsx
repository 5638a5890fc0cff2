import { CopilotPage } from "../../copilot/CopilotPage";
import { createCopilot } from "../../copilot/copilot";
import { together } from "../../lib/store";
import { beforeLeaving } from "../workspace/leaving";
import { perWorkspace } from "../workspace/perWorkspace";
import { copilotInputs } from "./inputs";

const currentCopilot = perWorkspace(() => {
  const copilot = createCopilot(copilotInputs);
  return { ...copilot, stop: together(beforeLeaving(copilot.session.settle), copilot.stop) };
});

export const CopilotView = () => <CopilotPage copilot={currentCopilot()} />;
