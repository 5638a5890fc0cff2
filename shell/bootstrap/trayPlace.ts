import { execFile } from "node:child_process";
import { promisify } from "node:util";

/** Whether anybody on the desktop shows the icons of a tray: answered with "(true,)" or "(false,)". */
const question = [
  ...["call", "--session", "--dest", "org.freedesktop.DBus", "--object-path", "/org/freedesktop/DBus"],
  ...["--method", "org.freedesktop.DBus.NameHasOwner", "org.kde.StatusNotifierWatcher"],
];

const isGnome = () => process.platform === "linux" && /gnome/i.test(process.env.XDG_CURRENT_DESKTOP ?? "");

/** GNOME shows no icon of ours without an extension, which people add and remove as they like. */
async function hasWatcher(): Promise<boolean> {
  try {
    const { stdout } = await promisify(execFile)("gdbus", question, { timeout: 2000 });
    return !stdout.includes("false");
  } catch {
    // Nobody says that there is none.
    return true;
  }
}

/** Keeps the application in the tray, or ends it where a window out of sight could neither be found nor quit. */
export async function leaveToTray(hide: () => void, quit: () => void): Promise<void> {
  if (isGnome() && !(await hasWatcher())) quit();
  else hide();
}
