/** What the follow-ups changed: their timeline, and the lines of the chosen one. */
import type { OverlayCommit, OverlayFileChange } from "#bridge";
import { commitLabel, countFollowUps, NO_HUNKS_IN_FILE, whyNoDiff } from "#lib/answers/codingTexts";
import { changedLines, DIFF_LINE_PREFIXES, parseUnifiedDiff } from "#lib/answers/diffLines";
import { button, byId, div, fill, span } from "../dom";

/** A choice holds for the history in which it was made: a new follow-up comes to the front. */
let choice: { commitId: string; headId: string | undefined } | null = null;

const overlayCommitHasDiff = ({ isBaseline, files }: OverlayCommit) =>
  !isBaseline && files.some(({ unifiedDiff, before, after }) => (unifiedDiff + before + after).trim());

function renderOverlayDiffFile({ path, unifiedDiff, before, after }: OverlayFileChange): HTMLElement {
  const lines = unifiedDiff.trim() ? parseUnifiedDiff(unifiedDiff, "context") : changedLines(before, after);
  return div(
    "diff-file",
    div("diff-path", path || "file"),
    ...lines.map(({ type, text }) => div(`diff-line ${type}`, DIFF_LINE_PREFIXES[type] + (text || " "))),
    lines.length === 0 && div("code-hint", NO_HUNKS_IN_FILE),
  );
}

function commitChip(commit: OverlayCommit, commits: OverlayCommit[], isOn: boolean): HTMLElement {
  const content = [span("dot"), commitLabel(commit, commits)];
  if (!overlayCommitHasDiff(commit)) return span(commit.isBaseline ? "commit" : "commit struck", ...content);
  function onClick(): void {
    choice = { commitId: commit.id, headId: commits.at(-1)?.id };
    renderDiffPanel(commits);
  }
  return button("commit", { isOn, onClick }, ...content);
}

function renderOverlayCommitTimeline(
  commits: OverlayCommit[],
  shown: OverlayCommit | undefined,
): HTMLElement {
  const chips = commits.map((commit) => commitChip(commit, commits, commit === shown));
  return div("timeline", span("label", "Changes"), ...chips);
}

function renderOverlayDiffBody(commit: OverlayCommit | undefined): HTMLElement {
  const sections = commit?.files.map(renderOverlayDiffFile) ?? [div("code-hint", whyNoDiff(commit))];
  return div("diff-body", ...sections);
}

export function renderDiffPanel(commits: OverlayCommit[]): void {
  const panel = byId("diff");
  const chosenId = choice?.headId === commits.at(-1)?.id ? choice?.commitId : undefined;
  const commit = commits.find(({ id }) => id === chosenId) ?? commits.findLast(overlayCommitHasDiff);
  panel.hidden = countFollowUps(commits) === 0;
  fill(
    panel,
    div("panel-head", span("label", "Diff"), span("muted clipped", commit?.message || commit?.summary)),
    renderOverlayCommitTimeline(commits, commit),
    renderOverlayDiffBody(commit),
  );
}
