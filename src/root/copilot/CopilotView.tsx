import { useStore } from "#kit";
import { onChange, together } from "#lib/store";
import { CopilotPage } from "../../copilot/CopilotPage";
import { createCopilot } from "../../copilot/copilot";
import { shownView } from "../navigation/navigation";
import { access } from "../session/access";
import { beforeLeaving } from "../workspace/leaving";
import { perWorkspace } from "../workspace/perWorkspace";
import { copilotInputs } from "./forCopilot";

const LEAVING_CALL = {
  title: "Leave the running call?",
  text: "Its captions and its recording would stop here.",
  confirmLabel: "Leave the call",
  danger: true,
};

const currentCopilot = perWorkspace(() => {
  const copilot = createCopilot(copilotInputs);
  const { settle, isCallRunning } = copilot.session;
  // A role that loses the view loses the Pause button with it: microphone and screen must not stay captured unseen.
  const stopGuarding = onChange(access, ({ canAccessCopilot }) => canAccessCopilot || settle());
  return {
    ...copilot,
    stop: together(
      beforeLeaving(settle, () => (isCallRunning() ? LEAVING_CALL : null)),
      stopGuarding,
      copilot.stop,
    ),
  };
});

export function CopilotView() {
  const isShown = useStore(shownView, (view) => view === "copilot");
  return <CopilotPage copilot={currentCopilot()} isShown={isShown} />;
}
