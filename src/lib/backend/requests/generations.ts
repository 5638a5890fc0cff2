/** The server's queue of resumes that are being tailored. */
import type { SyncTarget } from "../../records/session";
import type { GenerationRequest, GenerationStatusItem } from "../../records/tailoring";
import { asList, asRecord, asText, hasTexts, trimmedText } from "../../values";
import { getFromAi, postToAi } from "./ai";

export const GENERATION_START_ROUTE = "/resume/generate/async";

export async function startGeneration(target: SyncTarget, request: GenerationRequest) {
  return parseGenerationStartResponse(await postToAi(target, GENERATION_START_ROUTE, request));
}

function parseGenerationStartResponse(reply: Record<string, unknown>) {
  const started = [asRecord(reply.data), reply].find(({ generationId }) => trimmedText(generationId));
  if (!started) throw new Error("Invalid async generation response from sync backend.");
  return { generationId: trimmedText(started.generationId), status: asText(started.status, "queued") };
}

/** By progress keys, the answer holds the person's latest generation of each chip. */
export async function fetchGenerationStatuses(
  target: SyncTarget,
  values: readonly string[],
  by: "ids" | "progressKeys" = "ids",
): Promise<GenerationStatusItem[]> {
  const reply = await getFromAi(target, "/resume/generations/status-batch", { [by]: values.join(",") });
  return asList(reply.generations).filter((item): item is GenerationStatusItem =>
    hasTexts(item, "generationId", "status"),
  );
}

/**
 * Without an id, the credit key names the start that is meant, which may still be on its way. Nobody waits for the answer:
 * what cannot be stopped any more ends by itself.
 */
export function cancelGeneration(
  target: SyncTarget,
  {
    generationId,
    progressKey,
    tailorCreditKey,
  }: { generationId?: string; progressKey: string; tailorCreditKey?: string },
): void {
  const sent = generationId
    ? postToAi(target, `/resume/generations/${encodeURIComponent(generationId)}/cancel`, {})
    : postToAi(target, "/resume/generations/cancel-by-progress-key", { progressKey, tailorCreditKey });
  sent.catch(() => {});
}
