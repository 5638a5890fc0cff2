/*
 * Puts the Co-pilot's page together from the session and review stores. An open workspace shows
 * the transcript beside the assistant; otherwise the chosen tab shows either the preparation or
 * the saved sessions. The parts get the same copilot object and work through it, so the page
 * itself holds no state.
 */
import { TabPanel, useStore } from "#kit";
import { AgentWorkspacePanel } from "./assist/panel/AgentWorkspacePanel";
import type { Copilot } from "./copilot";
import { SourcePicker, StartDialog } from "./devices/dialogs";
import { CopilotPrepLayout } from "./form/CopilotPrepLayout";
import { InterviewBriefingBanner } from "./form/InterviewBriefingBanner";
import { MustKnowDialog } from "./form/MustKnowDialog";
import { CopilotHeader } from "./page/CopilotHeader";
import { ErrorDialog, RecordingNotice } from "./page/notices";
import { TranscriptColumn } from "./page/TranscriptColumn";
import { SavedSessionsTable } from "./review/SavedSessionsTable";
import { SessionReviewModal } from "./review/SessionReviewModal";
import { workspaceOpen } from "./session/sessionState";
import { CopilotShortcutsDialog } from "./shortcuts/CopilotShortcutsDialog";

/** Behind another view only the live workspace and the dialogs are kept: nothing else has anything to keep up with. */
export function CopilotPage({ copilot, isShown }: { copilot: Copilot; isShown: boolean }) {
  // The selector narrows the session to one flag, which is what the choice between workspace and
  // tabs rests on. The live grid does not ask for isShown: unmounting it would throw away whatever
  // its components hold while the user looks at another view.
  const isLive = useStore(copilot.state.session, workspaceOpen);
  // The review target lives in the store, so leaving the view removes the modal without forgetting
  // which session it showed.
  const { copilotTab, reviewTarget } = useStore(copilot.state.review);

  // A fragment, so that the header, the banner and the growing part become direct children of the
  // container around the page, whose height they share.
  return (
    <>
      {isShown && <CopilotHeader copilot={copilot} />}
      {isLive && isShown && <InterviewBriefingBanner copilot={copilot} />}
      {isLive && (
        <div className="grid min-h-0 flex-1 grid-rows-[minmax(460px,2fr)_minmax(820px,3fr)] gap-3 overflow-y-auto px-4 pb-4 xl:grid-cols-[3fr_7fr] xl:grid-rows-[minmax(240px,1fr)]">
          <TranscriptColumn copilot={copilot} />
          <AgentWorkspacePanel copilot={copilot} />
        </div>
      )}
      {!isLive && isShown && (
        <TabPanel tab={copilotTab} className="flex min-h-0 flex-1 flex-col">
          {copilotTab === "new-session" ? (
            <CopilotPrepLayout copilot={copilot} />
          ) : (
            <SavedSessionsTable copilot={copilot} />
          )}
        </TabPanel>
      )}
      {reviewTarget && isShown && <SessionReviewModal copilot={copilot} target={reviewTarget} />}
      <StartDialog copilot={copilot} />
      <SourcePicker copilot={copilot} />
      <MustKnowDialog copilot={copilot} />
      <CopilotShortcutsDialog copilot={copilot} />
      <ErrorDialog copilot={copilot} />
      <RecordingNotice copilot={copilot} />
    </>
  );
}
