import { setTimeout as wait } from "node:timers/promises";
import type { AppUpdater } from "electron-updater";
import type { AppUpdaterEvents } from "electron-updater/out/AppUpdater";
import { trimmedText } from "#lib/values";

/** electron-updater's engine. Its checksum and signature checks always stay on: what it installs, it runs. */
export type AutoUpdater = Pick<
  AppUpdater,
  | "autoDownload"
  | "autoInstallOnAppQuit"
  | "checkForUpdates"
  | "downloadUpdate"
  | "off"
  | "on"
  | "quitAndInstall"
  | "setFeedURL"
>;

/** How the shell says that it is about to quit, or goes on after all. */
export type SetQuitting = (quitting: boolean) => void;

/** On macOS the system first unpacks and checks the update; elsewhere the application quits at once. */
const INSTALLER_PATIENCE_MS = process.platform === "darwin" ? 60_000 : 10_000;

const BENIGN_FAILURES =
  /404|403|Access Denied|PermanentRedirect|specified endpoint|net::|ENOTFOUND|ECONNRESET/;

/** The feed or the release is missing or out of reach, which is nothing to tell the user. */
export function isBenignUpdateError(error: unknown): boolean {
  const message = error instanceof Error ? error.message : String(error);
  return BENIGN_FAILURES.test(message) || /latest(?:-[a-z]+)?\.yml/i.test(message);
}

export type UpdateEngine = ReturnType<typeof createUpdateEngine>;

/** The engine, and what has to be remembered between a download and its installation. */
export function createUpdateEngine(autoUpdater: AutoUpdater) {
  autoUpdater.autoDownload = false;
  autoUpdater.autoInstallOnAppQuit = false;
  let downloadedVersion = "";

  return {
    autoUpdater,
    setFeed: (url: string) => autoUpdater.setFeedURL({ provider: "generic", url }),
    getDownloadedUpdateVersion: () => downloadedVersion,
    rememberDownloadedUpdateVersion(version: unknown): void {
      downloadedVersion = trimmedText(version);
    },

    /** Hears one kind of event, until the signal when there is one. */
    hear<Name extends keyof AppUpdaterEvents>(
      name: Name,
      listener: AppUpdaterEvents[Name],
      signal?: AbortSignal,
    ): void {
      autoUpdater.on(name, listener);
      signal?.addEventListener("abort", () => void autoUpdater.off(name, listener));
    },

    /** Checks the feed; the version it offers. */
    async check(): Promise<string | undefined> {
      const result = await autoUpdater.checkForUpdates();
      // A download that began by itself tells of its failure in an event.
      result?.downloadPromise?.catch(() => {});
      return result?.updateInfo.version;
    },

    /** Installs without questions and restarts. Ends only when that fails: the application quits before. */
    async installAndRestart(delayMs: number): Promise<void> {
      await wait(delayMs);
      const ended = new AbortController();
      const failed = new Promise<void>((resolve) => this.hear("error", () => resolve(), ended.signal));
      autoUpdater.quitAndInstall(true, true);
      await Promise.race([failed, wait(INSTALLER_PATIENCE_MS)]);
      ended.abort();
    },
  };
}
