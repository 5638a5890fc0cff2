/**
 * Which chip each file in the resumes folder belongs to, and what it was written from. A file that is not noted here
 * may hold anything, and is written again.
 */
import { readStoredJson, writeStoredJson } from "#lib/storage";
import { asList, hasTexts } from "#lib/values";
import { outside } from "../outside";
import { windowStore } from "../stores";
import type { ExportTarget } from "./exportTargets";

const WRITTEN_FILES_KEY = "kestrova.export-files.v1";
const MOST_FILES = 2000;
/** The list is long, and a page of jobs writes its files one after the other. */
const KEEP_AFTER_MS = 1000;

interface WrittenFile {
  name: string;
  key: string;
  /** "" while it is being written. */
  stamp: string;
}

/** By name, the oldest first. */
const written = windowStore(() => {
  const stored = asList(readStoredJson(WRITTEN_FILES_KEY, outside.storage));
  const files = stored.filter((file): file is WrittenFile => hasTexts(file, "name", "key", "stamp"));
  return new Map(files.map((file) => [file.name, file]));
});

let callOffKeeping = () => {};

function keep(): void {
  callOffKeeping();
  writeStoredJson(WRITTEN_FILES_KEY, [...written.get().values()].slice(-MOST_FILES), outside.storage);
}

export function fileNameFor({ fileNames, key }: ExportTarget): string {
  const ownerOf = (name: string) => written.get().get(name)?.key;
  const own = fileNames.find((name) => ownerOf(name) === key);
  return own ?? fileNames.find((name) => !ownerOf(name)) ?? fileNames[fileNames.length - 1]!;
}

export function isWrittenFrom(name: string, { key, stamp }: ExportTarget): boolean {
  const file = written.get().get(name);
  return file?.key === key && file.stamp === stamp;
}

export function noteFile(file: WrittenFile): void {
  const before = written.get().get(file.name);
  written.get().delete(file.name);
  written.get().set(file.name, file);
  callOffKeeping();
  // A window that ends meanwhile writes a new file again. One that is being replaced must not pass for what it was.
  if (before?.stamp) keep();
  else callOffKeeping = outside.after(KEEP_AFTER_MS, keep);
}

/** Answers their names. */
export function forgetFiles(isOfChip: (key: string) => boolean): string[] {
  const names = [...written.get().values()].filter(({ key }) => isOfChip(key)).map(({ name }) => name);
  for (const name of names) written.get().delete(name);
  if (names.length > 0) keep();
  return names;
}
