/** The solutions as the overlay gets them: cut to what can be read there. */
import type { OverlayCodingFile, OverlayCodingSolution, OverlayCommit } from "#bridge";
import type { CodingCommit, CodingFile, CodingSolution } from "#lib/coding/codingRecords";
import { findCodingFile, isDesignWorkspace, listAllCodingFiles } from "#lib/coding/session";
import { firstText } from "#lib/values";
import type { CodingState } from "../coding/codingState";

const MOST = { files: 48, commits: 10 };
const LONGEST = { file: 16_000, fileInSolution: 12_000, diff: 12_000, side: 4000, message: 800 };

const cutTo =
  (length: number) =>
  ({ path, language, content }: CodingFile): OverlayCodingFile => ({
    path,
    language,
    content: content.slice(0, length),
  });

function overlayCommit({ id, index, isBaseline, files, ...commit }: CodingCommit): OverlayCommit {
  const message = commit.message.slice(0, LONGEST.message);
  return {
    id,
    index,
    isBaseline,
    label: firstText(message, isBaseline ? "Baseline" : "Follow-up"),
    message,
    summary: message,
    filePaths: files.map(({ path }) => path).filter(Boolean),
    files: files.map(({ path, language, unifiedDiff, before, after }) => ({
      path,
      language,
      unifiedDiff: unifiedDiff.slice(0, LONGEST.diff),
      before: before.slice(0, LONGEST.side),
      after: after.slice(0, LONGEST.side),
    })),
  };
}

function overlaySolution({
  id,
  folderName,
  slug,
  title,
  files,
  commitHistory,
}: CodingSolution): OverlayCodingSolution {
  return {
    id,
    folderName,
    slug,
    title: firstText(title, folderName),
    kind: isDesignWorkspace(files) ? "design" : "code",
    files: files.map(cutTo(LONGEST.fileInSolution)),
    commits: commitHistory.slice(-MOST.commits).map(overlayCommit),
  };
}

export function buildOverlayCodingPayload(coding: CodingState) {
  const { liveCodingSession: session, activeCodingFilePath, liveCodeDraft, codingPaneOpen } = coding;
  const solution =
    session.solutions.find(({ id }) => id === session.activeSolutionId) ?? session.solutions.at(-1);
  const file = activeCodingFilePath ? findCodingFile(session, activeCodingFilePath) : solution?.files.at(0);
  const codingFiles = listAllCodingFiles(session).slice(0, MOST.files).map(cutTo(LONGEST.file));
  const codingExpanded = codingFiles.length > 0 || liveCodeDraft.trim() !== "";
  return {
    codingExpanded,
    codingPaneOpen,
    codeCollapsed: !codingPaneOpen,
    codingSolutionLabel: firstText(solution?.title, solution?.folderName, codingExpanded && "Code workspace"),
    codingActivePath: (file ?? codingFiles.at(0))?.path ?? null,
    codingPreview: (file?.content ?? liveCodeDraft).slice(0, LONGEST.file),
    codingFileCount: codingFiles.length,
    codingFiles,
    codingSolutions: session.solutions.map(overlaySolution),
    codingActiveSolutionId: session.activeSolutionId,
    codingIsDesignWorkspace: isDesignWorkspace(solution?.files ?? []),
  };
}
