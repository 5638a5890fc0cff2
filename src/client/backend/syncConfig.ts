/*
 * Works out which server the client talks to and as whom, from the signed-in session, the page's
 * storage, the desktop's main process and built-in defaults. The sources are read anew on each
 * call, so a sign-in shows at the next one. The one state held here is the override, which goes
 * before everything resolved. Addresses are stored in the form `toStoredServerUrl` gives and must
 * come back through `fromStoredServerUrl`.
 */
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { BootstrapSyncConfig, SyncConfig, SyncTarget } from "#lib/records/session";
import { deviceStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, asText, firstText, trimmedText } from "#lib/values";
import { DEFAULT_SERVER_URL, desktopBridge } from "./environment";
import { fromStoredServerUrl, localServerUrl, toStoredServerUrl } from "./localServer";
import { getAuthSession } from "./session";

export const BACKEND_CONFIG_KEY = "kestrova.backend-config.v1";

/**
 * With nothing stored, both fields are read as missing texts rather than causing an error, so
 * callers can pass them on to `firstText`.
 */
export function readStoredBackendConfig(): BootstrapSyncConfig {
  const stored = asRecord(readStoredJson(BACKEND_CONFIG_KEY, deviceStorage()));
  return { clientId: asText(stored.clientId), serverUrl: fromStoredServerUrl(asText(stored.serverUrl)) };
}

/** What the main process remembers of the connection. */
export function readBootstrapSyncConfig(): BootstrapSyncConfig {
  // The bridge may hold no such config; the empty object keeps the destructuring from throwing.
  const { clientId, serverUrl } = desktopBridge().bootstrapSyncConfig ?? {};
  return { clientId: trimmedText(clientId), serverUrl: fromStoredServerUrl(trimmedText(serverUrl)) };
}

function resolveClientId(bootstrapClientId: string): string {
  // The session comes first, so a remembered id cannot displace the person who is signed in now.
  return firstText(getAuthSession()?.clientId, bootstrapClientId, readStoredBackendConfig().clientId);
}

/** The server to talk to, which there always is, and as whom. */
export function resolveSyncConfig(): SyncConfig {
  // Its server heads the list below, which keeps requests with the server that issued the token;
  // `localServerUrl()` is the last resort.
  const session = getAuthSession();
  const stored = readStoredBackendConfig();
  const bootstrap = readBootstrapSyncConfig();
  return {
    clientId: resolveClientId(bootstrap.clientId),
    enabled: true,
    serverUrl: normalizeServerUrl(
      firstText(
        session?.serverUrl,
        DEFAULT_SERVER_URL,
        stored.serverUrl,
        bootstrap.serverUrl,
        localServerUrl(),
      ),
    ),
    lastSuccessAt: null,
    lastError: null,
  };
}

/** Both copies are a convenience for the next start, so neither failure matters. */
export function saveSyncConfig(target: Pick<SyncConfig, "clientId" | "serverUrl">): void {
  const { clientId } = target;
  const serverUrl = toStoredServerUrl(target.serverUrl);
  writeStoredJson(BACKEND_CONFIG_KEY, { clientId, serverUrl }, deviceStorage());
  const config = { clientId, serverUrl: normalizeServerUrl(serverUrl) };
  // Without this method on the bridge, the optional call skips the `.catch` as well.
  desktopBridge()
    .saveBootstrapSyncConfig?.(config)
    .catch(() => {});
}

/**
 * A target is usable with both parts or not at all: a client id of "  " trims to "" and gives
 * null.
 */
export function toSyncTarget({ clientId, serverUrl }: SyncTarget): SyncTarget | null {
  const target = { clientId: clientId.trim(), serverUrl: normalizeServerUrl(serverUrl) };
  return target.clientId && target.serverUrl ? target : null;
}

let override: SyncTarget | null = null;

/** The connection that the workspace works with now, for calls made outside of it. */
export function setSyncConfigOverride(target: SyncTarget | null): void {
  // An incomplete target is stored as null, which has the same effect as lifting the override.
  override = target && toSyncTarget(target);
}

export function getActiveSyncTarget(): SyncTarget | null {
  // Null while no client id is known from any source, even though a server is.
  return override ?? toSyncTarget(resolveSyncConfig());
}
