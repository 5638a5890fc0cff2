import type { InterviewsState } from "../../calendar/inputs";
import { workspaceStore } from "../stores";

export const interviews = workspaceStore<InterviewsState>(() => ({
  registeredInterviews: [],
  pendingInterviewSeed: null,
  interviewHighlightId: null,
  isSaving: false,
}));
