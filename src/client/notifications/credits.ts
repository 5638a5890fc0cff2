import { createHub } from "#client/hub";
import type { TailorCreditsState } from "#lib/records/credits";
import { isRecord } from "#lib/values";

/** Credits as the server counts them, whichever way the count came. */
const credits = createHub<TailorCreditsState>();

export const subscribeTailorCredits = credits.subscribe;

export function isTailorCreditsState(value: unknown): value is TailorCreditsState {
  return isRecord(value) && typeof value.remaining === "number";
}

export function broadcastTailorCredits(state: unknown): void {
  if (isTailorCreditsState(state)) credits.publish(state);
}
