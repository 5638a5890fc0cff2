/*
 * Reads, checks and saves the window's mode and color theme, and puts them on the root element.
 * Loading treats the stored record as unknown data and repairs the two members separately, so a
 * bad mode does not cost the user the theme. The mode stays "system" in the record and is resolved
 * to dark or light when it is drawn.
 */
import { type AppearanceMode, COLOR_THEMES, type ColorTheme } from "#lib/records/settings";
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, asText, ownEntry } from "#lib/values";

export interface AppearanceSettings {
  mode: AppearanceMode;
  colorTheme: ColorTheme;
}

export const DEFAULT_APPEARANCE: Readonly<AppearanceSettings> = { mode: "dark", colorTheme: "cyan" };

const APPEARANCE_KEY = "kestrova.appearance.v2";

/** Other names of the themes that stored settings may hold. */
const FORMER_THEMES: Record<string, ColorTheme> = {
  ocean: "cyan",
  sunset: "amber",
  forest: "green",
  slate: "violet",
  windows: "win11",
  win: "win11",
};

export function isAppearanceMode(value: unknown): value is AppearanceMode {
  return value === "dark" || value === "light" || value === "system";
}

export function isColorTheme(value: unknown): value is ColorTheme {
  // The cast widens the list's element type, as includes would otherwise refuse an unknown value.
  return (COLOR_THEMES as readonly unknown[]).includes(value);
}

/**
 * A current name wins, then a former one, then the default: "rose" stays, "forest" becomes
 * "green", and a missing theme becomes "cyan".
 */
export function migrateColorTheme(value: unknown): ColorTheme {
  return isColorTheme(value)
    ? value
    : (ownEntry(FORMER_THEMES, asText(value)) ?? DEFAULT_APPEARANCE.colorTheme);
}

export function loadAppearanceSettings(storage: KeyValueStorage | null): AppearanceSettings {
  const { mode, colorTheme } = asRecord(readStoredJson(APPEARANCE_KEY, storage));
  return {
    mode: isAppearanceMode(mode) ? mode : DEFAULT_APPEARANCE.mode,
    colorTheme: migrateColorTheme(colorTheme),
  };
}

export function saveAppearanceSettings(settings: AppearanceSettings, storage: KeyValueStorage | null): void {
  writeStoredJson(APPEARANCE_KEY, settings, storage);
}

export function resolveThemeMode(mode: AppearanceMode, systemPrefersDark: boolean): "dark" | "light" {
  if (mode === "system") return systemPrefersDark ? "dark" : "light";
  return mode;
}

/** Draws the window in these settings: the style sheets of every view read the marks on its root element. */
export function applyAppearanceToDocument(
  { mode, colorTheme }: AppearanceSettings,
  systemPrefersDark: boolean,
  root: HTMLElement,
): void {
  const themeMode = resolveThemeMode(mode, systemPrefersDark);
  // With its second argument toggle sets the class instead of flipping it, so drawing twice
  // changes nothing.
  root.classList.toggle("dark", themeMode === "dark");
  root.dataset.themeMode = themeMode;
  // Keeps the choice itself, which may be "system", beside the resolved mode.
  root.dataset.themeSelection = mode;
  root.dataset.colorTheme = colorTheme;
  root.style.colorScheme = themeMode;
}
