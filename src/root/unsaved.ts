/**
 * What was changed and has not reached the server yet. The device has it from the change until the server has confirmed
 * it, however the window or the session ends. When the same settings are loaded again, it is laid over them and saved.
 */

import { type Edits, mergeEdits } from "#lib/mergeEdits";
import { readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, isSame } from "#lib/values";
import { outside } from "./outside";

const UNSAVED_KEY = "kestrova.unsaved.v1";

const readAll = () => asRecord(readStoredJson(UNSAVED_KEY, outside.storage));
const writeAll = (changes: object) => writeStoredJson(UNSAVED_KEY, changes, outside.storage);

export const readUnsaved = (owner: string) => asRecord(readAll()[owner]);

/** In place of what was kept before. `owner` tells whose changes they are. The device is written only for something new. */
export function keepUnsaved(owner: string, changes: object): void {
  const { [owner]: known = {}, ...others } = readAll();
  if (isSame(changes, known)) return;
  writeAll(isSame(changes, {}) ? others : { ...others, [owner]: changes });
}

function readEdits(owner: string): Edits<Record<string, unknown>> {
  const { base, edited } = readUnsaved(owner);
  return { base: asRecord(base), edited: asRecord(edited) };
}

/** Keeps the fields that say something else than what the server is known to hold. */
export function noteUnsaved(owner: string, confirmed: object, record: object): void {
  const [before, now] = [asRecord(confirmed), asRecord(record)];
  const names = Object.keys(now).filter((name) => !isSame(now[name], before[name]));
  const pick = (from: Record<string, unknown>) => Object.fromEntries(names.map((name) => [name, from[name]]));
  keepUnsaved(owner, names.length > 0 ? { base: pick(before), edited: pick(now) } : {});
}

/** The server has the record. What was changed after it had been sent stays. */
export const confirmSaved = (owner: string, record: object): void =>
  noteUnsaved(owner, record, readEdits(owner).edited);

/** Lays over settings what was kept of them. Another device may have changed the rest since. */
export const withUnsaved = <Settings extends object>(owner: string, settings: Settings): Settings =>
  mergeEdits<object>(readEdits(owner), settings) as Settings;
