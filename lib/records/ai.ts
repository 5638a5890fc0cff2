/** Who does an AI's work where no model is set up. */
export const BUILT_IN_WRITER = "Built-in writer";

export interface AiStatus {
  hasModel: boolean;
  /** The model's name, or that of the built-in writer. */
  providerLabel: string;
}
