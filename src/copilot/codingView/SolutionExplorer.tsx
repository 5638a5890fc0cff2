import { ChevronRight, FileCode, FileText, Folder, FolderOpen } from "lucide-react";
import { useMemo, useState } from "react";
import { Clipped, classNames } from "#kit";
import { type FileTreeNode, isDocumentName, solutionFileTree } from "#lib/answers/codeFiles";
import type { CodingSolution } from "#lib/coding/codingRecords";

interface SolutionExplorerProps {
  solution: CodingSolution;
  activePath: string | null;
  onSelectFile: (path: string) => void;
}

const ROW_CLASS =
  "flex h-7.5 w-full items-center gap-1.5 pr-2 text-left text-muted -outline-offset-2 hover:bg-surface aria-[current=true]:bg-accent-soft aria-[current=true]:text-text";

const fileIconFor = (name: string) => (isDocumentName(name) ? <FileText /> : <FileCode />);

function ExplorerTreeNode({
  node,
  depth,
  ...explorer
}: SolutionExplorerProps & { node: FileTreeNode; depth: number }) {
  const [isOpen, setOpen] = useState(depth < 2);
  const indent = 14 * depth;
  if (node.kind === "file") {
    const path = `${explorer.solution.folderName}/${node.path}`;
    return (
      <button
        type="button"
        aria-current={path === explorer.activePath}
        onClick={() => explorer.onSelectFile(path)}
        style={{ paddingLeft: indent + 22 }}
        className={ROW_CLASS}
      >
        {fileIconFor(node.name)}
        <Clipped>{node.name}</Clipped>
      </button>
    );
  }
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        style={{ paddingLeft: indent + 8 }}
        className={ROW_CLASS}
      >
        <ChevronRight className={classNames("-mr-1 transition-transform", isOpen && "rotate-90")} />
        {isOpen ? <FolderOpen /> : <Folder />}
        <Clipped>{node.name}</Clipped>
      </button>
      {isOpen &&
        node.children.map((child) => (
          <ExplorerTreeNode key={child.kind + child.path} node={child} depth={depth + 1} {...explorer} />
        ))}
    </>
  );
}

export function SolutionExplorer(explorer: SolutionExplorerProps) {
  const { folderName, files } = explorer.solution;
  const tree = useMemo(() => solutionFileTree(folderName, files), [folderName, files]);
  return (
    <nav aria-label="Explorer" className="w-[min(220px,28%)] shrink-0 overflow-y-auto bg-panel">
      <h3 className="flex h-9 items-center justify-between px-3 font-semibold text-muted text-xs">
        Explorer <span className="font-normal text-faint tabular-nums">{files.length}</span>
      </h3>
      <p className="px-3 pb-1 text-faint text-xs">
        {tree.length > 0 ? "Files" : "No files in this solution yet."}
      </p>
      {tree.map((node) => (
        <ExplorerTreeNode key={node.kind + node.path} node={node} depth={0} {...explorer} />
      ))}
    </nav>
  );
}
