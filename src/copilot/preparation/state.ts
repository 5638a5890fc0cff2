/*
 * Gives the shape of the preparation state and its starting values, with nothing prepared and no
 * progress.
 */
import type { AssistantSnapshot, PreparationDetails } from "../../lib/records/assistant";

export interface PreparationState {
  assistantSnapshot: AssistantSnapshot;
  /** The `interviewKey` of the last successful preparation. */
  preparedInterviewKey: string | null;
  isPreparingAgent: boolean;
  prepareProgressPct: number;
  prepareProgressLabel: string;
  preparationDetails: PreparationDetails | null;
}

/**
 * `initialPreparation` holds this very object, not a copy, so changing it in place would change
 * the starting state too; put a new object in its place instead.
 */
export const defaultAssistantSnapshot: AssistantSnapshot = {
  isPrepared: false,
  interviewType: null,
  candidateProfile: {},
  jobDescription: {},
  personalNote: "",
  mustKnowItems: [],
  preparationReport: null,
  messages: [],
  currentOptions: null,
  lastTrace: null,
};

export const initialPreparation: PreparationState = {
  assistantSnapshot: defaultAssistantSnapshot,
  preparedInterviewKey: null,
  isPreparingAgent: false,
  prepareProgressPct: 0,
  prepareProgressLabel: "",
  preparationDetails: null,
};
