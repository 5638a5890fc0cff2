import type { App, WebContents } from "electron";
import { trimmedText } from "#lib/values";
import { invokeSplashUi, type SplashFunction } from "../bootstrap/splash";
import { markPendingUpdateNotification } from "./appliedUpdate";
import { isBenignUpdateError, type SetQuitting, type UpdateEngine } from "./updateEngine";

const GATE_TIMEOUT_MS = 120_000;
/** Long enough to read what is about to happen. */
const INSTALL_DELAY_MS = 700;

export type GateResult =
  /** Go on starting; "skipped" when there was nothing to ask. */
  | { status: "ready" | "skipped" }
  /** The application is about to quit. Should `failed` end, it is not, and goes on starting. */
  | { status: "installing"; failed: Promise<void> };

export interface GateDependencies {
  app: Pick<App, "getPath" | "isPackaged">;
  engine: UpdateEngine;
}

/** What the splash says on the way to the new version. */
function updateSplash(page: WebContents) {
  const show = (name: SplashFunction, ...args: unknown[]) => invokeSplashUi(page, name, args);
  return {
    checking: () => show("setStartupIndeterminate", "Checking for updates…", "Update check"),
    found(version: string): void {
      const status = `Downloading ${version ? `v${version}` : "new version"}…`;
      void show("setStartupIndeterminate", status, "Downloading update");
      void show("setStartupProgress", 0);
    },
    downloading(percent: number): void {
      void show("setStartupProgress", percent);
      void show("setStartupStatus", `Downloading update… ${Math.round(percent)}%`, "Downloading update");
    },
    installing(version: string): void {
      const status = version ? `Installing v${version}…` : "Installing update…";
      void show("setStartupProgress", 100);
      void show("setStartupStatus", status, "Installing update");
    },
  };
}

/** Installs a newer release before the workspace opens. No failure keeps the application from starting. */
export async function runStartupUpdateGate(
  { app, engine }: GateDependencies,
  splashPage: WebContents,
  feedUrl: string | undefined,
  setQuitting: SetQuitting,
): Promise<GateResult> {
  if (!app.isPackaged || !feedUrl) return { status: "skipped" };
  const splash = updateSplash(splashPage);

  function install(version: string): GateResult {
    engine.rememberDownloadedUpdateVersion(version);
    markPendingUpdateNotification(app, version);
    splash.installing(version);
    setQuitting(true);
    const failed = engine.installAndRestart(INSTALL_DELAY_MS).then(() => setQuitting(false));
    return { status: "installing", failed };
  }

  function logError(error: Error): void {
    if (isBenignUpdateError(error)) console.log("Startup update check skipped:", error.message);
    else console.error("Startup update gate error:", error);
  }

  const ended = new AbortController();
  const { signal } = ended;
  /** The first event that decides ends the gate. */
  function followEngine(end: (result: GateResult) => void): void {
    const goOn = () => end({ status: "ready" });
    const timeout = setTimeout(() => {
      console.warn("Startup update gate timed out; continuing without update.");
      goOn();
    }, GATE_TIMEOUT_MS);
    signal.addEventListener("abort", () => clearTimeout(timeout));
    engine.hear("update-available", ({ version }) => splash.found(version), signal);
    engine.hear("download-progress", ({ percent }) => splash.downloading(Number(percent) || 0), signal);
    engine.hear("update-not-available", goOn, signal);
    engine.hear("update-downloaded", ({ version }) => end(install(trimmedText(version))), signal);
    engine.hear("error", logError, signal);
    engine.hear("error", goOn, signal);
  }

  try {
    engine.autoUpdater.autoDownload = true;
    engine.setFeed(feedUrl);
    await splash.checking();
    return await new Promise<GateResult>((resolve, reject) => {
      followEngine(resolve);
      engine.check().then((version) => {
        // Some installations cannot update themselves. The engine then finds nothing and sends no event.
        if (!version) resolve({ status: "ready" });
      }, reject);
    });
  } catch (failure) {
    if (!isBenignUpdateError(failure)) console.error("Startup update check failed:", failure);
    return { status: "ready" };
  } finally {
    ended.abort();
    engine.autoUpdater.autoDownload = false;
  }
}
