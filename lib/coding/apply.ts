/*
 * Folds one reply into a coding session and returns the next session together with what to show of
 * it. A reply without files or artifact text hands back the session as it came; otherwise the
 * resolved scope either opens a solution or continues one. In both cases the files come from the
 * fenced text and from the listed files, are placed under the solution's folder and merged by
 * path. A follow-up diff only becomes a commit in the history and touches no file. The arguments
 * are not changed, and time and randomness come in through `Moment`.
 */
import type {
  CodingCommit,
  CodingFile,
  CodingResult,
  CodingScope,
  CodingSession,
  CodingSolution,
  FollowUpDiff,
} from "./codingRecords";
import { extractFencedCodeFiles, formatFilesAsFences } from "./fences";
import {
  joinFolderPath,
  languageFromPath,
  mergeFilesByPath,
  normalizeCodePath,
  pathWithinFolder,
  uniqueFilePath,
} from "./paths";
import { resolveCodingScope } from "./scope";
import { activeCodingSolution, isDesignWorkspace, pickPreferredPreviewFile } from "./session";
import { deriveSolutionSlug, solutionFolderName } from "./slugs";

/**
 * Only the title is cut; the whole question stays in `questionAnchor`, where later questions are
 * compared with it.
 */
const TITLE_MAX_CHARS = 120;

export interface CodingReply extends CodingResult {
  question: string;
  codingSessionScope: CodingScope;
  /**
   * Compared letter for letter with the paths in the solution, so it must carry the solution's
   * folder.
   */
  previousActiveFilePath: string | null;
  followUpDiff: FollowUpDiff | null;
}

/** The present moment, and a few random characters for the id that is made in it. */
export interface Moment {
  now: number;
  /**
   * Ids are made of this and `now` alone: two solutions opened with the same pair would share one
   * id.
   */
  random: string;
}

export interface ApplyCodingResult {
  session: CodingSession;
  activeSolutionId: string;
  activeFilePath: string | null;
  /** The solution's files as one fenced listing. */
  previewMarkdown: string;
  /**
   * Null unless the reply brought a diff and was merged into a solution.
   */
  latestFollowUpCommitId: string | null;
}

/**
 * Names are made unique within one call: two files called main.py become main.py and main-2.py. A
 * language that is given stays; an empty one is read from the extension.
 */
function placeFilesInFolder(files: readonly CodingFile[], folder: string): CodingFile[] {
  const used = new Set<string>();
  return files.map(({ path, language, content }) => {
    const relative = uniqueFilePath(pathWithinFolder(folder, path) || normalizeCodePath(path), used);
    return {
      path: joinFolderPath(folder, relative),
      language: language || languageFromPath(relative),
      content,
    };
  });
}

function collectSolutionFiles(files: readonly CodingFile[], folder: string, now: number): CodingFile[] {
  return placeFilesInFolder(files, folder).map((file) => ({ ...file, updatedAt: now }));
}

/**
 * Each source is placed by itself, so a name that comes twice in one source gets a number, while
 * the same name in both sources meets on one path. There the listed file wins, because it comes
 * later.
 */
function buildSolutionFiles(folder: string, reply: CodingResult, now: number): CodingFile[] {
  const sources = [extractFencedCodeFiles(reply.artifactText), reply.codingFiles];
  return mergeFilesByPath(
    sources.flatMap((files) => collectSolutionFiles(files, folder, now)),
    (path) => path,
  );
}

/**
 * Case is ignored here: an incoming Main.py takes the place of main.py and brings its own
 * spelling. The incoming files must come last, since the later one wins.
 */
function mergeSolutionFiles(existing: readonly CodingFile[], incoming: readonly CodingFile[]): CodingFile[] {
  return mergeFilesByPath([...existing, ...incoming], (path) => path.toLowerCase());
}

function createBaselineCommit(folder: string, now: number): CodingCommit {
  const message = `Initial · ${folder}`;
  return { id: `commit-baseline-${now}`, index: 0, message, at: now, isBaseline: true, files: [] };
}

/**
 * The count of earlier solutions numbers the folder, so the first one begins with "solution1-". A
 * blank question leaves the folder name as the title.
 */
