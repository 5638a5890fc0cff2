import { derive } from "#lib/store";
import type { SettingsInputs } from "../../notifications/settings/settingsInputs";
import { appearance, setAppearanceMode, setColorTheme } from "../navigation/appearance";
import { navigation, setNavLayout } from "../navigation/navigation";
import { session } from "../session/session";
import { signOut } from "../session/signIn";
import {
  appUpdate,
  handleCheckForUpdates,
  handleDownloadUpdate,
  handleInstallUpdate,
  updateStatusText,
} from "./appUpdater";
import { applyWindowZoomFactor, windowZoomFactor } from "./settings";
import { saveUserSettings } from "./userSettings";

/** For the account drawer. */
export const settingsInputs: SettingsInputs = {
  session,
  signOut,
  look: {
    ...derive([appearance, navigation, windowZoomFactor], ({ mode, colorTheme }, { navLayout }, zoom) => ({
      mode,
      colorTheme,
      navLayout,
      zoom,
    })),
    setAppearanceMode,
    setColorTheme,
    setNavLayout,
    applyWindowZoomFactor,
  },
  async saveTimeZone(calendarTimezone) {
    const saved = await saveUserSettings(session.get()?.serverUrl ?? "", { calendarTimezone });
    return saved.calendarTimezone?.trim() || calendarTimezone;
  },
  updates: {
    ...derive([appUpdate], (update) => ({ ...update, statusText: updateStatusText(update) })),
    check: handleCheckForUpdates,
    download: handleDownloadUpdate,
    install: handleInstallUpdate,
  },
};
