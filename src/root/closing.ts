/** The window, or its person, may go at any moment: in the middle of a call, or before the last changes were saved. */
import { onWindowEvent } from "#client/backend/environment";
import { together } from "#lib/store";
import { outside } from "./outside";
import { saveSettingsNow } from "./settings/settings";
import { asksBeforeLeaving, finishBeforeLeaving, mayLeave } from "./workspace/leaving";
import { saveAppStateNow } from "./workspace/saving";

export async function saveChangesNow(): Promise<void> {
  await Promise.allSettled([saveAppStateNow(), saveSettingsNow()]);
}

/** On macOS the menu loads the window anew. */
async function beforeReload(event: Event): Promise<void> {
  if (!asksBeforeLeaving()) return;
  event.preventDefault();
  if (!(await mayLeave())) return;
  await finishBeforeLeaving();
  outside.reload();
}

export function followClosing(): () => void {
  const { bridge } = outside;
  return together(
    bridge.onQuitChosen?.(async () => bridge.answerQuit?.(await mayLeave())),
    onWindowEvent("beforeunload", beforeReload),
    // Whoever turns away from the window may be about to quit.
    onWindowEvent("blur", saveChangesNow),
  );
}
