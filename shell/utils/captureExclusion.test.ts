import { EventEmitter } from "node:events";
import type { BrowserWindow } from "electron";
import { afterEach, expect, it } from "vitest";
import { registerWindowCapturePolicy, setStealthCaptureEnabled } from "./captureExclusion";

/** A window that remembers what the system would show of it. */
function openWindow() {
  const seen = { protected: false, offTaskbar: false };
  let destroyed = false;
  const window = Object.assign(new EventEmitter(), {
    isDestroyed: () => destroyed,
    setContentProtection: (on: boolean) => {
      if (destroyed) throw new Error("Object has been destroyed");
      seen.protected = on;
    },
    setSkipTaskbar: (on: boolean) => {
      seen.offTaskbar = on;
    },
  }) as unknown as BrowserWindow;
  const destroy = () => {
    destroyed = true;
  };
  return { window, seen, destroy };
}

afterEach(() => setStealthCaptureEnabled(false));

it("hides every window while stealth is on and gives each its own taskbar setting back", () => {
  const workspace = openWindow();
  const overlay = openWindow();
  const gone = openWindow();
  for (const { window } of [gone, workspace, overlay]) registerWindowCapturePolicy(window);
  gone.destroy();

  expect(setStealthCaptureEnabled("yes")).toBe(true);
  registerWindowCapturePolicy(overlay.window, { skipTaskbar: true });
  const late = openWindow();
  registerWindowCapturePolicy(late.window);
  for (const { seen } of [workspace, overlay, late]) {
    expect(seen).toEqual({ protected: true, offTaskbar: true });
  }

  expect(setStealthCaptureEnabled(undefined)).toBe(false);
  expect(workspace.seen).toEqual({ protected: false, offTaskbar: false });
  expect(overlay.seen).toEqual({ protected: false, offTaskbar: true });
});
