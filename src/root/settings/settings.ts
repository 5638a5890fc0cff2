/** The settings that follow the account: taken over when somebody signs in, and saved after every change. */

import { clampWindowZoomFactor, DEFAULT_WINDOW_ZOOM } from "#client/ui/windowZoom";
import type { UserSettings } from "#lib/records/settings";
import { derive, onChange, together } from "#lib/store";
import { appearance, setAppearanceMode, setColorTheme } from "../navigation/appearance";
import { navigation, setNavCollapsed, setNavLayout } from "../navigation/navigation";
import { subscribeServerReturn } from "../notifications/feed";
import { outside } from "../outside";
import { createSaver } from "../saver";
import { clientId, session, workspaceIdentity } from "../session/session";
import { windowStore } from "../stores";
import { withUnsaved } from "../unsaved";
import { rememberWorkspace } from "../workspace/phase";
import { answerOverlay } from "./answerOverlay";
import { appTimeZone, changeAppTimeZone } from "./timeZone";
import { DEFAULT_ANSWER_DISPLAY, loadUserSettings, saveUserSettings } from "./userSettings";

export const windowZoomFactor = windowStore(() => DEFAULT_WINDOW_ZOOM);

export function applyWindowZoomFactor(factor: number): void {
  windowZoomFactor.set(clampWindowZoomFactor(factor));
}

/** What is shown, in the form in which the server keeps it. */
export const userSettings = derive(
  [navigation, windowZoomFactor, appearance, appTimeZone, answerOverlay],
  ({ navLayout, navCollapsed }, zoom, { mode, colorTheme }, timeZone, overlay): Required<UserSettings> => ({
    navLayout,
    navCollapsed,
    windowZoomFactor: zoom,
    appearanceMode: mode,
    colorTheme,
    calendarTimezone: timeZone,
    copilotAnswerDisplay: overlay,
  }),
);

/** How each setting is taken over. */
const takeOver: { [Name in keyof Required<UserSettings>]: (setting: UserSettings[Name]) => void } = {
  navLayout: setNavLayout,
  navCollapsed: setNavCollapsed,
  windowZoomFactor: applyWindowZoomFactor,
  appearanceMode: (mode = "dark") => setAppearanceMode(mode),
  colorTheme: (theme = "cyan") => setColorTheme(theme),
  calendarTimezone: (timeZone = "") => timeZone.trim() && changeAppTimeZone(timeZone.trim()),
  copilotAnswerDisplay: (overlay) => answerOverlay.set({ ...DEFAULT_ANSWER_DISPLAY, ...overlay }),
};

export function applyUserSettings(settings: UserSettings): void {
  const apply = <Name extends keyof UserSettings>(name: Name) => takeOver[name](settings[name]);
  for (const name of Object.keys(takeOver)) apply(name as keyof UserSettings);
}

const SAVE_DELAY_MS = 700;

const saver = createSaver<UserSettings>(SAVE_DELAY_MS, clientId, async (settings, base) => {
  const current = session.get();
  if (!current) throw new Error("Nobody is signed in.");
  // A failure is silent: they are sent again with the next change, or when the server is back. Of two values for one thing
  // the later stays.
  await saveUserSettings(current.serverUrl, { ...settings, base, replace: true });
});

/** Whose settings are shown; "" until they were loaded, and till then nothing is saved. */
let appliedFor = "";

const userSettingsApplied = () => appliedFor !== "" && appliedFor === clientId.get();

/** What was changed here and has not reached the server yet wins over what the server sends. */
export function takeServerSettings(settings: UserSettings): void {
  // What is taken over is nobody's change.
  appliedFor = "";
  applyUserSettings(settings);
  saver.markSaved(userSettings.get());
  applyUserSettings(withUnsaved(clientId.get(), settings));
  appliedFor = clientId.get();
  saver.change(userSettings.get());
}

/** A failure is silent: the window keeps its settings, and saves none before it has the account's. */
async function loadSettings(): Promise<void> {
  const current = session.get();
  if (!current) return;
  const isSameWorkspace = rememberWorkspace();
  try {
    const settings = await loadUserSettings(current.serverUrl);
    if (isSameWorkspace()) takeServerSettings(settings);
  } catch {
    // Silent, as said above.
  }
}

export async function saveSettingsNow(): Promise<void> {
  if (!userSettingsApplied()) return;
  // What had no answer is sent again.
  saver.change(userSettings.get());
  await saver.flush();
}

export function followSettings(): () => void {
  const setZoom = (factor: number) => outside.bridge.windowSetZoomFactor?.(factor).catch(() => {});
  void setZoom(windowZoomFactor.get());
  appliedFor = "";
  void loadSettings();
  return together(
    onChange(windowZoomFactor, setZoom),
    onChange(userSettings, (settings) => userSettingsApplied() && saver.change(settings)),
    onChange(clientId, saver.stop),
    onChange(workspaceIdentity, loadSettings),
    subscribeServerReturn(() => void (userSettingsApplied() ? saveSettingsNow() : loadSettings())),
    saver.stop,
  );
}
