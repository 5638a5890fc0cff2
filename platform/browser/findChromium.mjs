import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const names = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"];

/** Where browsers are installed that are not on the PATH. */
function knownPlaces() {
  if (process.platform === "darwin") {
    return ["Chromium", "Google Chrome", "Microsoft Edge"].map(
      (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
    );
  }
  if (process.platform !== "win32") return [];
  const roots = [process.env.PROGRAMFILES, process.env["PROGRAMFILES(X86)"], process.env.LOCALAPPDATA];
  return roots
    .filter(Boolean)
    .flatMap((root) => ["Chromium", "Google\\Chrome", "Microsoft\\Edge"].map((name) => [root, name]))
    .map(([root, name]) =>
      join(root, name, "Application", name.endsWith("Edge") ? "msedge.exe" : "chrome.exe"),
    );
}

function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The installed Chromium, or one of its kin; `CHROMIUM_PATH` names another. Plain JavaScript, as the launcher asks too. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...onPath, ...knownPlaces()].find(canRun);
}

/** Chromium, and Electron with it, refuses to start as root with its sandbox. */
export const sandboxSwitches = process.getuid?.() === 0 ? ["--no-sandbox"] : [];
