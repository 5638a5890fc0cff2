export const DEFAULT_REQUEST_TIMEOUT_MS = 30_000;
/** For long lists, documents and answers of the AI. */
export const LONG_REQUEST_TIMEOUT_MS = 120_000;
/** For an answer of a model on somebody's own machine: 20 seconds to its first word, then 12 tokens a second. */
export const SLOW_MODEL_TIMEOUT_MS = 300_000;
/** For whole workspaces. */
export const WORKSPACE_REQUEST_TIMEOUT_MS = 300_000;
/** The server ends what takes longer to come in, and would again. No window waits longer. */
export const LONGEST_REQUEST_MS = 300_000;