function openSolution(earlierSolutions: number, reply: CodingReply, { now, random }: Moment): CodingSolution {
  const question = reply.question.trim();
  const slug = deriveSolutionSlug(question, reply.artifactText, reply.codingFiles);
  const folderName = solutionFolderName(earlierSolutions, slug);
  return {
    id: `sol-${now}-${random}`,
    folderName,
    slug,
    title: question.slice(0, TITLE_MAX_CHARS) || folderName,
    questionAnchor: question,
    files: buildSolutionFiles(folderName, reply, now),
    commitHistory: [createBaselineCommit(folderName, now)],
    createdAt: now,
    updatedAt: now,
  };
}

function appendFollowUpCommit(
  { commitHistory, folderName }: CodingSolution,
  diff: FollowUpDiff,
  { now, random }: Moment,
): CodingCommit[] {
  // The history begins with the baseline at 0 and only grows, so its length is the next free
  // index. Paths lose the solution's folder, unless nothing would be left of them.
  const commit = {
    id: `commit-${now}-${random}`,
    index: commitHistory.length,
    message: diff.commitMessage,
    at: now,
    isBaseline: false,
    files: diff.files.map((change) => ({
      ...change,
      path: pathWithinFolder(folderName, change.path) || change.path,
    })),
  };
  return [...commitHistory, commit];
}

/** The file that was shown stays; one of another solution gives way to the file that changed. */
function fileToShow({ files, folderName }: CodingSolution, reply: CodingReply): string | null {
  const { previousActiveFilePath: previous, followUpDiff } = reply;
  // Nothing was shown before: the first file by path will do, except in a design workspace, which
  // has its own preference.
  if (!previous) return isDesignWorkspace(files) ? pickPreferredPreviewFile(files) : (files[0]?.path ?? null);
  if (files.some(({ path }) => path === previous)) return previous;
  // With its folder, or a file of the same name in an earlier solution would be found first.
  const changed = followUpDiff?.files[0];
  return changed ? joinFolderPath(folderName, changed.path) : pickPreferredPreviewFile(files);
}

function showing(solutions: CodingSolution[], solution: CodingSolution) {
  return {
    session: { solutions, activeSolutionId: solution.id },
    activeSolutionId: solution.id,
    previewMarkdown: formatFilesAsFences(solution.files, solution.folderName),
  };
}

/** Opens a solution for the reply, or merges it into the active one. Files are added and replaced, never removed. */
export function applyCodingResultToSession(
  session: CodingSession,
  reply: CodingReply,
  moment: Moment,
): ApplyCodingResult {
  const { codingFiles, followUpDiff } = reply;
  const active = activeCodingSolution(session);
  // A diff alone does not count as content: it adds no commit and the same session object goes
  // back.
  if (codingFiles.length === 0 && !reply.artifactText.trim()) {
    return {
      session,
      activeSolutionId: active?.id ?? "",
      activeFilePath: active?.files[0]?.path ?? null,
      previewMarkdown: active ? formatFilesAsFences(active.files, active.folderName) : "",
      latestFollowUpCommitId: null,
    };
  }

  const scope = resolveCodingScope(
    reply.codingSessionScope,
    session,
    reply.question,
    codingFiles,
    followUpDiff,
  );
  // Only a follow-up has a target. "none" opens a solution just as "new_solution" does, and so
  // does a follow-up in a session that has none to continue.
  const target = scope === "follow_up" ? (active ?? session.solutions.at(-1)) : undefined;
  if (!target) {
    const opened = openSolution(session.solutions.length, reply, moment);
    return {
      ...showing([...session.solutions, opened], opened),
      activeFilePath: pickPreferredPreviewFile(opened.files),
      latestFollowUpCommitId: null,
    };
  }

  // Null without a diff, and then the old history is kept below.
  const longerHistory = followUpDiff && appendFollowUpCommit(target, followUpDiff, moment);
  const incoming = buildSolutionFiles(target.folderName, reply, moment.now);
  const continued = {
    ...target,
    files: mergeSolutionFiles(target.files, incoming),
    commitHistory: longerHistory ?? target.commitHistory,
    updatedAt: moment.now,
  };
  // Found by identity, so the target must be an object out of this very list; a copy would match
  // nothing and the reply's files would be lost.
  const solutions = session.solutions.map((solution) => (solution === target ? continued : solution));
  return {
    ...showing(solutions, continued),
    activeFilePath: fileToShow(continued, reply),
    latestFollowUpCommitId: longerHistory?.at(-1)?.id ?? null,
  };
}
