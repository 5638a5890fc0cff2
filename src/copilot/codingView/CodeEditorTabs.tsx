import { X } from "lucide-react";
import { useEffect, useRef } from "react";
import { classNames } from "#kit";
import { fileBaseName } from "#lib/coding/paths";

interface CodeEditorTabsProps {
  openPaths: readonly string[];
  activePath: string | null;
  onSelectTab: (path: string) => void;
  onCloseTab: (path: string) => void;
}

function EditorTab({ path, activePath, onSelectTab, onCloseTab }: CodeEditorTabsProps & { path: string }) {
  const tab = useRef<HTMLLIElement>(null);
  const isActive = path === activePath;
  const name = fileBaseName(path);
  useEffect(() => {
    if (isActive) tab.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [isActive]);
  return (
    <li
      ref={tab}
      className={classNames(
        "group flex min-w-20 max-w-50 shrink-0 items-center pr-1",
        isActive ? "bg-window text-text shadow-[inset_0_2px_var(--accent)]" : "text-muted hover:text-text",
      )}
    >
      <button
        type="button"
        aria-current={isActive}
        data-tooltip={path}
        onClick={() => onSelectTab(path)}
        className="h-full min-w-0 flex-1 truncate pr-1 pl-3 text-left -outline-offset-2"
      >
        {name}
      </button>
      <button
        type="button"
        aria-label={`Close ${name}`}
        onClick={() => onCloseTab(path)}
        className={classNames(
          "grid size-6 shrink-0 place-items-center rounded-s text-muted -outline-offset-2 hover:bg-hover",
          !isActive && "opacity-0 focus-visible:opacity-100 group-hover:opacity-100",
        )}
      >
        <X className="size-3.5" />
      </button>
    </li>
  );
}

export function CodeEditorTabs(tabs: CodeEditorTabsProps) {
  if (tabs.openPaths.length === 0) {
    return (
      <p className="flex h-9 shrink-0 items-center bg-panel px-3 text-faint">Open a file from the explorer</p>
    );
  }
  return (
    <ul aria-label="Open files" className="flex h-9 shrink-0 overflow-x-auto bg-panel [scrollbar-width:none]">
      {tabs.openPaths.map((path) => (
        <EditorTab key={path} path={path} {...tabs} />
      ))}
    </ul>
  );
}
