import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { App } from "electron";

/** Address of the development server that serves the page; `npm run dev` sets it. */
export const PAGE_ADDRESS_VARIABLE = "KESTROVA_PAGE_URL";
export const DEFAULT_PAGE_ADDRESS = "http://127.0.0.1:5173";

export function isTruthyEnvFlag(value: string | undefined): boolean {
  return ["1", "true", "yes", "on"].includes(value?.trim().toLowerCase() ?? "");
}

export function isDevelopmentMode(app: Pick<App, "isPackaged">, environment = process.env): boolean {
  if (app.isPackaged) return false;
  return Boolean(environment[PAGE_ADDRESS_VARIABLE]) || environment.NODE_ENV === "development";
}

/** The workspace draws its own title bar where the system's would not match it. */
export function shouldUseCustomWindowFrame(platform = process.platform): boolean {
  return platform !== "darwin";
}

/**
 * The windows are X11's there too, which Wayland shows; but it keeps from them what happens over the others, and asks the
 * person before each look at the screen.
 */
export const IS_WAYLAND_SESSION = process.platform === "linux" && process.env.XDG_SESSION_TYPE === "wayland";

function manifestVersion(appDir: string): unknown {
  try {
    return JSON.parse(readFileSync(join(appDir, "package.json"), "utf8")).version;
  } catch {
    return undefined;
  }
}

export function getAppDisplayVersion(app: Pick<App, "getAppPath" | "getVersion">): string {
  const version = manifestVersion(app.getAppPath());
  return (typeof version === "string" && version.trim()) || app.getVersion().trim() || "0.0.0";
}

export interface AssetPlaces {
  installed: boolean;
  appDir: string;
  resourcesDir: string;
  platform?: NodeJS.Platform;
}

/** The file of an icon. Only Windows reads ICO files: elsewhere its PNG twin is meant. */
export function assetPath(fileName: string, places: AssetPlaces): string {
  const { installed, appDir, resourcesDir, platform = process.platform } = places;
  const name = platform === "win32" ? fileName : fileName.replace(/\.ico$/, ".png");
  return installed ? join(resourcesDir, name) : join(appDir, "assets", name);
}
