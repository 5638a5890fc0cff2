import type { OverlayCodingFile } from "#bridge";
import { type FileTreeNode, isDocumentName, solutionFileTree } from "#lib/answers/codeFiles";
import { button, byId, div, fill, span } from "../dom";
import { icon } from "../icons";

interface Explorer {
  folderName: string;
  files: OverlayCodingFile[];
  activePath: string | null;
  openFile(path: string): void;
}

/** Directories that the user opened or closed, by their whole path. Of the others those at the top are open. */
const chosen = new Map<string, boolean>();

export const forgetOpenDirectories = () => chosen.clear();

function rowsOf(node: FileTreeNode, depth: number, explorer: Explorer): HTMLElement[] {
  const inFolder = `${explorer.folderName}/${node.path}`;
  const name = span("clipped", node.name);
  const indented = (row: HTMLElement, more: number) => {
    row.style.paddingLeft = `${8 + 11 * depth + more}px`;
    return row;
  };
  if (node.kind === "file") {
    // A draft lies in no folder.
    const path = explorer.files.some((file) => file.path === inFolder) ? inFolder : node.path;
    const look = { isOn: path === explorer.activePath, onClick: () => explorer.openFile(path) };
    return [
      indented(button("tree-row", look, icon(isDocumentName(node.name) ? "textFile" : "codeFile"), name), 14),
    ];
  }
  const isOpen = chosen.get(inFolder) ?? depth === 0;
  function onClick(): void {
    chosen.set(inFolder, !isOpen);
    renderExplorerTree(explorer);
  }
  const row = button("tree-row", { onClick }, icon("chevron"), icon(isOpen ? "openFolder" : "folder"), name);
  row.ariaExpanded = String(isOpen);
  return [
    indented(row, 0),
    ...(isOpen ? node.children.flatMap((child) => rowsOf(child, depth + 1, explorer)) : []),
  ];
}

export function renderExplorerTree(explorer: Explorer): void {
  const { folderName, files } = explorer;
  const rows = solutionFileTree(folderName, files).flatMap((node) => rowsOf(node, 0, explorer));
  fill(
    byId("explorer"),
    div("panel-head", span("label", "Explorer"), span("muted", String(files.length))),
    div("label tree-head", "Files"),
    ...(rows.length > 0 ? rows : [div("code-hint", "No files yet.")]),
  );
}
