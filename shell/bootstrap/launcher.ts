import { connect } from "node:net";
import type { App } from "electron";

/**
 * `npm start` keeps a line to the application, which quits when that ends. Windows has no signal that asks a program to quit,
 * only one that ends it with a recording half written, and Electron has no channel to its parent there.
 */
export function followLauncher(app: Pick<App, "quit">): void {
  const port = Number(process.env.KESTROVA_LAUNCHER_PORT);
  if (!port) return;
  connect(port, "127.0.0.1")
    .on("error", () => {
      // It closes all the same.
    })
    .on("close", () => app.quit())
    .resume();
}
