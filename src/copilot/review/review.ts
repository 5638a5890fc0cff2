/** Which tab the page shows outside a live session, and which saved session is open. */
import { sortSessionArtifacts } from "#lib/interviews/sessionArtifacts";
import { derive, onChange, patchStore, together } from "#lib/store";
import type { CopilotContext } from "../context";
import { CANCELLED_TEXT, workspaceOpen } from "../session/sessionState";
import type { CopilotTab, ReviewTarget } from "./reviewState";

/**
 * Watches two derived views of the state: the request to review a session, and the facts that the
 * tab depends on. Each has a reaction that runs once at creation and again on changes, until stop
 * is called.
 */
export function createReview({ inputs, state }: CopilotContext<"review">) {
  const { interviews } = inputs;
  const { review } = state;
  const request = derive([interviews], (known) => known.review);
  // chooseTab does not read isLive, but a change of it runs the choice again, for example when a
  // live session ends. The status is not part of this view; it is read at the moment of choosing.
  const surface = derive([interviews, state.session], (known, session) => ({
    interviewId: known.activeInterview?.id,
    isRequested: known.review !== null,
    isLive: workspaceOpen(session),
  }));

  /** Whoever writes in the form of an interview, or looks at a recording, while a colleague cancels it stays there. */
  function chooseTab(): void {
    const { interviewId, isRequested } = surface.get();
    // A pending request or another active interview still moves the page on.
    if (!interviewId && !isRequested && state.session.get().status === CANCELLED_TEXT) return;
    // An active interview without a request gives "new-session"; a request, or no interview at
    // all, gives "saved-recordings".
    patchStore(review, { copilotTab: interviewId && !isRequested ? "new-session" : "saved-recordings" });
  }

  /** A session that the interview does not list gives way to its newest. */
  async function openRequested(): Promise<void> {
    const wanted = request.get();
    // A request without a session closes the open one; the tab is left to chooseTab.
    if (!wanted?.sessionId) return patchStore(review, { reviewTarget: null });
    const { activeInterview, interviews: all } = interviews.get();
    let interview = [activeInterview, ...all].find((known) => known?.id === wanted.interviewId);
    const isListed = interview?.sessionArtifacts?.some(({ id }) => id === wanted.sessionId);
    // Details are fetched when the session is not listed or the interview is marked as not loaded.
    // If that fails, the interview already known is used.
    if (!isListed || interview?.detailsLoaded === false) {
      interview = (await interviews.loadInterviewDetail(wanted.interviewId).catch(() => null)) ?? interview;
    }
    // Another request may have come in during the load. Comparing by identity drops the older
    // answer.
    if (!interview || request.get() !== wanted) return;
    const sessions = sortSessionArtifacts(interview.id, interview.sessionArtifacts);
    const session = sessions.find(({ id }) => id === wanted.sessionId) ?? sessions[0];
    // An interview without sessions leaves the tab and target as they were.
    if (session) review.set({ reviewTarget: { interview, session }, copilotTab: "saved-recordings" });
  }

  chooseTab();
  void openRequested();
  return {
    setTab: (copilotTab: CopilotTab) => patchStore(review, { copilotTab }),
    openSession: (reviewTarget: ReviewTarget) => patchStore(review, { reviewTarget }),
    closeReview(): void {
      patchStore(review, { reviewTarget: null });
      interviews.dismissReview();
    },
    async deleteSession({ interview, session }: ReviewTarget): Promise<void> {
      // Closed before the removal, so the page does not go on showing a session that is being
      // deleted. Deleting a different session leaves the open one alone.
      if (review.get().reviewTarget?.session.id === session.id) patchStore(review, { reviewTarget: null });
      await interviews.removeSessionArtifact(interview.id, session.id);
    },
    stop: together(onChange(surface, chooseTab), onChange(request, openRequested)),
  };
}
