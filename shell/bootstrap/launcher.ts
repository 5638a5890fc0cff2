import type { App } from "electron";

/**
 * `npm start` asks the application to quit by a message, for Windows has no signal that asks: it ends a program at once,
 * with a recording half written. A launcher that is gone, with its terminal for one, asks for the same.
 */
export function followLauncher(app: Pick<App, "quit">): void {
  process.on("message", (message) => message === "quit" && app.quit());
  process.on("disconnect", () => app.quit());
}
