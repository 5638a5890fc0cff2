import { spawnSync } from "node:child_process";
import { randomUUID } from "node:crypto";
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { App, IpcMain, Shell } from "electron";
import { handle, handleResult } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { defaultRecordingsFolder } from "#lib/recordingsFolder";
import { asRecord, isFiniteNumber, trimmedText } from "#lib/values";
import { absolutePath, bytesOf, requireExisting, requirePath } from "../received";

export interface FilesDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle">;
  shell: Pick<Shell, "openExternal" | "openPath">;
}

const SET_WINDOWS_TIMES = [
  "$item = Get-Item -LiteralPath $env:KESTROVA_FILE",
  "$time = [DateTimeOffset]::FromUnixTimeMilliseconds([long]$env:KESTROVA_FILE_TIME).LocalDateTime",
  "$item.CreationTime = $time",
  "$item.LastWriteTime = $time",
  "$item.LastAccessTime = $time",
].join("; ");

/** Node cannot set a creation time, which Windows shows first. Failing that, the other times stand. */
function setWindowsFileTimes(path: string, timeMs: number): void {
  spawnSync("powershell.exe", ["-NoProfile", "-NonInteractive", "-Command", SET_WINDOWS_TIMES], {
    env: { ...process.env, KESTROVA_FILE: path, KESTROVA_FILE_TIME: String(Math.round(timeMs)) },
    stdio: "ignore",
    windowsHide: true,
  });
}

/** Writes the whole file, its folder too when that is missing. One that is there stays until the new one is complete. */
export function writeWholeFile(path: string, bytes: Uint8Array | undefined): void {
  // Without a message the reply carries the channel's own text.
  if (!bytes) throw new Error();
  mkdirSync(dirname(path), { recursive: true });
  const beside = join(dirname(path), `.${randomUUID()}.part`);
  try {
    writeFileSync(beside, bytes);
    renameSync(beside, path);
  } catch (failure) {
    rmSync(beside, { force: true });
    throw failure;
  }
}

/** The user's videos folder, also on a system that names none. */
export function videosDir(app: Pick<App, "getPath">): string {
  try {
    return app.getPath("videos");
  } catch {
    return join(app.getPath("documents"), "Videos");
  }
}

const resumesDir = (app: Pick<App, "getPath">) => join(app.getPath("userData"), "resumes");

/** None where a link leads to a folder of the person's own, or where there is no folder that can be read. */
function namesInResumesDir(folder: string): string[] {
  try {
    return lstatSync(folder).isSymbolicLink() ? [] : readdirSync(folder);
  } catch {
    return [];
  }
}

/**
 * What lies there are copies, which are made again when they are missing. On the disk they would outlast their profiles,
 * and whoever was signed in.
 */
export function emptyResumesDir(app: Pick<App, "getPath">): void {
  const folder = resumesDir(app);
  for (const name of namesInResumesDir(folder)) {
    try {
      rmSync(join(folder, name), { recursive: true, force: true });
    } catch {
      // Another program holds it until the next time.
    }
  }
}

function webAddress(value: unknown): string {
  const text = trimmedText(value);
  if (!text) throw new Error("url is required.");
  const url = new URL(text);
  if (!["http:", "https:"].includes(url.protocol)) throw new Error("Only http(s) URLs are allowed.");
  return url.href;
}

export function registerFiles({ app, ipcMain, shell }: FilesDependencies): void {
  handleResult(ipcMain, bridgeMembers.saveBlob, "Failed to save file", (bytes, file, options) => {
    const path = requirePath(file, "Invalid file path");
    writeWholeFile(path, bytesOf(bytes));
    const { modifiedTimeMs } = asRecord(options);
    if (!isFiniteNumber(modifiedTimeMs)) return;
    const time = new Date(modifiedTimeMs);
    utimesSync(path, time, time);
    if (process.platform === "win32") setWindowsFileTimes(path, modifiedTimeMs);
  });
  handle(ipcMain, bridgeMembers.fileExists, (_event, file) => existsSync(absolutePath(file)));
  handleResult(ipcMain, bridgeMembers.readFile, "Failed to read file", (file) =>
    readFileSync(requireExisting(file, "Invalid file path", "File not found")),
  );
  handleResult(ipcMain, bridgeMembers.deleteFile, "Failed to delete file", (file) => {
    rmSync(requirePath(file, "Invalid file path"), { force: true });
  });
  handle(ipcMain, bridgeMembers.getResumesDir, () => resumesDir(app));
  handle(ipcMain, bridgeMembers.getVideosDir, async () => {
    // The Co-pilot checks the folder before anything is written there, and says so when it is missing.
    await mkdir(defaultRecordingsFolder(videosDir(app)), { recursive: true }).catch(() => {});
    return videosDir(app);
  });
  handleResult(ipcMain, bridgeMembers.openPath, "Failed to open path", async (file) => {
    const path = requireExisting(trimmedText(file), "Invalid path", "Path does not exist");
    const refusal = await shell.openPath(path);
    if (refusal) throw new Error(refusal);
  });
  handleResult(ipcMain, bridgeMembers.openExternal, "Could not open URL.", async (link) => {
    await shell.openExternal(webAddress(asRecord(link).url));
  });
}
