/*
 * Gathers the inputs of pageStatus from five stores, one fact from each, so a component using it
 * follows them all.
 */
import { useStore } from "#kit";
import type { CopilotContext } from "../context";
import { captureTransitioning } from "../session/sessionState";
import type { PageFacts } from "./status";

export function usePageFacts({ state, assistantBusy }: CopilotContext): PageFacts {
  // Each hook runs on every render in this order. Text of nothing but spaces does not count as
  // material.
  return {
    isBusy: useStore(assistantBusy),
    isTransitioning: useStore(state.session, captureTransitioning),
    connectionState: useStore(state.captions, ({ connectionState }) => connectionState),
    isPrepared: useStore(state.preparation, ({ assistantSnapshot }) => assistantSnapshot.isPrepared),
    hasMaterials: useStore(state.form, (form) =>
      Boolean(form.candidateProfileText.trim() && form.jobDescription.trim()),
    ),
  };
}
