/**
 * What was changed just before the window went, and had no time to reach the server. The device keeps it until the same
 * settings are loaded again; then it is laid over them and saved.
 */

import { mergeEdits } from "../lib/mergeEdits";
import { readStoredJson, writeStoredJson } from "../lib/storage";
import { asRecord } from "../lib/values";
import { outside } from "./outside";

const UNSAVED_KEY = "kestrova.unsaved.v1";

const readAll = () => asRecord(readStoredJson(UNSAVED_KEY, outside.storage));
const writeAll = (changes: object) => writeStoredJson(UNSAVED_KEY, changes, outside.storage);

/** `owner` tells whose settings they are. */
export function keepUnsaved(owner: string, changes: object): void {
  if (Object.keys(changes).length > 0) writeAll({ ...readAll(), [owner]: changes });
}

export const hasUnsaved = (owner: string): boolean => Object.hasOwn(readAll(), owner);

export function takeUnsaved(owner: string): Record<string, unknown> | null {
  const { [owner]: changes, ...others } = readAll();
  if (!changes) return null;
  writeAll(others);
  return asRecord(changes);
}

/** Lays over settings what was kept of them. Another device may have changed the rest since. */
export function withUnsaved<Settings extends object>(
  settings: Settings,
  { base, edited }: { base?: unknown; edited?: unknown },
): Settings {
  return mergeEdits<object>({ base: asRecord(base), edited: asRecord(edited) }, settings) as Settings;
}
