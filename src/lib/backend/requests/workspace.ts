/** Profiles, settings and prompts travel as whole records, so their calls are given much time. */
import type { AppStateSnapshot } from "../../api/settings";
import type { PromptState } from "../../records/prompts";
import { WORKSPACE_REQUEST_TIMEOUT_MS } from "../request";
import { type CallOptions, route } from "./route";

const timeoutMs = WORKSPACE_REQUEST_TIMEOUT_MS;

// What the workspace remembers of the user

const getAppState = route<[], { state: AppStateSnapshot }>("GET /api/app-state/settings", {
  timeoutMs,
});

export function fetchAppStateSettings(
  serverUrl: string,
  clientId: string,
  options: CallOptions & { includePrompts?: boolean; includePromptBodies?: boolean } = {},
) {
  const { includePrompts, includePromptBodies = true, ...callOptions } = options;
  const query = {
    includePrompts: includePrompts ? 1 : undefined,
    includePromptBodies: includePrompts && !includePromptBodies ? 0 : undefined,
  };
  return getAppState(serverUrl, clientId, { ...callOptions, query });
}

// Prompts

interface PromptsReply {
  state: { gptPromptPresets?: unknown[] };
}

export const fetchPrompt = route<[id: string], { prompt: unknown }>("GET /api/prompts/:id", { timeoutMs });
export const savePromptLibrary = route<[state: PromptState], PromptsReply>("PUT /api/prompts", {
  body: ["state"],
  timeoutMs,
});
export const saveProfilePrompts = route<[profileId: string, state: PromptState], PromptsReply>(
  "PUT /api/prompts/profiles/:profileId",
  { body: ["state"], timeoutMs },
);
const getProfilePrompts = route<[profileId: string], PromptsReply>("GET /api/prompts/profiles/:profileId", {
  timeoutMs,
});

export function fetchProfilePrompts(
  serverUrl: string,
  clientId: string,
  profileId: string,
  { includePromptBodies, ...options }: CallOptions & { includePromptBodies?: boolean } = {},
) {
  const query = { includePromptBodies: includePromptBodies ? 1 : 0 };
  return getProfilePrompts(serverUrl, clientId, profileId, { ...options, query });
}
