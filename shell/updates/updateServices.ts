import type { App, BrowserWindow, IpcMain } from "electron";
import type { SubscriptionMember } from "#bridge/kinds";
import { failureText, handle, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, firstText, trimmedText } from "#lib/values";
import { markPendingUpdateNotification } from "./appliedUpdate";
import { type InstallDependencies, quitAndInstallWithSplash } from "./installSplash";
import { isBenignUpdateError, type UpdateEngine } from "./updateEngine";
import type { FeedResolution } from "./updateFeed";

export interface UpdateServicesDependencies extends InstallDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle">;
  resolveFeed: (request?: object) => FeedResolution;
}

/** The feed fields of a request; anything but texts counts as missing. */
function readFeedRequest(request: unknown) {
  const { feedUrl, syncServerUrl, serverUrl } = asRecord(request);
  return { feedUrl: trimmedText(feedUrl), syncServerUrl: firstText(syncServerUrl, serverUrl) };
}

/** Answers the title bar's requests to check, download and install. */
export function registerUpdaterIpc(dependencies: UpdateServicesDependencies): void {
  const { app, engine, ipcMain, resolveFeed } = dependencies;

  /** Works with the feed of the request. What fails is logged and answered, never thrown. */
  async function withFeed<Reply extends object>(
    request: unknown,
    failure: string,
    work: () => Promise<Reply>,
  ) {
    const { feedUrl, error } = resolveFeed(readFeedRequest(request));
    if (error !== undefined) return { error };
    try {
      engine.setFeed(feedUrl);
      return { success: true as const, ...(await work()) };
    } catch (problem) {
      console.error(`${failure}:`, problem);
      return { error: failureText(problem, failure) };
    }
  }

  handle(ipcMain, bridgeMembers.checkForUpdates, (_event, request?: unknown) =>
    withFeed(request, "Failed to check for updates", async () => ({ version: await engine.check() })),
  );
  handle(ipcMain, bridgeMembers.downloadUpdate, (_event, request?: unknown) =>
    withFeed(request, "Failed to download update", async () => {
      engine.autoUpdater.autoDownload = true;
      await engine.autoUpdater.downloadUpdate();
      return {};
    }),
  );
  handle(ipcMain, bridgeMembers.installUpdate, () => {
    markPendingUpdateNotification(app, engine.getDownloadedUpdateVersion());
    void quitAndInstallWithSplash(dependencies);
  });
}

/** Tells the workspace what the engine does, also when the start-up gate began it. */
export function setupAutoUpdater(engine: UpdateEngine, getMainWindow: () => BrowserWindow | null): void {
  function tell<Payload extends unknown[]>(
    member: SubscriptionMember<Payload, unknown[], []>,
    ...payload: Payload
  ): void {
    const page = getMainWindow()?.webContents;
    if (page) send(page, member, ...payload);
  }

  engine.hear("checking-for-update", () => tell(bridgeMembers.onCheckingForUpdate));
  engine.hear("update-available", ({ version, releaseDate, releaseNotes }) =>
    tell(bridgeMembers.onUpdateAvailable, { version, releaseDate, releaseNotes }),
  );
  engine.hear("update-not-available", ({ version }) => tell(bridgeMembers.onUpdateNotAvailable, { version }));
  engine.hear("download-progress", ({ percent, bytesPerSecond, transferred, total }) =>
    tell(bridgeMembers.onDownloadProgress, { percent, bytesPerSecond, transferred, total }),
  );
  engine.hear("update-downloaded", ({ version }) => {
    engine.rememberDownloadedUpdateVersion(version);
    tell(bridgeMembers.onUpdateDownloaded, { version: engine.getDownloadedUpdateVersion() });
  });
  engine.hear("error", (error) => {
    console.error("Auto update error:", error);
    if (isBenignUpdateError(error)) {
      console.log("Update check skipped (feed unavailable or no release yet)");
    } else {
      tell(bridgeMembers.onUpdateError, error.message);
    }
  });
}
