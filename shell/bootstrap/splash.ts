import { once } from "node:events";
import type { BrowserWindow, WebContents } from "electron";
import { escapeHtml } from "#lib/html";
import { pageAddress, styleAddress, writePage } from "../utils/writtenPage";
import look from "./splashLook.css?raw";
import page from "./splashPage.html?raw";

/** What the main process may call in the splash page. */
export type SplashFunction =
  "setStartupStatus" | "setStartupProgress" | "setStartupIndeterminate" | "showError";

/** A page in the look of all splashes, with these texts in its places. */
export function buildSplashHtml(template: string, texts: Record<string, string>): string {
  const escaped = Object.entries(texts).map(([name, text]) => [name, escapeHtml(text)]);
  return writePage(template, { look: styleAddress(look), ...Object.fromEntries(escaped) });
}

export function buildStartupSplashHtml(
  appDisplayVersion: string,
  { initialStatus = "Loading" }: { initialStatus?: string } = {},
): string {
  return buildSplashHtml(page, { version: appDisplayVersion, initialStatus });
}

/** Calls a function of the splash page and waits for it; a page that has gone meanwhile is no failure. */
export async function invokeSplashUi(
  splashPage: WebContents | null | undefined,
  name: SplashFunction,
  args: unknown[] = [],
): Promise<void> {
  if (!splashPage || splashPage.isDestroyed()) return;
  const values = args.map((value) => JSON.stringify(value) ?? "undefined").join(", ");
  const answered = new AbortController();
  try {
    // A call that waits for the page to load never ends when the page closes first.
    await Promise.race([
      splashPage.executeJavaScript(`window.${name}?.(${values})`),
      once(splashPage, "destroyed", { signal: answered.signal }),
    ]);
  } catch {
    // The splash closed while it was called.
  } finally {
    answered.abort();
  }
}

export function openSplash(
  BrowserWindowClass: typeof import("electron").BrowserWindow,
  html: string,
): BrowserWindow {
  const splash = new BrowserWindowClass({
    width: 420,
    height: 300,
    show: false,
    frame: false,
    alwaysOnTop: true,
    resizable: false,
    center: true,
    skipTaskbar: true,
    backgroundColor: "#07111f",
    webPreferences: { contextIsolation: true, nodeIntegration: false },
  });
  splash.loadURL(pageAddress(html)).catch(() => {
    // Closed before it was drawn.
  });
  splash.center();
  splash.show();
  return splash;
}
