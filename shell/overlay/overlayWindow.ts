/** The overlay's window, and the page in it. */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import soraLight from "@fontsource/sora/files/sora-latin-300-normal.woff2?inline";
import soraExtended from "@fontsource/sora/files/sora-latin-ext-300-normal.woff2?inline";
import type { App, BrowserWindow, Rectangle, Shell, WebContents } from "electron";
import { escapeHtml } from "#lib/html";
import spaceGrotesk from "../../assets/fonts/SpaceGrotesk-Regular.woff2?inline";
import { isWebAddress } from "../bootstrap/navigation";
import { dataDirPath } from "../ipc/files/dataDirectory";
import { getStealthSupport, registerWindowCapturePolicy } from "../utils/captureExclusion";
import { keepOverFullScreen, OVER_FULL_SCREEN } from "../utils/fullScreen";
import { fill, scriptAddress, styleAddress, writePage } from "../utils/writtenPage";
import codingLook from "./page/coding/coding.css?raw";
import look from "./page/overlay.css?raw";
import page from "./page/overlayPage.html?raw";
import { OVERLAY_CHROME_HEIGHT, TOOL_RAIL_WIDTH } from "./style";

export interface OverlayWindowDependencies extends Pick<typeof import("electron"), "BrowserWindow"> {
  app: Pick<App, "getPath">;
  shell: Pick<Shell, "openExternal">;
  /** Where the page's scripts lie. */
  scriptFolder: string;
}

/** There a window is not transparent, hears no movement while it lets clicks through, and has to be shown outright. */
export const IS_LINUX = process.platform === "linux";

const OVERLAY_HTML_FILENAME = "copilot-assist-overlay.html";

const getOverlayHtmlPath = (app: Pick<App, "getPath">) => join(dataDirPath(app), OVERLAY_HTML_FILENAME);

function buildHtml(scriptFolder: string): string {
  return writePage(page, {
    look: styleAddress(fill(look + codingLook, { soraLight, soraExtended, spaceGrotesk })),
    measures: `--rail-width: ${TOOL_RAIL_WIDTH}px; --chrome-height: ${OVERLAY_CHROME_HEIGHT}px`,
    stealth: getStealthSupport(),
    diagramRenderer: escapeHtml(pathToFileURL(join(scriptFolder, "mermaid.min.js")).href),
    script: scriptAddress(readFileSync(join(scriptFolder, "overlay.page.cjs"), "utf8")),
  });
}

/** Returns the file's path. */
function writeOverlayHtmlFile({ app, scriptFolder }: OverlayWindowDependencies): string {
  const path = getOverlayHtmlPath(app);
  writeFileSync(path, buildHtml(scriptFolder));
  return path;
}

async function loadOverlayPage(window: BrowserWindow, dependencies: OverlayWindowDependencies) {
  await window.loadURL(pathToFileURL(writeOverlayHtmlFile(dependencies)).href);
}

/** The window shows its page and never another; links to the web open in the user's browser. */
function keepToPage(page: WebContents, { shell }: OverlayWindowDependencies): void {
  function leave(address: string): void {
    if (!isWebAddress(address)) return;
    shell.openExternal(address).catch((error) => console.warn("[answer-display] No browser opened", error));
  }
  page.setWindowOpenHandler(({ url }) => {
    leave(url);
    return { action: "deny" };
  });
  page.on("will-navigate", (event) => {
    event.preventDefault();
    leave(event.url);
  });
}

/** Opens it out of sight. */
export function openOverlayWindow(bounds: Rectangle, dependencies: OverlayWindowDependencies): BrowserWindow {
  const window = new dependencies.BrowserWindow({
    ...bounds,
    ...OVER_FULL_SCREEN,
    show: false,
    frame: false,
    transparent: !IS_LINUX,
    backgroundColor: IS_LINUX ? "#121829" : "#00000000",
    alwaysOnTop: true,
    skipTaskbar: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    movable: false,
    hasShadow: false,
    focusable: true,
    // It is used while another program has the focus: the first click must count.
    acceptFirstMouse: true,
    webPreferences: {
      preload: join(dependencies.scriptFolder, "overlayPreload.cjs"),
      contextIsolation: true,
      nodeIntegration: false,
      webSecurity: true,
    },
  });
  keepOverFullScreen(window);
  registerWindowCapturePolicy(window, { skipTaskbar: true });
  keepToPage(window.webContents, dependencies);
  window.webContents.on("did-fail-load", (_event, code, description) =>
    console.error("[answer-display] did-fail-load:", code, description),
  );
  loadOverlayPage(window, dependencies).catch((error) => {
    if (!window.isDestroyed()) console.error("[answer-display] loadFile failed:", error);
  });
  return window;
}

/** Above every other window, and without taking the keyboard from the call. */
export function showOnTop(window: BrowserWindow): void {
  if (IS_LINUX) window.show();
  else window.showInactive();
  window.setAlwaysOnTop(true, "screen-saver");
  window.moveTop();
}
