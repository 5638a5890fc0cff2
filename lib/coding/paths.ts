import { ownEntry } from "../values";

export function normalizeCodePath(path: string): string {
  return path
    .trim()
    .replace(/^\.?\//, "")
    .replaceAll("\\", "/")
    .replace(/\/+/g, "/");
}

/** What two spellings of one path have in common. */
export function codePathKey(path: string): string {
  return normalizeCodePath(path.replaceAll("\\", "/")).toLowerCase();
}

/** The whole path when it has no dot. */
export function extensionOf(path: string): string {
  return path.slice(path.lastIndexOf(".") + 1);
}

const LANGUAGE_OF_EXTENSION = {
  mmd: "mermaid",
  md: "markdown",
  markdown: "markdown",
  py: "python",
  js: "javascript",
  ts: "typescript",
  java: "java",
  go: "go",
  rs: "rust",
  rb: "ruby",
  cs: "csharp",
};

export function languageFromPath(path: string): string {
  return ownEntry(LANGUAGE_OF_EXTENSION, extensionOf(path).toLowerCase()) ?? "text";
}

function segmentsOf(path: string): string[] {
  return normalizeCodePath(path).split("/").filter(Boolean);
}

export function fileBaseName(path: string): string {
  return segmentsOf(path).at(-1) ?? "";
}

/** A model repeats the folder that it was told of, sometimes twice: every copy goes. */
export function pathWithinFolder(folder: string, path: string): string {
  const head = segmentsOf(folder.toLowerCase());
  let rest = segmentsOf(path);
  while (head.length > 0 && head.every((segment, index) => rest[index]?.toLowerCase() === segment)) {
    rest = rest.slice(head.length);
  }
  return rest.join("/");
}

export function joinFolderPath(folder: string, path: string): string {
  return `${normalizeCodePath(folder)}/${pathWithinFolder(folder, path) || "untitled.txt"}`;
}

/** "main.py", then "main-2.py". What is returned is added to `used`. */
export function uniqueFilePath(path: string, used: Set<string>): string {
  const dot = path.lastIndexOf(".");
  const cut = dot > path.lastIndexOf("/") ? dot : path.length;
  let free = path;
  for (let number = 2; used.has(free); number++) free = `${path.slice(0, cut)}-${number}${path.slice(cut)}`;
  used.add(free);
  return free;
}

/** One file for each key, the later in place of the earlier, sorted by path. */
export function mergeFilesByPath<File extends { path: string }>(
  files: readonly File[],
  keyOf: (path: string) => string,
): File[] {
  const byKey = new Map(files.map((file) => [keyOf(file.path), file]));
  return [...byKey.values()].sort((a, b) => a.path.localeCompare(b.path));
}
