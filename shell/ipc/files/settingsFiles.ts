import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { App, IpcMain } from "electron";
import type { BootstrapSyncConfig, IpcResult } from "#bridge";
import type { RequestMember } from "#bridge/kinds";
import { failureText, handle, handleResult, provide } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import { defaultRecordingsFolder } from "#lib/recordingsFolder";
import { asRecord, firstText, isRecord, trimmedText } from "#lib/values";
import { dataDirPath } from "./dataDirectory";
import { videosDir } from "./files";

export interface SettingsFilesDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle" | "on">;
}

const APP_DATA_FILE = "app-data.json";
/** The global shortcuts are registered from this file at start, before the workspace sends any. */
const COPILOT_SHORTCUTS_FILE = "copilot-shortcuts-sidecar.json";
const RECORDING_SETTINGS_FILE = "recording-settings-sidecar.json";

function readJsonFile(path: string): unknown {
  return JSON.parse(readFileSync(path, "utf8"));
}

function writeJsonFile(path: string, value: unknown): void {
  writeFileSync(path, JSON.stringify(value, null, 2));
}

/** What the file holds; nothing when it is missing or cannot be read. */
function readRecord(dataDir: () => string, fileName: string): Record<string, unknown> {
  try {
    return asRecord(readJsonFile(join(dataDir(), fileName)));
  } catch {
    return {};
  }
}

const readAppData = (dataDir: () => string) => readRecord(dataDir, APP_DATA_FILE);

export function readStoredShortcuts(app: SettingsFilesDependencies["app"]): Record<string, unknown> {
  return readRecord(() => dataDirPath(app), COPILOT_SHORTCUTS_FILE);
}

export function readRecordingsFolder(app: SettingsFilesDependencies["app"]): string {
  const { recordingsFolderPath } = readRecord(() => dataDirPath(app), RECORDING_SETTINGS_FILE);
  return firstText(recordingsFolderPath, defaultRecordingsFolder(videosDir(app)));
}

/** The server that a fresh installation is offered. A variable that is set but blank means none. */
function fallbackServerUrl(): string {
  return trimmedText(process.env.KESTROVA_SYNC_BACKEND_URL ?? process.env.VITE_SYNC_BACKEND_URL);
}

function readBootstrapSyncFromDisk(dataDir: () => string): BootstrapSyncConfig {
  const stored = asRecord(readAppData(dataDir).syncState);
  const namedServerUrl = fallbackServerUrl();
  return {
    clientId: trimmedText(stored.clientId),
    serverUrl: firstText(stored.serverUrl, namedServerUrl),
    namedServerUrl: namedServerUrl || undefined,
    // `npm start` says so when it had to take another port.
    localServerUrl: process.env.KESTROVA_LOCAL_SERVER_URL,
  };
}

/** The server that was stored; "" when none is. */
export function readPersistedSyncServerUrl(app: SettingsFilesDependencies["app"]): string {
  return trimmedText(asRecord(readAppData(() => dataDirPath(app)).syncState).serverUrl);
}

/** Stores the values given and keeps all else the file holds. */
function writeBootstrapSyncToDisk(dataDir: () => string, payload: unknown): BootstrapSyncConfig {
  const appData = readAppData(dataDir);
  const syncState = asRecord(appData.syncState);
  const given = asRecord(payload);
  const next: BootstrapSyncConfig = {
    clientId: firstText(given.clientId, syncState.clientId),
    serverUrl: normalizeServerUrl(firstText(given.serverUrl, syncState.serverUrl)),
  };
  const known = Object.fromEntries(Object.entries(next).filter(([, value]) => value));
  writeJsonFile(join(dataDir(), APP_DATA_FILE), { ...appData, syncState: { ...syncState, ...known } });
  return next;
}

/** A file with one record of the workspace's settings, stored as it comes. */
function loadObjectSidecar(path: string): Record<string, unknown> {
  return existsSync(path) ? asRecord(readJsonFile(path)) : {};
}

function saveObjectSidecar(path: string, value: unknown): void {
  writeJsonFile(path, isRecord(value) ? value : {});
}

export function registerSettingsFiles({ app, ipcMain }: SettingsFilesDependencies): void {
  const dataDir = () => dataDirPath(app);
  provide(ipcMain, bridgeMembers.bootstrapSyncConfig, () => readBootstrapSyncFromDisk(dataDir));
  handleResult(
    ipcMain,
    bridgeMembers.saveBootstrapSyncConfig,
    "Failed to save bootstrap sync config",
    (config) => writeBootstrapSyncToDisk(dataDir, config),
  );

  function registerSidecar<Loaded extends object, Saved>(
    fileName: string,
    label: string,
    load: RequestMember<[], [], IpcResult<Loaded | null>, unknown>,
    save: RequestMember<[settings: Saved], [settings: Saved], IpcResult, unknown>,
  ): void {
    const path = () => join(dataDir(), fileName);
    handle(ipcMain, load, () => {
      try {
        return { ok: true, data: loadObjectSidecar(path()) as Loaded };
      } catch (failure) {
        return { ok: false, error: failureText(failure, `Failed to load ${label}`), data: null };
      }
    });
    handleResult(ipcMain, save, `Failed to save ${label}`, (settings) => saveObjectSidecar(path(), settings));
  }

  registerSidecar(
    RECORDING_SETTINGS_FILE,
    "recording settings",
    bridgeMembers.loadRecordingSettings,
    bridgeMembers.saveRecordingSettings,
  );
  registerSidecar(
    COPILOT_SHORTCUTS_FILE,
    "copilot shortcuts",
    bridgeMembers.loadCopilotShortcuts,
    bridgeMembers.saveCopilotShortcuts,
  );
}
