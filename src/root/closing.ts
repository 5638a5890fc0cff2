import { windowEvents } from "../lib/backend/environment";
import { session } from "./session/session";
import { keepUnsavedSettings, saveSettingsNow } from "./settings/settings";
import { keepUnsavedAppState, saveAppStateNow } from "./workspace/saving";

/** Changes are saved a moment after they were made. The window may go before that. */
export function followClosing(): () => void {
  const listeners = {
    /** Whoever turns away from the window may be about to quit. */
    blur() {
      void saveAppStateNow();
      void saveSettingsNow();
    },
    /** From now on no request is sure to arrive. */
    pagehide() {
      if (!session.get()) return;
      keepUnsavedAppState();
      keepUnsavedSettings();
    },
  };
  const events = windowEvents();
  for (const [name, listener] of Object.entries(listeners)) events.addEventListener(name, listener);
  return () => {
    for (const [name, listener] of Object.entries(listeners)) events.removeEventListener(name, listener);
  };
}
