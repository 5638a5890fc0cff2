import { copyFileSync, existsSync, mkdtempSync } from "node:fs";
import { readdir, rm, stat } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import type { App, IpcMain } from "electron";
import { on } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { trimmedText } from "#lib/values";
import { absolutePath } from "../received";
import { sanitizePathSegment } from "./names";

export interface DragOutDependencies {
  app: Pick<App, "getPath">;
  getAssetPath: (fileName: string) => string;
  ipcMain: Pick<IpcMain, "on">;
}

const COPY_FOLDER = "kestrova-drag-";
/** An application form reads the file only when it is sent. */
const COPY_LIFETIME_MS = 24 * 60 * 60 * 1000;

/** Copies the file under the name that the receiver shall see, into a folder of its own. */
function copyForDrag(source: string, cleanName: string, tempDir: string): string {
  const extension = extname(source);
  const name = sanitizePathSegment(basename(cleanName, extension) + extension, basename(source));
  const copy = join(mkdtempSync(join(tempDir, COPY_FOLDER)), name);
  copyFileSync(source, copy);
  return copy;
}

async function removeOldCopies(tempDir: string): Promise<void> {
  const removals = (await readdir(tempDir)).map(async (name) => {
    if (!name.startsWith(COPY_FOLDER)) return;
    const folder = join(tempDir, name);
    const { mtimeMs } = await stat(folder);
    if (Date.now() - mtimeMs > COPY_LIFETIME_MS) await rm(folder, { recursive: true, force: true });
  });
  // One that another program holds waits for the next start; another user's stays.
  await Promise.allSettled(removals);
}

/** Lets the user drag a file out of the window. */
export function registerDragOut({ app, getAssetPath, ipcMain }: DragOutDependencies): void {
  removeOldCopies(app.getPath("temp")).catch(() => {
    // Without such a folder there are no copies.
  });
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
