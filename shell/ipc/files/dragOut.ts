import { copyFileSync, existsSync, mkdtempSync, rmSync } from "node:fs";
import { basename, extname, join } from "node:path";
import type { App, IpcMain } from "electron";
import { on } from "../../../bridge/main";
import { bridgeMembers } from "../../../bridge/members";
import { trimmedText } from "../../../src/lib/values";
import { absolutePath } from "../received";

export interface DragOutDependencies {
  app: Pick<App, "getPath">;
  getAssetPath: (fileName: string) => string;
  ipcMain: Pick<IpcMain, "on">;
}

/** Time for the program it is dropped on to read the copy. */
const COPY_LIFETIME_MS = 30_000;

/** Copies the file under the name that the receiver shall see, into a folder of its own. */
function copyForDrag(source: string, cleanName: string, tempDir: string): string {
  const extension = extname(source);
  const folder = mkdtempSync(join(tempDir, "kestrova-drag-"));
  setTimeout(() => rmSync(folder, { recursive: true, force: true }), COPY_LIFETIME_MS);
  const copy = join(folder, basename(cleanName, extension) + extension);
  copyFileSync(source, copy);
  return copy;
}

/** Lets the user drag a file out of the window. */
export function registerDragOut({ app, getAssetPath, ipcMain }: DragOutDependencies): void {
  on(ipcMain, bridgeMembers.startDrag, (event, source, cleanName) => {
    const path = absolutePath(source);
    if (!existsSync(path)) return;
    let file = path;
    if (trimmedText(cleanName)) {
      try {
        file = copyForDrag(path, trimmedText(cleanName), app.getPath("temp"));
      } catch (failure) {
        console.warn("[files] The file is dragged under its own name", failure);
      }
    }
    event.sender.startDrag({ file, icon: getAssetPath("docs.ico") });
  });
}
