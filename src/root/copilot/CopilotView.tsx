import { CopilotPage } from "../../copilot/CopilotPage";
import { createCopilot } from "../../copilot/copilot";
import { useStore } from "../../kit";
import { together } from "../../lib/store";
import { shownView } from "../navigation/navigation";
import { beforeLeaving } from "../workspace/leaving";
import { perWorkspace } from "../workspace/perWorkspace";
import { copilotInputs } from "./inputs";

const currentCopilot = perWorkspace(() => {
  const copilot = createCopilot(copilotInputs);
  return { ...copilot, stop: together(beforeLeaving(copilot.session.settle), copilot.stop) };
});

export function CopilotView() {
  const isShown = useStore(shownView, (view) => view === "copilot");
  return <CopilotPage copilot={currentCopilot()} isShown={isShown} />;
}
