/*
 * Reads the named files out of a reply's text and writes files back as such a text. A JSON listing
 * is tried first, and if it yields files the fenced blocks are not read at all. Otherwise each
 * block needs a path, from the words after its opening fence or from a comment in its body, and a
 * block without one is dropped. Every path is normalized on the way in.
 */
import { asList, asRecord, isRecord, parseJsonOrNull } from "../values";
import type { CodingFile } from "./codingRecords";
import { languageFromPath, normalizeCodePath } from "./paths";

const MAX_CODING_FILES = 48;
const FENCE = "```";

/** The first that is a text, even a blank one: a field that is there is not replaced by its other name. */
export function firstGivenText(...values: unknown[]): string | undefined {
  return values.find((value) => typeof value === "string");
}

export function fenced(info: string, body: string): string {
  return `${FENCE}${info}\n${body}\n${FENCE}`;
}

/**
 * Entries without content or path are skipped and do not count towards the limit. The first of two
 * entries with one path wins, whatever their case.
 */
export function normalizeCodingFiles(entries: unknown): CodingFile[] {
  const files = new Map<string, CodingFile>();
  for (const entry of asList(entries).filter(isRecord)) {
    const content = firstGivenText(entry.content, entry.code)?.trim();
    const path = normalizeCodePath(firstGivenText(entry.path, entry.file) ?? "");
    if (!content || !path || files.has(path.toLowerCase())) continue;
    // A language given as an empty text stays empty here; only a missing one is read from the
    // path.
    const language = firstGivenText(entry.language, entry.lang)?.trim() ?? languageFromPath(path);
    files.set(path.toLowerCase(), { path, language, content });
    if (files.size === MAX_CODING_FILES) break;
  }
  return [...files.values()];
}

/**
 * Without the g flag, so that `exec` keeps no position from one call to the next.
 */
const PATH_ATTRIBUTE = /\bpath\s*=\s*["']([^"']+)["']/i;

/** Reads what follows an opening fence: "python:src/main.py", "file:a.go", `ts path="x.ts"` or a bare language. */
function parseFenceInfo(infoString: string): { language: string; explicitPath?: string } {
  const info = infoString.trim();
  const firstWord = (text: string) => text.trim().split(/\s+/)[0] || "text";
  // Must come before the colon rule, which would take "file" for the language.
  if (/^file:/i.test(info)) return { language: "text", explicitPath: normalizeCodePath(info.slice(5)) };

  const quoted = PATH_ATTRIBUTE.exec(info)?.[1];
  if (quoted) {
    return { language: firstWord(info.replace(PATH_ATTRIBUTE, "")), explicitPath: normalizeCodePath(quoted) };
  }

  const colon = info.indexOf(":");
  const tail = info.slice(colon + 1);
  // The tail must look like a path: "python:src/main.py" gives python and src/main.py, while
  // "python:main" is taken whole as a language.
  if (colon > 0 && /[./\\]/.test(tail)) {
    return { language: info.slice(0, colon).trim(), explicitPath: normalizeCodePath(tail) };
  }
  return { language: firstWord(info) };
}

/**
 * The comment may begin any line of the body, not just the first. "# file: src/a.py" gives
 * src/a.py; the path ends at the first space.
 */
function pathFromFileComment(body: string): string {
  const named = /^(?:\/\/|#|<!--|;)\s*(?:file(?:name)?|path)\s*:\s*(\S+)/im.exec(body);
  return normalizeCodePath(named?.[1] ?? "");
}

function parseJsonCodingFiles(text: string): CodingFile[] {
  const block = /```json\s*\n([\s\S]*?)```/i.exec(text)?.[1] ?? "";
  // The first json block goes before the whole text, which covers a reply that is bare JSON.
  // Either may be a plain array or an object that holds the list.
  for (const candidate of [block, text]) {
    const value = parseJsonOrNull(candidate.trim());
    const { coding_files, files } = asRecord(value);
    const found = normalizeCodingFiles(Array.isArray(value) ? value : (coding_files ?? files));
    if (found.length > 0) return found;
  }
  return [];
}

function filesOfBlock(info: string, body: string): CodingFile[] {
  if (!body) return [];
  // The search over the whole text looks only into the first json block, so a listing in a later
  // one is found here. If it yields nothing, the block is treated like any other.
  if (info.trim().toLowerCase() === "json" && /"(?:coding_)?files"/i.test(body)) {
    const listed = parseJsonCodingFiles(body);
    if (listed.length > 0) return listed;
  }
  const { language, explicitPath } = parseFenceInfo(info);
  const path = explicitPath || pathFromFileComment(body);
  return path ? [{ path, language, content: body }] : [];
}

/** The files that a text names, in its order. One path may come twice. */
export function extractFencedCodeFiles(text: string): CodingFile[] {
  const listed = parseJsonCodingFiles(text);
  if (listed.length > 0) return listed;
  return [...text.matchAll(/```([^\n`]*)\n([\s\S]*?)```/g)].flatMap(([, info = "", body = ""]) =>
    filesOfBlock(info, body.trim()),
  );
}

/** A listing that `extractFencedCodeFiles` reads back. Paths are written without the folder. */
export function formatFilesAsFences(files: readonly CodingFile[], folder = ""): string {
  return files
    .map(({ path, language, content }) => {
      const relative = folder && path.startsWith(`${folder}/`) ? path.slice(folder.length + 1) : path;
      // The language is filled in because a colon with nothing before it would not be read back as
      // a path.
      return fenced(`${language || languageFromPath(relative)}:${relative}`, content);
    })
    .join("\n\n");
}
