/*
 * Puts the preparation form beside an optional resume dock. Both get the same copilot and meet in
 * its form store, so text typed in the dock is the text that the form submits.
 */
import { useStore } from "#kit";
import type { Copilot } from "../copilot";
import { InterviewPrepForm } from "./InterviewPrepForm";
import { InterviewResumeSource } from "./InterviewResumeSource";

export function CopilotPrepLayout({ copilot }: { copilot: Copilot }) {
  // The form reads this same flag to leave out its own resume field for a manual interview, which
  // would otherwise have none.
  const hasDock = useStore(copilot.state.form, (form) => form.showResumePreviewColumn);
  return (
    <div className="flex min-h-0 flex-1 border-line border-t max-lg:flex-col">
      <InterviewPrepForm copilot={copilot} />
      {hasDock && (
        <aside
          aria-label="Resume and context"
          className="flex shrink-0 flex-col gap-4 overflow-y-auto border-line p-5 pb-20 max-lg:max-h-2/5 max-lg:border-t lg:w-[34%] lg:border-l"
        >
          <header>
            <h2 className="font-[620] text-[15px]">Resume</h2>
            <p className="text-muted text-xs">Paste or review before preparing the agent</p>
          </header>
          <InterviewResumeSource copilot={copilot} variant="column" />
        </aside>
      )}
    </div>
  );
}
