import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { App } from "electron";
import { asRecord, trimmedText } from "#lib/values";
import { dataDirPath } from "../ipc/files/dataDirectory";

export interface AppliedUpdateDependencies extends Pick<typeof import("electron"), "Notification"> {
  app: Pick<App, "getPath">;
  /** The version that runs now. */
  version: string;
}

const PENDING_FILE = "pending-update-notification.json";

const pendingFile = (app: AppliedUpdateDependencies["app"]) => join(dataDirPath(app), PENDING_FILE);

/** Notes which version is about to be installed, for the next start to announce. */
export function markPendingUpdateNotification(app: AppliedUpdateDependencies["app"], version: unknown): void {
  const installing = trimmedText(version);
  if (!installing) return;
  try {
    writeFileSync(pendingFile(app), JSON.stringify({ version: installing, markedAt: Date.now() }));
  } catch {
    // The update goes on unannounced.
  }
}

/** The version that was to be installed; the file goes with the first look at it. */
function takePendingVersion(app: AppliedUpdateDependencies["app"]): string {
  try {
    const path = pendingFile(app);
    try {
      return trimmedText(asRecord(JSON.parse(readFileSync(path, "utf8"))).version);
    } finally {
      rmSync(path, { force: true });
    }
  } catch {
    return "";
  }
}

/** How the installation that the last run began has ended. */
export type InstallationOutcome = "none" | "applied" | "failed";

/** A notice that nothing holds on to can be collected, and then goes from the screen. */
let shownNotice: InstanceType<AppliedUpdateDependencies["Notification"]> | undefined;

/** Tells the user about the update that this start completes. */
export function showPendingUpdateNotificationIfAny({
  Notification,
  app,
  version,
}: AppliedUpdateDependencies): InstallationOutcome {
  const pending = takePendingVersion(app);
  if (!pending) return "none";
  if (pending !== version) return "failed";
  if (Notification.isSupported()) {
    shownNotice = new Notification({ title: "Kestrova updated", body: `You're now on v${version}.` });
    shownNotice.show();
  }
  return "applied";
}
