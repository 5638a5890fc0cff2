import type { BrowserWindow } from "electron";

/**
 * Stealth: one switch keeps every window of the application out of screen captures and off the taskbar.
 * For each window under the policy the map tells whether it stays off the taskbar while stealth is off.
 */
const skipsTaskbar = new Map<BrowserWindow, boolean>();
let stealth = false;

type MaybeWindow = BrowserWindow | null | undefined;

/** Puts a window under the policy. Called again, it changes the window's own taskbar setting. */
export function registerWindowCapturePolicy(
  window: MaybeWindow,
  options: { skipTaskbar?: boolean } = {},
): boolean {
  if (!window || window.isDestroyed()) return false;
  if (!skipsTaskbar.has(window)) window.once("closed", () => skipsTaskbar.delete(window));
  skipsTaskbar.set(window, options.skipTaskbar ?? skipsTaskbar.get(window) ?? false);
  return applyWindowCaptureExclusion(window);
}

/** False when the system refuses: the window works on, only perhaps visible to captures. */
function applyWindowCaptureExclusion(window: MaybeWindow): boolean {
  if (!window || window.isDestroyed()) return false;
  const ownSetting = skipsTaskbar.get(window);
  try {
    // Either call is missing on some systems.
    window.setContentProtection?.(stealth);
    if (ownSetting !== undefined) window.setSkipTaskbar?.(stealth || ownSetting);
    return true;
  } catch {
    return false;
  }
}

export function setStealthCaptureEnabled(enabled: unknown): boolean {
  stealth = Boolean(enabled);
  for (const window of [...skipsTaskbar.keys()]) {
    if (window.isDestroyed()) skipsTaskbar.delete(window);
    else applyWindowCaptureExclusion(window);
  }
  return stealth;
}

/**
 * Only Electron's windows on Windows and macOS can be kept out of a screen share. On macOS that holds for older sharing
 * programs: those made for its current way of capturing show every window.
 */
export function getStealthSupport(): "supported" | "partial" | "unsupported" {
  if (process.platform === "linux" || !process.versions.electron) return "unsupported";
  return process.platform === "darwin" ? "partial" : "supported";
}

export function getStealthCaptureEnabled(): boolean {
  return stealth;
}
