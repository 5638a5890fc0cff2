/*
 * Holds the chosen appearance and the system's own preference, and derives from both the mode that
 * is drawn. The setters only patch the store; saving and painting happen while `followAppearance`
 * is running, and end with the function it returns.
 */
import {
  applyAppearanceToDocument,
  loadAppearanceSettings,
  resolveThemeMode,
  saveAppearanceSettings,
} from "#client/ui/appearance";
import type { AppearanceMode, ColorTheme } from "#lib/records/settings";
import { derive, onChange, patchStore, together } from "#lib/store";
import { outside } from "../outside";
import { windowStore } from "../stores";

export const appearance = windowStore(() => loadAppearanceSettings(outside.storage));

export const setAppearanceMode = (mode: AppearanceMode) => patchStore(appearance, { mode });
export const setColorTheme = (colorTheme: ColorTheme) => patchStore(appearance, { colorTheme });

/**
 * Without a window this is undefined, and the preference then counts as dark.
 */
const darkPreference = globalThis.window?.matchMedia("(prefers-color-scheme: dark)");

const systemPrefersDark = windowStore(() => darkPreference?.matches ?? true);

export const resolvedThemeMode = derive([appearance, systemPrefersDark], ({ mode }, prefersDark) =>
  resolveThemeMode(mode, prefersDark),
);

const SLIDE_CHECK_MS = 50;

/** Draws the window as it was chosen, and remembers the choice. A view that is sliding in is not repainted midway. */
export function followAppearance(): () => void {
  let cancelWait = () => {};
  const root = globalThis.document?.documentElement;
  // Each call drops the wait before it, so repeated changes leave at most one pending. During a
  // slide it asks again every 50 ms, and reads the stores only when it paints, so the latest
  // choice wins.
  const apply = () => {
    cancelWait();
    const isTabTransitioning = root?.hasAttribute("data-tab-slide");
    if (isTabTransitioning) cancelWait = outside.after(SLIDE_CHECK_MS, apply);
    else if (root) applyAppearanceToDocument(appearance.get(), systemPrefersDark.get(), root);
  };
  const readPreference = () => systemPrefersDark.set(darkPreference?.matches ?? true);
  const save = () => saveAppearanceSettings(appearance.get(), outside.storage);

  apply();
  save();
  darkPreference?.addEventListener("change", readPreference);
  // The last entry stops a pending repaint, which could otherwise still paint after the end.
  return together(
    onChange(appearance, save),
    onChange(appearance, apply),
    onChange(systemPrefersDark, apply),
    () => darkPreference?.removeEventListener("change", readPreference),
    () => cancelWait(),
  );
}
