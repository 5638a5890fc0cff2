/*
 * Answers three requests of a page: where to save a file, which folder to use, and to put text on
 * the clipboard. What the page sends is of unknown type, so each handler reads it field by field
 * and falls back to a default before Electron sees it. A dialog closed without a choice is an
 * ordinary answer and no error.
 */
import type { App, Clipboard, Dialog, FileFilter, IpcMain } from "electron";
import { handleResult } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asList, asRecord, asText, firstText, isRecord, trimmedText } from "#lib/values";
import { videosDir } from "./files/files";

export interface DialogsDependencies {
  app: Pick<App, "getPath">;
  clipboard: Pick<Clipboard, "writeText">;
  dialog: Pick<Dialog, "showOpenDialog" | "showSaveDialog">;
  ipcMain: Pick<IpcMain, "handle">;
}

/** The filters that name at least one extension; undefined without any. */
function readFileFilters(filters: unknown): FileFilter[] | undefined {
  // Extensions are sifted before the filters: ["mp4", " "] becomes ["mp4"], while a filter with ["
  // "] alone ends with none and is dropped.
  const usable = asList(filters)
    .filter(isRecord)
    .map((filter) => ({
      name: asText(filter.name, "File"),
      extensions: asList(filter.extensions).filter(
        (extension): extension is string => trimmedText(extension) !== "",
      ),
    }))
    .filter(({ extensions }) => extensions.length > 0);
  return usable.length > 0 ? usable : undefined;
}

export function registerDialogs({ app, clipboard, dialog, ipcMain }: DialogsDependencies): void {
  handleResult(ipcMain, bridgeMembers.showSaveFileDialog, "Failed to open save dialog.", async (wanted) => {
    const { title, defaultPath, filters } = asRecord(wanted);
    const choice = await dialog.showSaveDialog({
      title: firstText(title, "Save file"),
      defaultPath: trimmedText(defaultPath) || undefined,
      filters: readFileFilters(filters),
    });
    // An empty path counts as cancelled too, so an answer that is not cancelled has a path.
    const filePath = choice.canceled ? "" : choice.filePath;
    return { cancelled: !filePath, filePath };
  });
  handleResult(ipcMain, bridgeMembers.pickDirectory, "Failed to pick directory", async (wanted) => {
    const { title, defaultPath } = asRecord(wanted);
    const choice = await dialog.showOpenDialog({
      title: firstText(title, "Select recording folder"),
      defaultPath: trimmedText(defaultPath) || videosDir(app),
      properties: ["openDirectory", "createDirectory"],
    });
    // The dialog returns a list, of which the first folder counts; a cancelled dialog or an empty
    // list gives null.
    return (!choice.canceled && choice.filePaths[0]) || null;
  });
  handleResult(ipcMain, bridgeMembers.writeClipboardText, "Failed to write clipboard text", async (text) => {
    // The text is taken as it is, spaces included; an empty string passes as well and empties the
    // clipboard.
    if (typeof text !== "string") throw new Error("Invalid clipboard text");
    await clipboard.writeText(text);
  });
}
