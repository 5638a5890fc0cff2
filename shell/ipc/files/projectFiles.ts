import { closeSync, type Dirent, openSync, readdirSync, readSync, statSync } from "node:fs";
import { join } from "node:path";
import type { IpcMain } from "electron";
import type { ProjectFileContent, ProjectTreeNode } from "#bridge";
import { handleResult } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, trimmedText } from "#lib/values";
import { boundedNumber, requireExisting } from "../received";

/** Folders of tools and of what they generate. */
const PROJECT_TREE_SKIP = new Set([
  "node_modules",
  ".git",
  "dist",
  "build",
  ".next",
  "__pycache__",
  "coverage",
  ".cache",
  ".turbo",
  ".vscode",
]);

function readFolder(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
}

function isListed(entry: Dirent): boolean {
  if (entry.name.startsWith(".") && entry.name !== ".env.example") return false;
  return entry.isFile() || (entry.isDirectory() && !PROJECT_TREE_SKIP.has(entry.name));
}

const foldersFirst = (a: Dirent, b: Dirent) =>
  Number(b.isDirectory()) - Number(a.isDirectory()) || a.name.localeCompare(b.name);

/** The folder as a tree. Entries are counted in the order in which they show, up to `maxEntries` in all. */
export function listProjectTree(root: string, maxDepth: number, maxEntries: number): ProjectTreeNode[] {
  let budget = maxEntries;

  function listProjectTreeDir(folder: string, level: number): ProjectTreeNode[] {
    const nodes: ProjectTreeNode[] = [];
    if (level > maxDepth || budget <= 0) return nodes;
    for (const entry of readFolder(folder).filter(isListed).sort(foldersFirst)) {
      if (budget <= 0) break;
      budget -= 1;
      const { name } = entry;
      const path = join(folder, name);
      nodes.push(
        entry.isDirectory()
          ? { name, path, kind: "directory", children: listProjectTreeDir(path, level + 1) }
          : { name, path, kind: "file" },
      );
    }
    return nodes;
  }

  return listProjectTreeDir(root, 0);
}

/** The beginning of a file as text. */
export function readProjectFile(path: string, maxBytes: number): ProjectFileContent {
  const file = openSync(path, "r");
  try {
    // One byte more than wanted tells whether there is more.
    const bytes = Buffer.alloc(maxBytes + 1);
    const length = readSync(file, bytes);
    const content = bytes.toString("utf8", 0, Math.min(length, maxBytes));
    return { path, content, truncated: length > maxBytes };
  } finally {
    closeSync(file);
  }
}

/** What the Co-pilot reads of the user's source code. */
export function registerProjectFiles({ ipcMain }: { ipcMain: Pick<IpcMain, "handle"> }): void {
  handleResult(ipcMain, bridgeMembers.listProjectTree, "Failed to list project tree", (request) => {
    const { rootPath, maxDepth, maxEntries } = asRecord(request);
    const root = requireExisting(trimmedText(rootPath), "Project folder not found");
    const tree = listProjectTree(
      root,
      boundedNumber(maxDepth, 4, [1, 6]),
      boundedNumber(maxEntries, 400, [50, 800]),
    );
    return { rootPath: root, tree };
  });
  handleResult(ipcMain, bridgeMembers.readProjectFile, "Failed to read project file", (request) => {
    const { filePath, maxBytes } = asRecord(request);
    const path = requireExisting(trimmedText(filePath), "File not found");
    if (!statSync(path).isFile()) throw new Error("Not a file");
    return readProjectFile(path, boundedNumber(maxBytes, 48_000, [1024, 120_000]));
  });
}
