import { existsSync } from "node:fs";
import { isAbsolute } from "node:path";

/** Readers for what a page sends. A value of another kind than asked for counts as missing. */

/** The path when it is an absolute one, else "". */
export function absolutePath(value: unknown): string {
  return typeof value === "string" && isAbsolute(value) ? value : "";
}

/** The absolute path; without one the request fails with `refusal`. */
export function requirePath(value: unknown, refusal: string): string {
  const path = absolutePath(value);
  if (!path) throw new Error(refusal);
  return path;
}

/** The same for a path at which something must exist. */
export function requireExisting(value: unknown, refusal: string, missing = refusal): string {
  const path = requirePath(value, refusal);
  if (!existsSync(path)) throw new Error(missing);
  return path;
}

export function bytesOf(value: unknown): Uint8Array | undefined {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  if (ArrayBuffer.isView(value)) return new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
  return undefined;
}

/** The number within its limits; `standard` for a missing one, for 0 and for what is no number. */
export function boundedNumber(value: unknown, standard: number, [least, most]: readonly [number, number]) {
  return Math.min(most, Math.max(least, Math.trunc(Number(value) || standard)));
}
