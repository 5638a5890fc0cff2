import type { KeyValueStorage } from "./storage";

/** A device's storage for tests; a full one reads but refuses every write. */
export function testStorage(entries: Record<string, unknown> = {}, { isFull = false } = {}): KeyValueStorage {
  const items = new Map(
    Object.entries(entries).map(([key, value]) => [
      key,
      typeof value === "string" ? value : JSON.stringify(value),
    ]),
  );
  return {
    getItem: (key) => items.get(key) ?? null,
    setItem(key, value) {
      if (isFull) throw new DOMException("The quota has been exceeded.", "QuotaExceededError");
      items.set(key, value);
    },
    removeItem: (key) => void items.delete(key),
    key: (index) => [...items.keys()][index] ?? null,
    get length() {
      return items.size;
    },
  };
}
