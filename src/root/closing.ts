import { windowEvents } from "../lib/backend/environment";
import { sendBeyondWindow } from "../lib/backend/request";
import { session } from "./session/session";
import { saveSettingsLast } from "./settings/settings";
import { saveAppStateLast } from "./workspace/saving";

/** Changes are saved a moment after they were made. The window may go before that. */
export function followClosing(): () => void {
  const save = () => {
    if (!session.get()) return;
    sendBeyondWindow();
    saveAppStateLast();
    saveSettingsLast();
  };
  windowEvents().addEventListener("pagehide", save);
  return () => windowEvents().removeEventListener("pagehide", save);
}
