/** Where a new release of the application stands: looked for, offered, on its way or ready. */
import type { UpdateCheckReply } from "#bridge";
import { derive, patchStore, together } from "#lib/store";
import type { AppUpdate } from "../../notifications/settings/settingsInputs";
import { outside } from "../outside";
import { windowStore } from "../stores";
import { showToast } from "../toast";
import { finishBeforeLeaving, mayLeave } from "../workspace/leaving";

export const appUpdate = windowStore<AppUpdate>(() => ({
  isUpToDate: false,
  updateStatus: "idle",
  updateInfo: null,
  downloadProgress: null,
  updateError: null,
}));

const change = (patch: Partial<AppUpdate>) => patchStore(appUpdate, patch);
const fail = (updateError: string) => change({ updateStatus: "error", updateError });

/** What waits for the person: 1 while there is a release to take. */
export const profileBadgeCount = derive([appUpdate], ({ updateStatus }) =>
  updateStatus === "available" || updateStatus === "downloaded" ? 1 : 0,
);

export function updateStatusText(update: AppUpdate): string {
  const { isUpToDate, updateStatus, updateInfo, downloadProgress } = update;
  const version = `v${updateInfo?.version ?? ""}`;
  return {
    idle: isUpToDate ? "Up to date" : "Not checked since the start",
    checking: "Checking…",
    available: `${version} available`,
    downloading: `Downloading ${downloadProgress ? `${downloadProgress.percent.toFixed(0)}%` : "…"}`,
    downloaded: `${version} ready`,
    error: "Error",
  }[updateStatus];
}

/** The main process looks for releases by itself too, and tells of each step. */
export function followAppUpdates(): () => void {
  const { bridge } = outside;
  return together(
    bridge.onCheckingForUpdate?.(() => change({ updateStatus: "checking", updateError: null })),
    bridge.onUpdateAvailable?.((updateInfo) => change({ updateStatus: "available", updateInfo })),
    bridge.onUpdateNotAvailable?.(() => change({ updateStatus: "idle", isUpToDate: true })),
    bridge.onDownloadProgress?.((downloadProgress) =>
      change({ updateStatus: "downloading", downloadProgress }),
    ),
    bridge.onUpdateDownloaded?.((updateInfo) => change({ updateStatus: "downloaded", updateInfo })),
    bridge.onUpdateError?.(fail),
  );
}

/**
 * What the application was just updated to. The main process says it once, as soon as the page has loaded: whoever wants
 * to hear it listens before anything that takes time.
 */
export function hearAppliedVersion(): Promise<string> {
  return new Promise((resolve) => {
    outside.bridge.onAppUpdateApplied?.(({ version }) => resolve(version.trim()));
  });
}

export function announceUpdate(version: string): void {
  showToast(`Updated to ${version ? `v${version}` : "the latest version"}.`, "success");
}

/** How a check and a download go on is told by events; only a refusal comes as the reply. */
export async function handleCheckForUpdates(): Promise<void> {
  const { checkForUpdates } = outside.bridge;
  if (!checkForUpdates) return;
  change({ updateStatus: "checking", updateError: null });
  const { error, version }: UpdateCheckReply = await checkForUpdates().catch(() => ({}));
  if (error) fail(error);
  // Whoever has looked names the release that is out. An application that is not installed does not look.
  else if (!version) fail("Updates are available in the installed app only.");
}

export async function handleDownloadUpdate(): Promise<void> {
  const { downloadUpdate } = outside.bridge;
  if (!downloadUpdate) return;
  change({ updateStatus: "downloading", downloadProgress: null });
  const { error } = await downloadUpdate();
  if (error) fail(error);
}

/** The application restarts. */
export async function handleInstallUpdate(): Promise<void> {
  if (!(await mayLeave())) return;
  await finishBeforeLeaving();
  await outside.bridge.installUpdate?.();
}
