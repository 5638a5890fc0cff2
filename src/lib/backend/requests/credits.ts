import type { TailorCreditsState } from "../../records/credits";
import { route } from "./route";

interface CreditsReply {
  remaining: number;
  limit: number;
  dateKey: string;
  creditsState: TailorCreditsState;
}

export const fetchTailorCreditsRequest = route<[], CreditsReply>("GET /api/tailor-credits");

const postConsumption = route<[count: number, idempotencyKey?: string], CreditsReply & { ok: boolean }>(
  "POST /api/tailor-credits/consume",
  { body: ["count", "idempotencyKey"] },
);

/** The server counts one key once, however often it is asked. */
export function consumeTailorCreditsRequest(
  serverUrl: string,
  clientId: string,
  count = 1,
  idempotencyKey = "",
) {
  return postConsumption(serverUrl, clientId, count, idempotencyKey.trim().slice(0, 200) || undefined);
}
