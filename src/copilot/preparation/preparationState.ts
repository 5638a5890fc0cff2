import { defaultAssistantSnapshot } from "#lib/assistant/snapshot";
import type { AssistantSnapshot, PreparationDetails } from "#lib/records/assistant";

export interface PreparationState {
  assistantSnapshot: AssistantSnapshot;
  /** The `interviewKey` of the last successful preparation; ":" for one without an interview. */
  preparedInterviewKey: string | null;
  isPreparingAgent: boolean;
  prepareProgressPct: number;
  prepareProgressLabel: string;
  preparationDetails: PreparationDetails | null;
  /** Why the last preparation failed, until the next begins. */
  preparationFailure: string;
}

export const initialPreparation: PreparationState = {
  assistantSnapshot: defaultAssistantSnapshot,
  preparedInterviewKey: null,
  isPreparingAgent: false,
  prepareProgressPct: 0,
  prepareProgressLabel: "",
  preparationDetails: null,
  preparationFailure: "",
};
