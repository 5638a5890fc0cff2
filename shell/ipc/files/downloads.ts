import { readFileSync } from "node:fs";
import { join, resolve, sep } from "node:path";
import type { App, IpcMain } from "electron";
import type { DownloadReply } from "#bridge";
import { failureText, handle } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { bytesOf, requireExisting } from "../received";
import { writeWholeFile } from "./files";
import { freePath, sanitizePathSegment } from "./names";

export interface DownloadsDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle">;
}

/** The file in the profile's own folder inside the user's downloads; beside those that are there, as browsers do. */
function resolveDownloadTarget(downloadsDir: string, profileName: unknown, fileName: unknown): string {
  const file = sanitizePathSegment(fileName);
  if (!file) throw new Error("Invalid file name.");
  const target = join(downloadsDir, sanitizePathSegment(profileName, "Kestrova"), file);
  if (!resolve(target).startsWith(resolve(downloadsDir) + sep)) {
    throw new Error("Resolved path escapes the Downloads directory.");
  }
  return freePath(target);
}

export function registerDownloads({ app, ipcMain }: DownloadsDependencies): void {
  function download(
    profileName: unknown,
    fileName: unknown,
    read: () => Uint8Array | undefined,
  ): DownloadReply {
    try {
      const filePath = resolveDownloadTarget(app.getPath("downloads"), profileName, fileName);
      writeWholeFile(filePath, read());
      return { ok: true, filePath };
    } catch (failure) {
      return { ok: false, error: failureText(failure, "Failed to download file") };
    }
  }

  handle(ipcMain, bridgeMembers.downloadToProfileFolder, (_event, bytes, profileName, fileName) =>
    download(profileName, fileName, () => bytesOf(bytes)),
  );
  handle(ipcMain, bridgeMembers.downloadFromPath, (_event, source, profileName, fileName) =>
    download(profileName, fileName, () =>
      readFileSync(requireExisting(source, "Invalid source path", "Source file not found")),
    ),
  );
}
