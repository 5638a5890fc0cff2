import type { TailorCreditsState } from "../records/credits";

interface CreditsReply {
  remaining: number;
  limit: number;
  dateKey: string;
  creditsState: TailorCreditsState;
}

export interface CreditApi {
  "GET /api/tailor-credits": { reply: CreditsReply };
  "POST /api/tailor-credits/consume": {
    /** One key is counted once, however often it is sent. */
    body: { count: number; idempotencyKey?: string };
    reply: CreditsReply & { ok: boolean };
  };
}
