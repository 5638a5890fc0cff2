import { handle, handleResult, resultOf } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord } from "#lib/values";
import {
  getStealthCaptureEnabled,
  getStealthSupport,
  setStealthCaptureEnabled,
} from "../utils/captureExclusion";
import { whenPageGoes } from "../utils/pageLife";
import { type CredentialsDependencies, registerCredentials } from "./credentials";
import { type DialogsDependencies, registerDialogs } from "./dialogs";
import { type FfmpegDependencies, registerFfmpeg } from "./ffmpeg/registerFfmpeg";
import { type DownloadsDependencies, registerDownloads } from "./files/downloads";
import { type DragOutDependencies, registerDragOut } from "./files/dragOut";
import { type FilesDependencies, registerFiles } from "./files/files";
import { registerProjectFiles } from "./files/projectFiles";
import { registerRecordings } from "./files/recordings";
import { registerSettingsFiles, type SettingsFilesDependencies } from "./files/settingsFiles";
import { type JobTextDependencies, registerJobText } from "./jobText";
import { type NotificationsDependencies, registerNotifications } from "./notifications";
import { registerScreenRegions, type ScreenRegionsDependencies } from "./screenRegions";

export type SystemIpcDependencies = SettingsFilesDependencies &
  CredentialsDependencies &
  FilesDependencies &
  DialogsDependencies &
  DownloadsDependencies &
  DragOutDependencies &
  NotificationsDependencies &
  FfmpegDependencies &
  ScreenRegionsDependencies &
  JobTextDependencies;

function registerStealth({ ipcMain }: Pick<SystemIpcDependencies, "ipcMain">): void {
  let forgetPage: (() => void) | undefined;
  handle(ipcMain, bridgeMembers.stealthSetEnabled, ({ sender }, stealth) =>
    resultOf("Failed to update stealth mode", () => {
      const enabled = setStealthCaptureEnabled(asRecord(stealth).enabled);
      forgetPage?.();
      // Otherwise the windows would stay off the taskbar, with nobody left to bring them back.
      forgetPage = enabled ? whenPageGoes(sender, () => setStealthCaptureEnabled(false)) : undefined;
      return { enabled };
    }),
  );
  handleResult(ipcMain, bridgeMembers.stealthGetStatus, "Failed to read stealth mode", () => ({
    enabled: getStealthCaptureEnabled(),
    supported: getStealthSupport() !== "unsupported",
    partial: getStealthSupport() === "partial",
  }));
}

/** Answers the page's requests to the operating system. Called once, before the first window opens. */
export function registerSystemIpcHandlers(dependencies: SystemIpcDependencies): void {
  registerSettingsFiles(dependencies);
  registerCredentials(dependencies);
  registerStealth(dependencies);
  registerFiles(dependencies);
  registerDialogs(dependencies);
  registerDownloads(dependencies);
  registerDragOut(dependencies);
  registerNotifications(dependencies);
  registerRecordings(dependencies);
  registerFfmpeg(dependencies);
  registerScreenRegions(dependencies);
  registerProjectFiles(dependencies);
  registerJobText(dependencies);
}
