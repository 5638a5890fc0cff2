import { EventEmitter } from "node:events";
import type { BrowserWindow, Tray } from "electron";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { registerWindowTrayIpcHandlers } from "./registerWindowTrayIpc";

type Handler = (event: unknown, ...sent: unknown[]) => unknown;

/** The channels over a tray and a page that remember what was set. */
function openChannels() {
  const handlers = new Map<string, Handler>();
  const tray = { image: "", title: "", toolTip: "" };
  const page = Object.assign(new EventEmitter(), { zoom: 0.8 });
  const held = { timer: null as NodeJS.Timeout | null, frame: 0, window: true, isBatch: false };
  registerWindowTrayIpcHandlers({
    ipcMain: { handle: (channel, handler) => void handlers.set(channel, handler as Handler) },
    getMainWindow: () =>
      (held.window
        ? {
            webContents: { setZoomFactor: (zoom: number) => Object.assign(page, { zoom }) },
          }
        : null) as unknown as BrowserWindow | null,
    getAppTray: () =>
      ({
        isDestroyed: () => false,
        setImage: (image: string) => Object.assign(tray, { image }),
        setTitle: (title: string) => Object.assign(tray, { title }),
        setToolTip: (toolTip: string) => Object.assign(tray, { toolTip }),
      }) as unknown as Tray,
    getTrayBlinkInterval: () => held.timer,
    setTrayBlinkInterval: (timer) => Object.assign(held, { timer }),
    getTrayAnimationFrameIndex: () => held.frame,
    setTrayAnimationFrameIndex: (frame) => Object.assign(held, { frame }),
    getTrayBuildingFramePaths: () => ["one", "two", "three"],
    getAssetPath: (name) => name,
    setBatchRunning: (isBatch) => void Object.assign(held, { isBatch }),
  });
  const call = (channel: string, ...sent: unknown[]) => handlers.get(channel)?.({ sender: page }, ...sent);
  return { call, tray, page, held };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("runs one building animation at a time and returns to the idle icon", () => {
  const { call, tray } = openChannels();
  call("tray:set-building", true);
  vi.advanceTimersByTime(220);
  expect(tray).toEqual({ image: "two", title: "Building", toolTip: "Kestrova: Building..." });

  call("tray:set-building", true);
  expect(tray.image).toBe("one");
  vi.advanceTimersByTime(2 * 220);
  expect(tray.image).toBe("three");
  vi.advanceTimersByTime(220);
  expect(tray.image).toBe("one");

  call("tray:set-building", false);
  vi.advanceTimersByTime(1000);
  expect(tray).toEqual({ image: "tray.ico", title: "", toolTip: "Kestrova" });
  expect(vi.getTimerCount()).toBe(0);
});

it("comes to rest when the page goes in the middle of its work", () => {
  const { call, tray, page, held } = openChannels();
  call("tray:set-building", true);
  call("tray:set-batch-running", true);
  page.emit("render-process-gone");
  vi.advanceTimersByTime(1000);
  expect(tray).toEqual({ image: "tray.ico", title: "", toolTip: "Kestrova" });
  expect(held.isBatch).toBe(false);
});

it.each([
  [49.5, "50%"],
  [0, ""],
  [-3, ""],
  ["soon", ""],
])("shows the progress %s as %j", (percent, title) => {
  const { call, tray } = openChannels();
  call("tray:set-progress", percent);
  expect(tray.title).toBe(title);
});

it.each([
  ["1.1", 1.1],
  [2, 1.4],
  [0.5, 0.7],
  ["abc", 0.8],
])("zooms the page by %s to %s", (asked, zoom) => {
  const { call, page, held } = openChannels();
  expect(call("window:set-zoom-factor", asked)).toBe(zoom);
  expect(page.zoom).toBe(zoom);
  held.window = false;
  expect(call("window:set-zoom-factor", asked)).toBe(0.8);
});
