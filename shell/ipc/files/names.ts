import { existsSync } from "node:fs";
import { basename, join, parse } from "node:path";
import { trimmedText } from "#lib/values";

/** Names that Windows keeps for its devices, also with an ending. */
const DEVICE = /^(con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i;

/** Room for a number behind the name; on Windows also for a folder as long, in a path of 260 characters. */
const isTooLong = (name: string, isWindows: boolean) =>
  isWindows ? name.length > 90 : Buffer.byteLength(name) > 240;

function shorten(fileName: string, isWindows: boolean): string {
  if (!isTooLong(fileName, isWindows)) return fileName;
  const { name, ext } = parse(fileName);
  const letters = Array.from(name);
  while (letters.length > 1 && isTooLong(letters.join("") + ext, isWindows)) letters.pop();
  return letters.join("").trim() + ext;
}

/** What is left of a name that Windows would refuse, or make without being able to open it. */
function fitForWindows(name: string): string {
  return name
    .replace(/[<>:"|?*\p{Cc}]/gu, "")
    .replace(/[. ]+$/, "")
    .replace(DEVICE, "$1_");
}

/** A name that stays one name in a path, no folders and no way up, and that the system takes. */
export function sanitizePathSegment(value: unknown, fallback = "", platform = process.platform): string {
  const isWindows = platform === "win32";
  const name = basename(trimmedText(value)).replace(/[/\\]/g, "");
  const fitting = shorten(isWindows ? fitForWindows(name) : name, isWindows);
  return /^\.*$/.test(fitting) ? fallback : fitting;
}

/** The path itself, or the first with a number that no file has. */
export function freePath(path: string, mark = (number: number) => ` (${number})`): string {
  const { dir, name, ext } = parse(path);
  let free = path;
  for (let number = 2; existsSync(free); number++) free = join(dir, `${name}${mark(number)}${ext}`);
  return free;
}
