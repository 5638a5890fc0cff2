/** What the AI behind the server is asked for. Without a complete target, each call goes to the active one. */
import type {
  AnalyzeContextReply,
  AnalyzeContextRequest,
  AssistantSnapshot,
  GenerateReplyRequest,
  GenerateReplyResult,
  PrepareAgentRequest,
  PrepareAgentResult,
  PrepareProgress,
  ReplyProgress,
} from "../../records/assistant";
import type { SyncTarget } from "../../records/session";
import type { CoverLetterTailorRequest, JobChatReply, JobChatRequest } from "../../records/tailoring";
import { isRecord } from "../../values";
import { postAiStreamWithRetry } from "../eventStream";
import {
  LONG_REQUEST_TIMEOUT_MS,
  type RequestOptions,
  requestJsonData,
  SLOW_MODEL_TIMEOUT_MS,
} from "../request";
import { type RetryOptions, withAiBusyRetry } from "../retry";
import { normalizeServerUrl } from "../serverUrl";
import { getActiveSyncTarget } from "../syncConfig";

type GivenTarget = Partial<SyncTarget> | null;
type AiCallOptions = Pick<RetryOptions, "signal" | "onRetry">;

// Whom to ask

function findSyncTarget(given?: GivenTarget): SyncTarget | null {
  const clientId = given?.clientId?.trim();
  const serverUrl = given?.serverUrl?.trim();
  return clientId && serverUrl ? { clientId, serverUrl } : getActiveSyncTarget();
}

export function isSyncBackendConfigured(given?: GivenTarget): boolean {
  return findSyncTarget(given) !== null;
}

export function requireSyncTarget(given?: GivenTarget): SyncTarget {
  const target = findSyncTarget(given);
  if (target) return target;
  throw new Error(
    "Sync backend is not configured. Set the server URL and client id before using AI features.",
  );
}

export function aiApiUrl({ serverUrl }: SyncTarget, route: string): string {
  return `${normalizeServerUrl(serverUrl)}/api/ai${route}`;
}

function withClientId<Body extends object>(target: SyncTarget, body: Body) {
  const clientId = target.clientId.trim();
  if (!clientId) throw new Error("Sync client id is not configured.");
  return { ...body, clientId };
}

function unwrapApiData<Data>(reply: unknown): Data {
  if (isRecord(reply) && "data" in reply) return reply.data as Data;
  throw new Error("Invalid API response from sync backend.");
}

// Answers that come whole

export function postToAi(target: SyncTarget, route: string, body: object, options?: RequestOptions) {
  const sent = JSON.stringify(withClientId(target, body));
  return requestJsonData(aiApiUrl(target, route), { ...options, method: "POST", body: sent });
}

export function getFromAi(target: SyncTarget, route: string, query: object, options?: RequestOptions) {
  const search = new URLSearchParams({ ...withClientId(target, {}), ...query });
  return requestJsonData(`${aiApiUrl(target, route)}?${search}`, options);
}

/** With `isSlow`, a model on somebody's own machine is given all the time that it needs, once. */
function aiCall<Request extends object, Data>(route: string, { isSlow }: { isSlow?: true } = {}) {
  return async (request: Request, given?: GivenTarget, options: AiCallOptions = {}): Promise<Data> => {
    const target = requireSyncTarget(given);
    const timeoutMs = isSlow ? SLOW_MODEL_TIMEOUT_MS : LONG_REQUEST_TIMEOUT_MS;
    const sending = { timeoutMs, signal: options.signal };
    return withAiBusyRetry(async () => unwrapApiData<Data>(await postToAi(target, route, request, sending)), {
      ...options,
      isSlow,
    });
  };
}

export const sendAiChat = aiCall<JobChatRequest, JobChatReply>("/chat", { isSlow: true });

export const tailorCoverLetter = aiCall<CoverLetterTailorRequest, { coverLetter?: { paragraphs?: unknown } }>(
  "/cover-letter/tailor",
);

export const analyzeCopilotContext = aiCall<AnalyzeContextRequest, AnalyzeContextReply>(
  "/copilot/analyze-context",
);

export async function fetchAssistantSnapshot(
  given?: GivenTarget,
  options: AiCallOptions = {},
): Promise<AssistantSnapshot> {
  const target = requireSyncTarget(given);
  const ask = () => getFromAi(target, "/assistant/snapshot", {}, { signal: options.signal });
  return withAiBusyRetry(async () => unwrapApiData<AssistantSnapshot>(await ask()), options);
}

/** Forgets one interview; "" is the one that is not on the calendar. */
export async function resetAssistant(interviewId: string, given?: GivenTarget): Promise<void> {
  await postToAi(requireSyncTarget(given), "/assistant/reset", { interviewId });
}

// Answers that are streamed

function aiStream<Request extends object, Progress, Result>(route: string, maxAttempts: number) {
  return async (
    request: Request,
    given?: GivenTarget,
    { onProgress, ...options }: AiCallOptions & { onProgress?: (progress: Progress) => void } = {},
  ): Promise<Result> => {
    const target = requireSyncTarget(given);
    const result = await postAiStreamWithRetry(aiApiUrl(target, route), withClientId(target, request), {
      ...options,
      maxAttempts,
      onProgress: (progress) => isRecord(progress) && onProgress?.(progress as Progress),
    });
    return result as Result;
  };
}

export const preprocessAssistant = aiStream<PrepareAgentRequest, PrepareProgress, PrepareAgentResult>(
  "/assistant/preprocess",
  1,
);

export const generateAssistantReply = aiStream<GenerateReplyRequest, ReplyProgress, GenerateReplyResult>(
  "/assistant/generate-reply",
  6,
);
