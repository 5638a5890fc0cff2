/** What the window remembers of Google until it is closed. It is each person's own: the next to sign in sees none of it. */
import type { GoogleIntegrationStatus } from "#lib/records/google";
import type { SyncTarget } from "#lib/records/session";
import { readStoredJson, removeStored, writeStoredJson } from "#lib/storage";
import { asRecord, distinctTexts } from "#lib/values";
import { readGoogleStatus } from "./client";

const STATUS_KEY = "kestrova.google-integration-status.v1";
const ANNOUNCED_KEY = "kestrova.gmail-unread-seen.v1";
const MOST_ANNOUNCED = 200;

function windowStorage(): Storage | null {
  try {
    return globalThis.sessionStorage ?? null;
  } catch {
    return null;
  }
}

function keyOf(prefix: string, { serverUrl, clientId }: SyncTarget): string {
  return `${prefix}:${serverUrl.trim().toLowerCase()}:${clientId}`;
}

export function readGoogleStatusCache(person: SyncTarget): GoogleIntegrationStatus | null {
  const stored = asRecord(readStoredJson(keyOf(STATUS_KEY, person), windowStorage()));
  return Array.isArray(stored.accounts) ? readGoogleStatus(stored) : null;
}

function clearGoogleStatusCache(person: SyncTarget): void {
  removeStored(keyOf(STATUS_KEY, person), windowStorage());
}

/** Without a linked account there is nothing to remember. */
export function writeGoogleStatusCache(person: SyncTarget, status: GoogleIntegrationStatus): void {
  if (status.connected) writeStoredJson(keyOf(STATUS_KEY, person), status, windowStorage());
  else clearGoogleStatusCache(person);
}

export function readAnnouncedThreads(person: SyncTarget): Set<string> {
  return new Set(distinctTexts(readStoredJson(keyOf(ANNOUNCED_KEY, person), windowStorage())));
}

export function writeAnnouncedThreads(person: SyncTarget, ids: ReadonlySet<string>): void {
  writeStoredJson(keyOf(ANNOUNCED_KEY, person), [...ids].slice(-MOST_ANNOUNCED), windowStorage());
}
