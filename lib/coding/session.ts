import { extractMermaidSource } from "../answers/diagrams";
import type { CodingCommit, CodingFile, CodingSession, CodingSolution } from "./codingRecords";
import { codePathKey, fileBaseName } from "./paths";

export function emptyCodingSession(): CodingSession {
  return { solutions: [], activeSolutionId: null };
}

export function activeCodingSolution({ solutions, activeSolutionId }: CodingSession): CodingSolution | null {
  if (activeSolutionId === null) return solutions.at(-1) ?? null;
  return solutions.find(({ id }) => id === activeSolutionId) ?? null;
}

export function listAllCodingFiles(session: CodingSession): CodingFile[] {
  return session.solutions.flatMap(({ files }) => files);
}

/** What the assistant is told of the solutions so far. */
export function summarizeCodingSolutions(session: CodingSession) {
  const active = activeCodingSolution(session);
  return session.solutions.map(({ id, folderName, slug, questionAnchor }) => ({
    folderName,
    slug,
    questionAnchor,
    isActive: id === active?.id,
  }));
}

/** By its whole path, else by the path's end, else by its bare name; in any case and with either slash. */
export function findCodingFile(session: CodingSession, path: string | null): CodingFile | null {
  const key = codePathKey(path ?? "");
  if (!key) return null;
  const files = listAllCodingFiles(session);
  const endingIn = (end: string) => files.find((file) => `/${codePathKey(file.path)}`.endsWith(`/${end}`));
  return (
    files.find((file) => codePathKey(file.path) === key) ??
    endingIn(key) ??
    endingIn(fileBaseName(key)) ??
    null
  );
}

/** The file to show first: a diagram, else a document, else the first. */
export function pickPreferredPreviewFile(files: readonly CodingFile[]): string | null {
  const endsIn = (ending: string) => (file: CodingFile) => file.path.toLowerCase().endsWith(ending);
  const isDiagram = (file: CodingFile) => endsIn(".mmd")(file) || file.language.toLowerCase() === "mermaid";
  const preferred =
    files.find((file) => isDiagram(file) && extractMermaidSource(file.content)) ??
    files.find(endsIn("design.md")) ??
    files.find(endsIn(".md")) ??
    files.find(endsIn(".mmd")) ??
    files[0];
  return preferred?.path ?? null;
}

export function isDesignWorkspace(files: readonly CodingFile[]): boolean {
  return files.some(
    ({ language, path }) => /^(?:mermaid|mmd|markdown|md)$/i.test(language) || /\.mm?d$|design/i.test(path),
  );
}

export function commitHasChanges(commit: CodingCommit): boolean {
  return !commit.isBaseline && commit.files.length > 0;
}

/** The newest commit that has something to show. */
export function defaultCommitId(commits: readonly CodingCommit[]): string | null {
  const commit =
    commits.findLast(commitHasChanges) ?? commits.findLast(({ isBaseline }) => !isBaseline) ?? commits.at(-1);
  return commit?.id ?? null;
}

export function solutionOfCommit(session: CodingSession, commitId: string | null): CodingSolution | null {
  return (
    session.solutions.find(({ commitHistory }) => commitHistory.some(({ id }) => id === commitId)) ?? null
  );
}
