/** How the files of a solution are named and arranged. Their paths come from a model: they are labels, never opened. */
import { ownEntry } from "../values";

interface NamedFile {
  path: string;
  language: string;
}

export interface FileTreeNode {
  name: string;
  /** Within the solution's folder. */
  path: string;
  kind: "file" | "directory";
  children: FileTreeNode[];
}

const segmentsOf = (path: string) => path.split("/").filter(Boolean);

function sorted(nodes: FileTreeNode[]): FileTreeNode[] {
  for (const node of nodes) sorted(node.children);
  const rank = ({ kind }: FileTreeNode) => (kind === "directory" ? 0 : 1);
  return nodes.sort((a, b) => rank(a) - rank(b) || a.name.localeCompare(b.name));
}

/** Deeper directories are shown as a part of the file's name. */
const MAX_DEPTH = 32;

function buildFileTree(paths: readonly string[]): FileTreeNode[] {
  const top: FileTreeNode[] = [];
  for (const path of paths) {
    const all = segmentsOf(path);
    const names = all.length > MAX_DEPTH ? [...all.slice(0, MAX_DEPTH), all.slice(MAX_DEPTH).join("/")] : all;
    let level = top;
    for (const [depth, name] of names.entries()) {
      const kind = depth === names.length - 1 ? "file" : "directory";
      let node = level.find((other) => other.name === name && other.kind === kind);
      if (!node) {
        node = { name, path: names.slice(0, depth + 1).join("/"), kind, children: [] };
        level.push(node);
      }
      level = node.children;
    }
  }
  return sorted(top);
}

export function solutionFileTree(folderName: string, files: readonly NamedFile[]): FileTreeNode[] {
  const folder = `${folderName}/`;
  return buildFileTree(files.map(({ path }) => (path.startsWith(folder) ? path.slice(folder.length) : path)));
}

export const isDocumentName = (name: string) => /\.mdx?$/i.test(name);

export const isDiagramFile = ({ path, language }: NamedFile) =>
  /^(mermaid|mmd)$/i.test(language) || /\.mmd$/i.test(path);

export const isMarkdownPreviewFile = ({ path, language }: NamedFile) =>
  /^(markdown|md)$/i.test(language) || isDocumentName(path);

/** Those that are not simply written in capitals. */
const LANGUAGE_NAMES: Readonly<Record<string, string>> = {
  python: "Python",
  py: "Python",
  javascript: "JavaScript",
  typescript: "TypeScript",
  java: "Java",
  go: "Go",
  rust: "Rust",
  mermaid: "Mermaid",
  md: "Markdown",
  markdown: "Markdown",
};

function languageDisplayName({ language }: NamedFile): string {
  return ownEntry(LANGUAGE_NAMES, language.toLowerCase()) ?? (language.toUpperCase() || "Plain Text");
}

export function editorStatusLabel(file: NamedFile | null | undefined): string {
  if (!file) return "No file selected";
  return `${languageDisplayName(file)} · ${segmentsOf(file.path).slice(-2).join("/")}`;
}
