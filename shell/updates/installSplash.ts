import type { BrowserWindow } from "electron";
import { buildSplashHtml, openSplash } from "../bootstrap/splash";
import page from "./installSplashPage.html?raw";
import type { SetQuitting, UpdateEngine } from "./updateEngine";

/** Long enough for the splash to stand before the window goes. */
const INSTALL_DELAY_MS = 600;

export interface InstallDependencies extends Pick<typeof import("electron"), "BrowserWindow"> {
  engine: UpdateEngine;
  getMainWindow: () => BrowserWindow | null;
  setQuitting: SetQuitting;
}

function showUpdateSplash(BrowserWindowClass: InstallDependencies["BrowserWindow"], version: string) {
  return openSplash(BrowserWindowClass, buildSplashHtml(page, { version: version && `v${version}` }));
}

/** Restarts into the version that the workspace downloaded. Should the installer fail, the workspace comes back. */
export async function quitAndInstallWithSplash(dependencies: InstallDependencies): Promise<void> {
  const { BrowserWindow, engine, getMainWindow, setQuitting } = dependencies;
  const splash = showUpdateSplash(BrowserWindow, engine.getDownloadedUpdateVersion());
  getMainWindow()?.hide();
  setQuitting(true);
  await engine.installAndRestart(INSTALL_DELAY_MS);
  setQuitting(false);
  getMainWindow()?.show();
  if (!splash.isDestroyed()) splash.close();
}
