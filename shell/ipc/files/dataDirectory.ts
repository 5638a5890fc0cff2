import { mkdirSync } from "node:fs";
import { join } from "node:path";
import type { App } from "electron";

/** The folder for the application's own small files. It is made anew should it have gone missing meanwhile. */
export function dataDirPath(app: Pick<App, "getPath">): string {
  const folder = join(app.getPath("userData"), "kestrova");
  mkdirSync(folder, { recursive: true });
  return folder;
}
