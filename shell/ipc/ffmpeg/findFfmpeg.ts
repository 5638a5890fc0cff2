import { type Dirent, existsSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { failureText } from "#bridge/main";
import { runFfmpeg } from "./runFfmpeg";

/** Where an ffmpeg may be. */
export interface FfmpegPlaces {
  environment: NodeJS.ProcessEnv;
  getAssetPath: (fileName: string) => string;
  homeDir: string;
  platform: NodeJS.Platform;
  resourcesDir?: string;
}

export interface FfmpegProbe {
  available: boolean;
  /** The candidate that answered. */
  executable: string | null;
  version: string;
  searched: string[];
  /** What went wrong with each candidate before it. */
  attempts: string[];
}

const WINGET_PACKAGE = "Gyan.FFmpeg_";
const DEEPEST_PACKAGE_FOLDER = 6;
/** On no search path but the terminal's. */
const HOMEBREW_FFMPEG = ["/opt/homebrew/bin/ffmpeg", "/usr/local/bin/ffmpeg"];

function listFolder(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
}

function findFile(folder: string, name: string, level = 0): string | undefined {
  if (level > DEEPEST_PACKAGE_FOLDER) return undefined;
  for (const entry of listFolder(folder)) {
    const path = join(folder, entry.name);
    if (entry.isFile() && entry.name.toLowerCase() === name) return path;
    const found = entry.isDirectory() && findFile(path, name, level + 1);
    if (found) return found;
  }
  return undefined;
}

/** Windows' package manager installs for one user, and its programs reach the search path only after a new login. */
function findWingetFfmpeg(homeDir: string, name: string): string | undefined {
  const packages = join(homeDir, "AppData", "Local", "Microsoft", "WinGet", "Packages");
  for (const entry of listFolder(packages)) {
    if (!entry.isDirectory() || !entry.name.startsWith(WINGET_PACKAGE)) continue;
    const found = findFile(join(packages, entry.name), name);
    if (found) return found;
  }
  return undefined;
}

/** The programs to try, the strongest place first. One that names a file is left out when there is none. */
export function resolveFfmpegExecutables(places: FfmpegPlaces): string[] {
  const { environment, getAssetPath, homeDir, platform, resourcesDir } = places;
  const name = platform === "win32" ? "ffmpeg.exe" : "ffmpeg";
  const candidates: string[] = [];
  const spelling = (path: string) => (platform === "win32" ? path.toLowerCase() : path);

  function addExecutableCandidate(value: string | undefined): void {
    const candidate = value?.trim();
    if (!candidate || candidates.some((known) => spelling(known) === spelling(candidate))) return;
    const isPath = /[\\/]|^[a-z]:/i.test(candidate);
    if (!isPath || existsSync(candidate)) candidates.push(candidate);
  }

  addExecutableCandidate(environment.FFMPEG_PATH);
  addExecutableCandidate(getAssetPath(join("ffmpeg", name)));
  if (resourcesDir) {
    addExecutableCandidate(join(resourcesDir, name));
    addExecutableCandidate(join(resourcesDir, "ffmpeg", name));
  }
  addExecutableCandidate("ffmpeg");
  addExecutableCandidate(findWingetFfmpeg(homeDir, name));
  if (platform === "darwin") HOMEBREW_FFMPEG.forEach(addExecutableCandidate);
  return candidates;
}

/** Takes the first candidate that tells its version. */
export async function probeFfmpeg(searched: string[]): Promise<FfmpegProbe> {
  const attempts: string[] = [];
  for (const executable of searched) {
    try {
      const { output, errorOutput } = await runFfmpeg(executable, ["-version"]);
      const lines = `${output}\n${errorOutput}`.split(/\r?\n/).map((line) => line.trim());
      return { available: true, executable, version: lines.find(Boolean) ?? "", searched, attempts };
    } catch (failure) {
      attempts.push(`${executable}: ${failureText(failure, "")}`);
    }
  }
  return { available: false, executable: null, version: "", searched, attempts };
}
