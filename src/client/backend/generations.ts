/** The server's queue of resumes that are being tailored. */
import type { SyncTarget } from "#lib/records/session";
import type { GenerationRequest, GenerationStatusItem } from "#lib/records/tailoring";
import { asList, asRecord, asText, hasTexts, trimmedText } from "#lib/values";
import { callServer } from "./callServer";

export async function startGeneration(target: SyncTarget, body: GenerationRequest) {
  return parseGenerationStartResponse(
    await callServer(target, "POST /api/ai/resume/generate/async", { body }),
  );
}

function parseGenerationStartResponse(reply: object) {
  const given = asRecord(reply);
  const started = [asRecord(given.data), given].find(({ generationId }) => trimmedText(generationId));
  if (!started) throw new Error("Invalid async generation response from sync backend.");
  return { generationId: trimmedText(started.generationId), status: asText(started.status, "queued") };
}

/** By progress keys, the answer holds the person's latest generation of each chip. */
export async function fetchGenerationStatuses(
  target: SyncTarget,
  values: readonly string[],
  by: "ids" | "progressKeys" = "ids",
): Promise<GenerationStatusItem[]> {
  const query = { [by]: values.join(",") };
  const reply = await callServer(target, "GET /api/ai/resume/generations/status-batch", { query });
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
    ? callServer(target, "POST /api/ai/resume/generations/:id/cancel", { id: generationId, body: {} })
    : callServer(target, "POST /api/ai/resume/generations/cancel-by-progress-key", {
        body: { progressKey, tailorCreditKey },
      });
  sent.catch(() => {});
}
