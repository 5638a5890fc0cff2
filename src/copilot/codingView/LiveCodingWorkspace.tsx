import { Code, X } from "lucide-react";
import { useEffect, useState } from "react";
import { Clipped, IconButton, useStore } from "#kit";
import { codingTitle, countFollowUps, editorStatus, solutionsStatus } from "#lib/answers/codingTexts";
import type { CodingSolution } from "#lib/coding/codingRecords";
import {
  activeCodingSolution,
  commitHasChanges,
  defaultCommitId,
  findCodingFile,
  isDesignWorkspace,
  pickPreferredPreviewFile,
  solutionOfCommit,
} from "#lib/coding/session";
import { ModalLayer } from "../../kit/overlays/ModalLayer";
import type { Coding } from "../coding/coding";
import type { CopilotContext } from "../context";
import { CodeEditorTabs } from "./CodeEditorTabs";
import { CodeFilePreview } from "./CodeFilePreview";
import { DiffPane } from "./DiffPane";
import { SolutionBar } from "./SolutionBar";
import { SolutionExplorer } from "./SolutionExplorer";
import { closeTab, type KeptTabs, openTabsOf } from "./tabs";

interface LiveCodingWorkspaceProps {
  copilot: CopilotContext & { assistant: { coding: Coding } };
}

/** The commit chosen in each solution. The latest follow-up brings itself and its solution to the front. */
function useCommitChoices({ state, assistant: { coding } }: LiveCodingWorkspaceProps["copilot"]) {
  const [choices, setChoices] = useState<Record<string, string | null>>({});
  const focusId = useStore(state.coding, (now) => (now.codingPaneOpen ? now.focusFollowUpCommitId : null));
  useEffect(() => {
    const solution = solutionOfCommit(state.coding.get().liveCodingSession, focusId);
    if (!solution) return;
    coding.selectSolution(solution.id);
    const hasChanges = solution.commitHistory.some(
      (commit) => commit.id === focusId && commitHasChanges(commit),
    );
    setChoices((others) => ({ ...others, [solution.id]: hasChanges ? focusId : null }));
  }, [focusId, state, coding]);

  return {
    commitOf({ id, commitHistory }: CodingSolution) {
      const commitId = choices[id] ?? defaultCommitId(commitHistory);
      return commitHistory.find((commit) => commit.id === commitId);
    },
    chooseCommit: ({ id }: CodingSolution, commitId: string) => setChoices({ ...choices, [id]: commitId }),
  };
}

/** The interview's solutions as an editor would show them. Tabs and chosen commits stay while it is closed. */
export function LiveCodingWorkspace({ copilot }: LiveCodingWorkspaceProps) {
  const { state, assistant, assistantBusy } = copilot;
  const { selectCodingFile, selectSolution, clearFocusedCommit, setCodingPaneOpen } = assistant.coding;
  const {
    codingPaneOpen,
    liveCodingSession: session,
    activeCodingFilePath,
    liveCodeDraft,
  } = useStore(state.coding);
  const isBusy = useStore(assistantBusy);
  const isCapturing = useStore(state.captures, ({ codingCaptureBusy }) => codingCaptureBusy);
  const [keptTabs, setKeptTabs] = useState<Record<string, KeptTabs>>({});
  const { commitOf, chooseCommit } = useCommitChoices(copilot);
  if (!codingPaneOpen) return null;

  const solution = activeCodingSolution(session);
  const file = findCodingFile(session, activeCodingFilePath);
  // A reply may name the active file by the end of its path alone.
  const activePath = file?.path ?? activeCodingFilePath;
  const tabs = solution ? openTabsOf(solution, keptTabs[solution.id]) : [];
  const followUps = countFollowUps(solution?.commitHistory ?? []);
  const codingDisabled = isBusy || isCapturing;
  const close = () => setCodingPaneOpen(false);

  function showTabs(shown: { paths: string[]; activePath: string | null }): void {
    if (solution) setKeptTabs({ ...keptTabs, [solution.id]: { solution, paths: shown.paths } });
    selectCodingFile(shown.activePath);
  }
  const openTab = (path: string) => showTabs({ paths: [...new Set([...tabs, path])], activePath: path });

  function pickSolution({ id, files }: CodingSolution): void {
    clearFocusedCommit();
    selectSolution(id);
    if (files.length > 0) selectCodingFile(pickPreferredPreviewFile(files));
  }

  return (
    <ModalLayer
      label="Live coding workspace"
      onClose={close}
      backdropClass="flex overflow-hidden backdrop-blur-[2px]"
      panelClass="always-dark ml-auto flex h-full w-[min(1100px,96vw)] animate-enter-right flex-col text-text"
    >
      <header className="flex h-12 shrink-0 items-center gap-2 border-line border-b pr-2 pl-4">
        <Code className="text-accent" />
        <h2 className="ml-2 shrink-0 font-semibold text-m">
          {codingTitle(isDesignWorkspace(solution?.files ?? []))}
        </h2>
        {solution && <Clipped className="text-muted">{`- ${solution.folderName}`}</Clipped>}
        <IconButton
          label="Close live coding workspace"
          icon={<X />}
          size="s"
          disabled={codingDisabled}
          onClick={close}
          className="ml-auto"
        />
      </header>
      <div className="flex min-h-0 flex-1 bg-window">
        <SolutionBar solutions={session.solutions} shown={solution} onPick={pickSolution} />
        {solution ? (
          <div className="flex min-w-0 flex-1 flex-col">
            <div className="flex min-h-0 flex-1">
              <SolutionExplorer
                key={solution.id}
                solution={solution}
                activePath={activePath}
                onSelectFile={openTab}
              />
              <div className="flex min-w-0 flex-1 flex-col">
                <CodeEditorTabs
                  openPaths={tabs}
                  activePath={activePath}
                  onSelectTab={openTab}
                  onCloseTab={(path) => showTabs(closeTab(solution, tabs, path, activePath))}
                />
                {file && <p className="shrink-0 truncate px-4 pt-2 text-faint text-xs">{file.path}</p>}
                <CodeFilePreview file={file} fallback={liveCodeDraft} />
              </div>
            </div>
            {followUps > 0 && (
              <DiffPane
                commits={solution.commitHistory}
                shown={commitOf(solution)}
                onSelect={(commitId) => chooseCommit(solution, commitId)}
              />
            )}
          </div>
        ) : (
          <p className="m-auto max-w-96 p-6 text-center text-muted">
            Generate a coding answer to create solution workspaces. Each problem appears as its own icon on
            the left.
          </p>
        )}
      </div>
      <footer className="flex h-6 shrink-0 items-center justify-between gap-6 bg-accent-soft px-3 text-accent-strong text-xs">
        <Clipped>{editorStatus(followUps, tabs.length, file)}</Clipped>
        <Clipped>{solutionsStatus(session.solutions.length, solution?.slug)}</Clipped>
      </footer>
    </ModalLayer>
  );
}
