import type { BrowserWindow, WebContents } from "electron";
import { readPersistedSyncServerUrl } from "../ipc/files/settingsFiles";
import { getAppDisplayVersion, isDevelopmentMode } from "../utils/runtime";
import { type InstallationOutcome, showPendingUpdateNotificationIfAny } from "./appliedUpdate";
import { type GateResult, runStartupUpdateGate } from "./startupGate";
import { type AutoUpdater, createUpdateEngine, type SetQuitting } from "./updateEngine";
import { resolveUpdateFeedUrl } from "./updateFeed";
import { registerUpdaterIpc, setupAutoUpdater } from "./updateServices";

export interface UpdatesDependencies
  extends Pick<typeof import("electron"), "app" | "BrowserWindow" | "ipcMain" | "Notification"> {
  autoUpdater: AutoUpdater;
}

export type Updates = ReturnType<typeof createUpdates>;

/** Updates from their feed to the notice after the restart; the shell calls each part when its moment has come. */
export function createUpdates(dependencies: UpdatesDependencies) {
  const { app } = dependencies;
  const engine = createUpdateEngine(dependencies.autoUpdater);
  let lastInstallation: InstallationOutcome = "none";
  let hasServices = false;

  const resolveFeed = (request?: object) =>
    resolveUpdateFeedUrl(
      {
        environment: process.env,
        platform: process.platform,
        resourcesDir: process.resourcesPath,
        readPersistedSyncServerUrl: () => readPersistedSyncServerUrl(app),
      },
      request,
    );
  const resolveConfiguredUpdateFeedUrl = () => resolveFeed().feedUrl;

  return {
    /** The version that an update has brought, "" when none has. */
    showPendingUpdateNotificationIfAny(): string {
      if (!app.isPackaged) return "";
      const version = getAppDisplayVersion(app);
      lastInstallation = showPendingUpdateNotificationIfAny({ ...dependencies, version });
      return lastInstallation === "applied" ? version : "";
    },

    async runStartupUpdateGate(splashPage: WebContents, setQuitting: SetQuitting): Promise<GateResult> {
      // An installer that fails each time must not keep the user out for good.
      if (lastInstallation === "failed") return { status: "skipped" };
      return runStartupUpdateGate({ app, engine }, splashPage, resolveConfiguredUpdateFeedUrl(), setQuitting);
    },

    initAutoUpdateServices(getMainWindow: () => BrowserWindow | null, setQuitting: SetQuitting): void {
      if (hasServices || isDevelopmentMode(app)) return;
      hasServices = true;
      registerUpdaterIpc({ ...dependencies, engine, getMainWindow, resolveFeed, setQuitting });
      const feedUrl = resolveConfiguredUpdateFeedUrl();
      if (!feedUrl) {
        console.warn("Auto update feed URL is not configured; startup check skipped.");
        return;
      }
      console.log(`Auto update feed: ${feedUrl}`);
      engine.setFeed(feedUrl);
      setupAutoUpdater(engine, getMainWindow);
    },
  };
}
