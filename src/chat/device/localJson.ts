import { deviceStorage, readStoredJson } from "#lib/storage";

export function readLocalJson(key: string, fallback: unknown): unknown {
  return readStoredJson(key, deviceStorage()) ?? fallback;
}

/** For what exists nowhere else: a storage that is full says so. */
export function writeLocalJson(key: string, value: unknown): void {
  deviceStorage()?.setItem(key, JSON.stringify(value));
}
