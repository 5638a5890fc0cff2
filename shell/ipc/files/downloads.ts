import { copyFileSync, mkdirSync } from "node:fs";
import { basename, dirname, join, resolve, sep } from "node:path";
import type { App, IpcMain } from "electron";
import type { DownloadReply } from "../../../bridge";
import { failureText, handle } from "../../../bridge/main";
import { bridgeMembers } from "../../../bridge/members";
import { trimmedText } from "../../../src/lib/values";
import { bytesOf, requireExisting } from "../received";
import { writeWholeFile } from "./files";

export interface DownloadsDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle">;
}

/** A name that stays one name in a path: no folders, no way up. */
function sanitizePathSegment(value: unknown, fallback = ""): string {
  const name = basename(trimmedText(value)).replace(/[/\\]/g, "");
  return /^\.*$/.test(name) ? fallback : name;
}

/** The file in the profile's own folder inside the user's downloads. */
function resolveDownloadTarget(downloadsDir: string, profileName: unknown, fileName: unknown): string {
  const file = sanitizePathSegment(fileName);
  if (!file) throw new Error("Invalid file name.");
  const target = join(downloadsDir, sanitizePathSegment(profileName, "Kestrova"), file);
  if (!resolve(target).startsWith(resolve(downloadsDir) + sep)) {
    throw new Error("Resolved path escapes the Downloads directory.");
  }
  return target;
}

export function registerDownloads({ app, ipcMain }: DownloadsDependencies): void {
  function download(profileName: unknown, fileName: unknown, fill: (target: string) => void): DownloadReply {
    try {
      const filePath = resolveDownloadTarget(app.getPath("downloads"), profileName, fileName);
      fill(filePath);
      return { ok: true, filePath };
    } catch (failure) {
      return { ok: false, error: failureText(failure, "Failed to download file") };
    }
  }

  handle(ipcMain, bridgeMembers.downloadToProfileFolder, (_event, bytes, profileName, fileName) =>
    download(profileName, fileName, (target) => writeWholeFile(target, bytesOf(bytes))),
  );
  handle(ipcMain, bridgeMembers.downloadFromPath, (_event, source, profileName, fileName) =>
    download(profileName, fileName, (target) => {
      const path = requireExisting(source, "Invalid source path", "Source file not found");
      mkdirSync(dirname(target), { recursive: true });
      copyFileSync(path, target);
    }),
  );
}
