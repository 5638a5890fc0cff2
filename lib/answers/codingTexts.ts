/** What the workspace's and the overlay's coding view both say. */
import { counted } from "../counted";
import { editorStatusLabel } from "./codeFiles";

interface Commit {
  index: number;
  isBaseline: boolean;
}

export const NO_HUNKS_IN_FILE = "No diff hunks for this file.";

export const codingTitle = (isDesign: boolean) => (isDesign ? "System Design" : "Live Coding");

export const countFollowUps = (commits: readonly Commit[]) =>
  commits.filter(({ isBaseline }) => !isBaseline).length;

export function commitLabel(commit: Commit, commits: readonly Commit[]): string {
  if (commit.isBaseline) return "Baseline";
  return `Commit ${commit.index}${commit === commits.at(-1) ? " · HEAD" : ""}`;
}

export function whyNoDiff(commit: Commit | undefined): string {
  if (!commit) return "Select a commit to view its diff.";
  return commit.isBaseline
    ? "Baseline is the first snapshot - open files in the editor above. Select a follow-up commit with a patch to view diffs here."
    : "This commit has no diff hunks. Select another commit in the timeline.";
}

export function editorStatus(
  followUps: number,
  openTabs: number,
  file: Parameters<typeof editorStatusLabel>[0],
): string {
  if (followUps > 0) return `${counted(followUps, "follow-up change")} · diff below`;
  return `${openTabs} open · ${editorStatusLabel(file)}`;
}

export const solutionsStatus = (count: number, shownName = "") =>
  [counted(count, "solution"), shownName].filter(Boolean).join(" · ");
