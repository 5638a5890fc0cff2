/*
 * Lays out the live interview workspace: a header with status and tools, a grid of cells, and the
 * coding workspace below it. The panel reads no store itself and only passes `copilot` on, so a
 * change of state is taken up by the cell that subscribes to it. The one cell written out here
 * shows the current interview notes and the question that is likely to come next.
 */
import { useStore } from "#kit";
import { ScreenCaptureStrip } from "../../captures/ScreenCaptureStrip";
import { LiveCodingWorkspace } from "../../codingView/LiveCodingWorkspace";
import { formatAcceleratorLabel } from "../../shortcuts/accelerators";
import { contextTextOf } from "../shown";
import { CELL_CLASS, CellLabel, type PanelProps } from "./cells";
import { PanelStatus, PanelToolbar } from "./PanelToolbar";
import { CandidateLane, InterviewerLane } from "./SpeakerLanes";
import { SuggestedAnswer } from "./SuggestedAnswer";

function InterviewContext({ copilot: { state } }: PanelProps) {
  const noteKeys = useStore(state.shortcuts, ({ settings }) => formatAcceleratorLabel(settings.noteTake));
  // Without notes the question is undefined, with a blank one it is "", and either way its
  // paragraph is left out. `hasNotes` only decides whether the text is faint.
  const { contextText, hasNotes, likelyNextQuestion } = useStore(state.assist, (assist) => ({
    contextText: contextTextOf(assist, noteKeys),
    hasNotes: assist.interviewNotes !== null,
    likelyNextQuestion: assist.interviewNotes?.expectedQuestion.trim(),
  }));
  return (
    <section aria-label="Interview context" className={CELL_CLASS}>
      <CellLabel>Interview context</CellLabel>
      <p className={`line-clamp-4 whitespace-pre-line leading-snug ${hasNotes ? "" : "text-faint"}`}>
        {contextText}
      </p>
      {likelyNextQuestion && (
        <p data-tooltip={likelyNextQuestion} className="mt-auto shrink-0 truncate text-muted text-xs">
          <span className="font-[560] text-warning">Likely next: </span>
          {likelyNextQuestion}
        </p>
      )}
    </section>
  );
}

/** The right-hand column of a live interview. Each cell follows its own part of the state, and redraws alone. */
export function AgentWorkspacePanel({ copilot }: PanelProps) {
  // The order of the cells is their place in the grid. From the `md` width on, the two lanes share
  // the first row, captures and context the second, and the answer takes the third across both
  // columns. Below that width the five cells stand in one column with five row heights, so another
  // cell needs both row templates changed.
  return (
    <section aria-label="Agent Workspace" className="flex min-h-0 min-w-0 flex-1 flex-col gap-3">
      <header className="flex h-10 shrink-0 items-center gap-3">
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold text-m leading-tight">Agent Workspace</h2>
          <p className="truncate text-faint text-xs">Live speech, suggested answers, and context</p>
        </div>
        <PanelStatus copilot={copilot} />
        <PanelToolbar copilot={copilot} />
      </header>
      <div className="grid min-h-0 flex-1 grid-cols-1 grid-rows-[250px_160px_160px_160px_minmax(280px,1fr)] gap-3 overflow-y-auto md:grid-cols-2 md:grid-rows-[250px_160px_minmax(220px,1fr)]">
        <InterviewerLane copilot={copilot} />
        <CandidateLane copilot={copilot} />
        <div className={CELL_CLASS}>
          <ScreenCaptureStrip copilot={copilot} />
        </div>
        <InterviewContext copilot={copilot} />
        <SuggestedAnswer copilot={copilot} />
      </div>
      <LiveCodingWorkspace copilot={copilot} />
    </section>
  );
}
