/*
 * Keeps the last chosen capture source as JSON in the data directory, so that the choice outlasts
 * the application. Reading and writing share one path, and a failure of the file reaches no
 * caller: a failed read gives two empty ids, a failed write is dropped.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { App } from "electron";
import { asRecord, trimmedText } from "#lib/values";
import { dataDirPath } from "../ipc/files/dataDirectory";
import type { RememberedSource } from "./captureSources";

type DataPlace = Pick<App, "getPath">;

const hintFile = (app: DataPlace) => join(dataDirPath(app), "display-media-last-source.json");

/** The file may also name the source `lastScreenSourceId`. */
export function parseDisplayCaptureHint(text: string): RememberedSource {
  const stored = asRecord(JSON.parse(text));
  const id = typeof stored.sourceId === "string" ? stored.sourceId : stored.lastScreenSourceId;
  return { sourceId: trimmedText(id), displayId: trimmedText(stored.displayId) };
}

export function readPersistedDisplayCaptureHint(app: DataPlace): RememberedSource {
  // A missing file and text that is not JSON end alike, in two empty ids.
  try {
    return parseDisplayCaptureHint(readFileSync(hintFile(app), "utf8"));
  } catch {
    return { sourceId: "", displayId: "" };
  }
}

export function writePersistedDisplayCaptureHint(app: DataPlace, source: RememberedSource): void {
  try {
    // The time goes into the file only; parseDisplayCaptureHint does not read it back.
    writeFileSync(hintFile(app), JSON.stringify({ ...source, updatedAt: Date.now() }));
  } catch {
    // Without the file the choice lasts until the application ends.
  }
}
