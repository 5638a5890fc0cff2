import { Clipped, classNames } from "#kit";
import { commitLabel, NO_HUNKS_IN_FILE, whyNoDiff } from "#lib/answers/codingTexts";
import { DIFF_LINE_PREFIXES, type DiffLine, diffLines, parseUnifiedDiff } from "#lib/answers/diffLines";
import type { CodingCommit, FileChange } from "#lib/coding/codingRecords";
import { commitHasChanges } from "#lib/coding/session";

interface DiffPaneProps {
  commits: readonly CodingCommit[];
  shown: CodingCommit | undefined;
  onSelect: (commitId: string) => void;
}

const ENTRY_CLASS =
  "flex h-7 max-w-50 shrink-0 items-center gap-2 whitespace-nowrap rounded-full px-3 text-muted";

const LINE_CLASSES: Record<DiffLine["type"], string> = {
  hunk: "text-info",
  add: "bg-success/12 text-success",
  remove: "bg-danger/12 text-danger line-through",
  context: "text-muted",
};

function CommitTimeline({ commits, shown, onSelect }: DiffPaneProps) {
  return (
    <div className="flex h-10 shrink-0 items-center gap-1 overflow-x-auto px-3 text-xs">
      <span className="pr-1 text-faint">Changes</span>
      {commits.map((commit) =>
        commitHasChanges(commit) ? (
          <button
            key={commit.id}
            type="button"
            aria-pressed={commit === shown}
            data-tooltip={commit.message}
            onClick={() => onSelect(commit.id)}
            className={classNames(
              ENTRY_CLASS,
              "hover:text-text aria-pressed:bg-accent-soft aria-pressed:text-text",
            )}
          >
            <span className="size-2 rounded-full bg-success" />
            {commitLabel(commit, commits)}
          </button>
        ) : (
          <span
            key={commit.id}
            data-tooltip={
              commit.isBaseline
                ? "Initial snapshot - use the editor above for full files"
                : `${commit.message} - no diff hunks for this commit`
            }
            className={classNames(ENTRY_CLASS, !commit.isBaseline && "line-through")}
          >
            <span className="size-2 rounded-full border border-faint" />
            {commitLabel(commit, commits)}
          </span>
        ),
      )}
    </div>
  );
}

function linesOf({ unifiedDiff, before, after }: FileChange): DiffLine[] {
  if (unifiedDiff.trim()) return parseUnifiedDiff(unifiedDiff);
  return before || after ? diffLines(before, after) : [];
}

function FileDiffSection({ change }: { change: FileChange }) {
  const lines = linesOf(change);
  return (
    <section className="font-mono">
      <h4 className="sticky top-0 truncate bg-surface px-3 py-1 text-xs">{change.path}</h4>
      {lines.length === 0 && <p className="px-3 py-2 font-text text-muted">{NO_HUNKS_IN_FILE}</p>}
      {lines.map(({ type, text }, position) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has nothing but its place.
          key={position}
          className={classNames(
            "wrap-anywhere whitespace-pre-wrap px-3 text-[11px] leading-5",
            LINE_CLASSES[type],
          )}
        >
          {DIFF_LINE_PREFIXES[type] + (text || " ")}
        </div>
      ))}
    </section>
  );
}

function CommitDiffView({ commit }: { commit: CodingCommit | undefined }) {
  if (!commit || !commitHasChanges(commit)) return <p className="p-3 text-muted">{whyNoDiff(commit)}</p>;
  return (
    <div className="min-h-0 flex-1 overflow-y-auto -outline-offset-2">
      {commit.files.map((change, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a model may name one file twice.
        <FileDiffSection key={position} change={change} />
      ))}
    </div>
  );
}

/** What the follow-ups changed: their timeline, and the lines of the chosen one. */
export function DiffPane(pane: DiffPaneProps) {
  return (
    <section aria-label="Diff" className="flex h-[38%] shrink-0 flex-col border-edge border-t">
      <header className="flex h-9 shrink-0 items-center justify-between gap-6 bg-panel px-3 text-muted text-xs">
        <h3 className="font-semibold">Diff</h3>
        <Clipped>{pane.shown?.message ?? ""}</Clipped>
      </header>
      <CommitTimeline {...pane} />
      <CommitDiffView key={pane.shown?.id} commit={pane.shown} />
    </section>
  );
}
