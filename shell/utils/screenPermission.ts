import type { App, SystemPreferences } from "electron";

export interface ScreenPermissionDependencies {
  app: Pick<App, "isPackaged">;
  systemPreferences: Pick<SystemPreferences, "getMediaAccessStatus">;
}

/**
 * What a person can do where macOS keeps the screen, or a call's sound, from Kestrova; undefined where nothing is in the way.
 * It gives nothing until they allow it, and a running program does not notice when they do.
 */
export function refusalOfSystem(
  what: string,
  { app, systemPreferences }: ScreenPermissionDependencies,
): string | undefined {
  if (process.platform !== "darwin" || systemPreferences.getMediaAccessStatus("screen") === "granted")
    return undefined;
  const program = app.isPackaged ? "Kestrova" : "the terminal that started Kestrova";
  return `macOS keeps ${what} from Kestrova. In System Settings, under Privacy & Security, Screen & System Audio Recording, allow ${program}; then start Kestrova again.`;
}
