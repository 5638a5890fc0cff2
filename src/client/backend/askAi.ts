/** What the AI behind the server is asked for. Without a complete target, each call goes to the active one. */
import type { AssistantApi, InData } from "#lib/api/ai";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { AnalyzeContextRequest, AssistantSnapshot } from "#lib/records/assistant";
import type { SyncTarget } from "#lib/records/session";
import type { CoverLetterTailorRequest, JobChatRequest } from "#lib/records/tailoring";
import { isRecord } from "#lib/values";
import { callServer } from "./callServer";
import { postAiStreamWithRetry } from "./eventStream";
import { type RetryOptions, withAiBusyRetry } from "./retry";
import { getActiveSyncTarget } from "./syncConfig";

type GivenTarget = Partial<SyncTarget> | null;
type AiCallOptions = Pick<RetryOptions, "signal" | "onRetry">;

// Whom to ask

function findSyncTarget(given?: GivenTarget): SyncTarget | null {
  // Blank counts as missing, and half a target is dropped whole: `{ clientId: "other", serverUrl:
  // " " }` gives the active client at the active server, so the two halves never come from
  // different targets.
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

// Answers that come whole

/** With `isSlow`, a model on somebody's own machine is given all the time that it needs, once. */
function askAi<Value>(
  given: GivenTarget | undefined,
  options: AiCallOptions & { isSlow?: true },
  ask: (target: SyncTarget, sending: { signal?: AbortSignal }) => Promise<Partial<InData<Value>>>,
): Promise<Value> {
  // The target is looked up inside the repeated function, so without a complete `given` a later
  // attempt goes to whichever target is active by then.
  return withAiBusyRetry(async () => {
    const reply = await ask(requireSyncTarget(given), { signal: options.signal });
    // Asks for the field and not for its value: a `null` under `data` is passed on as an answer,
    // and only a reply without the field throws.
    if (!("data" in reply)) throw new Error("Invalid API response from sync backend.");
    return reply.data as Value;
  }, options);
}

export const sendAiChat = async (body: JobChatRequest, given?: GivenTarget, options: AiCallOptions = {}) =>
  askAi(given, { ...options, isSlow: true }, (target, sending) =>
    callServer(target, "POST /api/ai/chat", { body, ...sending }),
  );

export const tailorCoverLetter = async (
  body: CoverLetterTailorRequest,
  given?: GivenTarget,
  options: AiCallOptions = {},
) =>
  askAi(given, { ...options, isSlow: true }, (target, sending) =>
    callServer(target, "POST /api/ai/cover-letter/tailor", { body, ...sending }),
  );

/**
 * An attempt after a busy one carries the same `requestKey`, because `callServer` finds equal
 * content among what failed in the last five minutes.
 */
export const analyzeCopilotContext = async (
  body: AnalyzeContextRequest,
  given?: GivenTarget,
  options: AiCallOptions = {},
) =>
  askAi(given, options, (target, sending) =>
    callServer(target, "POST /api/ai/copilot/analyze-context", { body, ...sending }),
  );

export const fetchAssistantSnapshot = async (
  given?: GivenTarget,
  options: AiCallOptions = {},
): Promise<AssistantSnapshot> =>
  askAi(given, options, (target, sending) => callServer(target, "GET /api/ai/assistant/snapshot", sending));

/** Forgets one interview; "" is the one that is not on the calendar. */
export async function resetAssistant(interviewId: string, given?: GivenTarget): Promise<void> {
  // Goes past `askAi`, so a busy AI is reported at once, and a reply without `data` is no error.
  await callServer(requireSyncTarget(given), "POST /api/ai/assistant/reset", { body: { interviewId } });
}

// Answers that are streamed

type StreamAddress = "POST /api/ai/assistant/preprocess" | "POST /api/ai/assistant/generate-reply";

function aiStream<Address extends StreamAddress>(address: Address, maxAttempts: number) {
  type Row = AssistantApi[Address];
  type Progress = NonNullable<Row["reply"]["progress"]>;
  return async (
    request: Row["body"],
    given?: GivenTarget,
    { onProgress, ...options }: AiCallOptions & { onProgress?: (progress: Progress) => void } = {},
  ): Promise<NonNullable<Row["reply"]["result"]>> => {
    // Looked up once, before the first attempt: unlike in `askAi`, all attempts go to the same
    // server and client.
    const { serverUrl, clientId } = requireSyncTarget(given);
    const url = normalizeServerUrl(serverUrl) + address.replace("POST ", "");
    // `callServer` is not on this path, so the client id has to be put in here and no `requestKey`
    // goes along. Written last, it wins over a `clientId` in the request.
    const body = { ...request, clientId: clientId.trim() };
    const result = await postAiStreamWithRetry(url, body, {
      ...options,
      maxAttempts,
      // Progress that is no record is dropped. Each attempt reads a new stream, so after a repeat
      // the caller may be told of progress from the beginning again.
      onProgress: (progress) => isRecord(progress) && onProgress?.(progress as Progress),
    });
    return result as NonNullable<Row["reply"]["result"]>;
  };
}

export const preprocessAssistant = aiStream("POST /api/ai/assistant/preprocess", 1);

/**
 * Six attempts count the first one. They are used up by a busy AI, a lost connection or a stream
 * that ends without a result; other errors end the call at once.
 */
export const generateAssistantReply = aiStream("POST /api/ai/assistant/generate-reply", 6);
