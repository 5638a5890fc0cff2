/** A fresh id, unique on the device and on the server. Callers join ids with "::", so an id never holds one. */
export function createId(): string {
  return crypto.randomUUID();
}
