import type { Group } from "./groups";

export interface BootstrapSyncConfig {
  clientId: string;
  serverUrl: string;
  /** The server that the environment names, also when another one is stored. */
  namedServerUrl?: string;
  /** Where the server of this machine answers today, when that is not its usual address. */
  localServerUrl?: string;
}

/** The resolved connection to the sync server. */
export interface SyncConfig {
  clientId: string;
  enabled: boolean;
  serverUrl: string;
  lastSuccessAt: number | null;
  lastError: string | null;
}

export interface SyncTarget {
  clientId: string;
  serverUrl: string;
}

export interface AuthSession {
  username: string;
  email: string;
  fullName: string;
  clientId: string;
  serverUrl: string;
  accessToken: string;
  /** Current group workspace; "" when none. */
  orgId: string;
  groups: Group[];
  /** Null, 0 or a negative number never expires. */
  expiresAt: number | null;
  hasAvatar: boolean;
  avatarUpdatedAt: number | null;
}
