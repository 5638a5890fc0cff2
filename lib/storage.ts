import { parseJsonOrNull } from "./values";

/**
 * What the device remembers is a convenience: a full, blocked or unreadable storage never stops the caller.
 * Reads then answer null, writes answer false.
 */
export type KeyValueStorage = Pick<Storage, "getItem" | "setItem" | "removeItem" | "key" | "length">;

/** The window's own storage; null where there is none or the browser forbids it. */
export function deviceStorage(): KeyValueStorage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}

export function readStoredText(key: string, storage: KeyValueStorage | null): string | null {
  if (!key) return null;
  try {
    return storage?.getItem(key) ?? null;
  } catch {
    return null;
  }
}

export function writeStoredText(key: string, text: string, storage: KeyValueStorage | null): boolean {
  if (!key || !storage) return false;
  try {
    storage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

export function removeStored(key: string, storage: KeyValueStorage | null): boolean {
  if (!key || !storage) return false;
  try {
    storage.removeItem(key);
    return true;
  } catch {
    return false;
  }
}

export function storedKeys(prefix: string, storage: KeyValueStorage | null): string[] {
  try {
    const keys = Array.from({ length: storage?.length ?? 0 }, (_, index) => storage?.key(index) ?? "");
    return keys.filter((key) => key.startsWith(prefix));
  } catch {
    return [];
  }
}

export function readStoredJson(key: string, storage: KeyValueStorage | null): unknown {
  return parseJsonOrNull(readStoredText(key, storage) ?? "");
}

export function writeStoredJson(key: string, value: unknown, storage: KeyValueStorage | null): boolean {
  let text: string | undefined;
  try {
    text = JSON.stringify(value);
  } catch {
    return false;
  }
  return text !== undefined && writeStoredText(key, text, storage);
}

/** The key of what one user keeps in one organisation. */
export function scopedStorageKey(prefix: string, clientId: string, orgId: string): string {
  return `${prefix}:${clientId.trim()}:${orgId.trim()}`;
}
