import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { BrowserWindow, Display, IpcMain, WebContents } from "electron";
import type { RegionPickerMode, RegionSelection } from "#bridge";
import { failureText, on, send } from "#bridge/main";
import { escapeHtml } from "#lib/html";
import { asRecord, isFiniteNumber } from "#lib/values";
import { registerWindowCapturePolicy } from "../utils/captureExclusion";
import { keepOverFullScreen, OVER_FULL_SCREEN } from "../utils/fullScreen";
import { pageAddress, scriptAddress, writePage } from "../utils/writtenPage";
import { measureDesktop, placeInUnion, roundRectangle, sortDisplays } from "./desktop";
import { type PickerLayout, type PickerPeerState, regionSelectMembers } from "./pickerMembers";
import page from "./pickerPage.html?raw";
import { log, takeScreenshots } from "./screenshots";

export interface RegionPickerDependencies
  extends Pick<typeof import("electron"), "BrowserWindow" | "desktopCapturer" | "screen"> {
  ipcMain: Pick<IpcMain, "on">;
  /** Where the scripts of the picker page lie. */
  scriptFolder: string;
  /** Hides the answer overlay; what it returns shows it again. */
  suspendForRegionPick?: () => () => void;
}

interface PickerTexts {
  title: string;
  /** Keys and what they do, in turn. */
  hint: string[];
}

const pickerTexts: Record<RegionPickerMode, PickerTexts> = {
  recording: {
    title: "Select recording region",
    hint: ["Drag", " across any screen • full desktop • ", "Enter", " confirm • ", "Esc", " cancel"],
  },
  capture: {
    title: "Select interview capture region",
    hint: [
      "Drag",
      " a rectangle • ",
      "Double-click",
      " a monitor for full display • ",
      "Enter",
      " confirm • ",
      "Esc",
      " cancel",
    ],
  },
  assistant: {
    title: "Select assistant overlay region",
    hint: [
      "Drag",
      " across any screen • spans multiple displays • ",
      "Enter",
      " confirm • ",
      "Esc",
      " cancel",
    ],
  },
};

const isKey = (_text: string, position: number) => position % 2 === 0;

function buildPickerPage(mode: RegionPickerMode, layout: PickerLayout, script: string): string {
  const { title, hint } = pickerTexts[mode];
  return writePage(page, {
    title,
    hint: hint.map((text, position) => (isKey(text, position) ? `<kbd>${text}</kbd>` : text)).join(""),
    layout: escapeHtml(JSON.stringify(layout)),
    script: scriptAddress(script),
  });
}

function readSelection(region: unknown): RegionSelection | null {
  if (region === null) return null;
  const { x, y, width, height } = asRecord(region);
  const isValid = [x, y, width, height].every(isFiniteNumber) && Number(width) >= 16 && Number(height) >= 16;
  if (!isValid) throw new Error("Invalid region selection (minimum size is 16x16).");
  return region as RegionSelection;
}

/** Lets the user draw a rectangle across all displays; null when they cancel. One pick at a time. */
export function createRegionPicker(dependencies: RegionPickerDependencies) {
  const { BrowserWindow, desktopCapturer, ipcMain, screen, scriptFolder, suspendForRegionPick } =
    dependencies;
  let regionPickerInProgress = false;
  let pickerWindows: BrowserWindow[] = [];
  /** Ends the open pick with what a picker page sent, or with null. */
  let settle = (_region: unknown) => {};

  const isPicker = (page: WebContents) => pickerWindows.some(({ webContents }) => webContents === page);

  on(ipcMain, regionSelectMembers.confirm, ({ sender }, region) => {
    if (isPicker(sender)) settle(region ?? {});
  });
  on(ipcMain, regionSelectMembers.cancel, ({ sender }) => {
    if (isPicker(sender)) settle(null);
  });
  on(ipcMain, regionSelectMembers.publishPickerState, ({ sender }, state) => {
    if (!isPicker(sender)) return;
    for (const { webContents } of pickerWindows) {
      if (webContents !== sender) {
        send(webContents, regionSelectMembers.subscribePickerState, state as PickerPeerState);
      }
    }
  });

  async function openPicker(display: Display, html: string, screenshot?: [layer: number, picture: string]) {
    const bounds = roundRectangle(display.bounds);
    const window = new BrowserWindow({
      ...bounds,
      ...OVER_FULL_SCREEN,
      show: false,
      frame: false,
      transparent: true,
      alwaysOnTop: true,
      resizable: false,
      movable: false,
      hasShadow: false,
      webPreferences: {
        preload: join(scriptFolder, "pickerPreload.cjs"),
        contextIsolation: true,
        nodeIntegration: false,
      },
    });
    pickerWindows.push(window);
    keepOverFullScreen(window);
    registerWindowCapturePolicy(window);
    const cancel = settle;
    window.once("closed", () => {
      pickerWindows = pickerWindows.filter((other) => other !== window);
      cancel(null);
    });
    await window.loadURL(pageAddress(html));
    if (screenshot) {
      // Too large for the page's address.
      await window.webContents.executeJavaScript(`showScreenshot(...${JSON.stringify(screenshot)})`);
    }
    window.setAlwaysOnTop(true, "screen-saver", 2);
    window.setBounds(bounds);
    window.show();
    return window;
  }

  async function openPickers(mode: RegionPickerMode): Promise<void> {
    const displays = sortDisplays(screen.getAllDisplays());
    const primary = screen.getPrimaryDisplay();
    const screenshots = await takeScreenshots(desktopCapturer, displays, primary);
    const layered = displays.filter(({ id }) => screenshots.has(id));
    if (layered.length === 0) throw new Error("No screen thumbnails could be layered for region selection.");

    const union = measureDesktop(displays);
    const layers = layered.map(({ bounds }) => placeInUnion(bounds, union));
    log(layers.length, "layers on", union);
    const script = readFileSync(join(scriptFolder, "picker.page.cjs"), "utf8");
    let focused: BrowserWindow | undefined;
    try {
      for (const display of displays) {
        const { x: ox, y: oy, width, height } = placeInUnion(display.bounds, union);
        const layout: PickerLayout = {
          ...union,
          layers,
          viewport: { ox, oy, width, height },
          showChrome: display.id === primary.id,
          picksDisplays: mode === "capture",
        };
        const picture = screenshots.get(display.id);
        const window = await openPicker(
          display,
          buildPickerPage(mode, layout, script),
          picture ? [layered.indexOf(display), picture] : undefined,
        );
        if (!focused || layout.showChrome) focused = window;
      }
    } catch (failure) {
      throw new Error(failureText(failure, "Could not open region picker window."));
    }
    if (!focused?.isDestroyed()) focused?.focus();
  }

  function closePickers(): void {
    for (const window of pickerWindows) window.destroy();
  }

  return async function pickScreenRegion(mode: RegionPickerMode): Promise<RegionSelection | null> {
    if (regionPickerInProgress) throw new Error("Region picker is already open.");
    regionPickerInProgress = true;
    const resumeAnswerOverlay = suspendForRegionPick?.();
    try {
      const outcome = new Promise<unknown>((resolve) => {
        settle = resolve;
      });
      await openPickers(mode);
      return readSelection(await outcome);
    } finally {
      closePickers();
      regionPickerInProgress = false;
      resumeAnswerOverlay?.();
    }
  };
}
