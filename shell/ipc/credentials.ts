import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { App, IpcMain, SafeStorage } from "electron";
import { handleResult } from "#bridge/main";
import { credentialMembers } from "#bridge/members";
import { trimmedText } from "#lib/values";
import { dataDirPath } from "./files/dataDirectory";

export interface CredentialsDependencies {
  app: Pick<App, "getPath">;
  ipcMain: Pick<IpcMain, "handle">;
  safeStorage: Pick<
    SafeStorage,
    "decryptStringAsync" | "encryptStringAsync" | "getSelectedStorageBackend" | "isAsyncEncryptionAvailable"
  >;
}

/** Chromium begins with it what it locks with a key that is the same on every Linux. */
const MARK_OF_KNOWN_KEY = "v10";

/** Keeps the access token: on disk under the system's protection, or else in memory alone. */
export function registerCredentials({ app, ipcMain, safeStorage }: CredentialsDependencies): void {
  const path = () => join(dataDirPath(app), "access-token.bin");
  const forget = () => rmSync(path(), { force: true });
  /** Undefined until the file has been read. */
  let token: string | null | undefined;

  /** The token as only this user's store can read it; null without a store that works. */
  async function protect(clear: string): Promise<Buffer | null> {
    try {
      if (!(await safeStorage.isAsyncEncryptionAvailable())) return null;
      // Linux without a keyring only obfuscates, with a key that is the same everywhere.
      if (process.platform === "linux" && safeStorage.getSelectedStorageBackend() === "basic_text")
        return null;
      const locked = await safeStorage.encryptStringAsync(clear);
      // A desktop may have a keyring by its name, and none that works.
      const isOpen = process.platform === "linux" && locked.toString("latin1").startsWith(MARK_OF_KNOWN_KEY);
      return isOpen ? null : locked;
    } catch {
      return null;
    }
  }

  async function save(clear: string): Promise<void> {
    const protectedToken = await protect(clear);
    // Meanwhile the user may have signed out, or in as someone else.
    if (protectedToken && token === clear) writeFileSync(path(), protectedToken, { mode: 0o600 });
  }

  async function readStored() {
    try {
      return await safeStorage.decryptStringAsync(readFileSync(path()));
    } catch {
      // No file, or one that this user's store no longer opens: the user signs in again.
      return null;
    }
  }

  handleResult(ipcMain, credentialMembers.getAccessToken, "Failed to read the saved sign-in", async () => {
    if (token === undefined) {
      const stored = await readStored();
      // A sign-in or a sign-out that came meanwhile is the newer truth.
      if (token !== undefined) return token;
      token = stored?.result ?? null;
      // The system has a new key, and will not open what it locked with the old one for good.
      if (token && stored?.shouldReEncrypt) await save(token).catch(() => {});
    }
    return token;
  });
  handleResult(ipcMain, credentialMembers.setAccessToken, "Failed to save the sign-in", async (value) => {
    const next = trimmedText(value);
    if (!next) throw new Error();
    token = next;
    forget();
    await save(next);
  });
  handleResult(ipcMain, credentialMembers.clearAccessToken, "Failed to remove the saved sign-in", () => {
    token = null;
    forget();
  });
}
