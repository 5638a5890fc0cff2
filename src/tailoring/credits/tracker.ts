/** Follows the count that the server keeps of a person's tailoring credits. */
import { callServer } from "#client/backend/callServer";
import { retryWithBackoff } from "#client/backend/retry";
import { subscribeTailorCredits } from "#client/notifications/credits";
import type { TailorCreditsState } from "#lib/records/credits";
import type { SyncTarget } from "#lib/records/session";
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import type { Store } from "#lib/store";
import {
  DAILY_TAILOR_CREDIT_LIMIT,
  normalizeTailorCreditsResetAt,
  tailorCreditsDayKey,
} from "#lib/tailorCredits";
import { asRecord, isFiniteNumber, toCount, trimmedText } from "#lib/values";

/** The last count of today, shown at once after a restart. */
const SNAPSHOT_KEY = "kestrova.tailor-credits.snapshot.v1";

interface TrackerInputs {
  credits: Store<TailorCreditsState>;
  target: SyncTarget;
  storage: KeyValueStorage | null;
  now(): number;
}

type TailorCreditsSnapshot = Omit<TailorCreditsState, "nextRefreshAt"> & { clientId: string };

function writeTailorCreditsSnapshot(snapshot: TailorCreditsSnapshot, storage: KeyValueStorage | null): void {
  writeStoredJson(SNAPSHOT_KEY, snapshot, storage);
}

/** Only this person's, and only today's. */
function readTailorCreditsSnapshot({ target, storage, now }: TrackerInputs): Partial<TailorCreditsState> {
  const snapshot = asRecord(readStoredJson(SNAPSHOT_KEY, storage));
  const isOfToday = snapshot.clientId === target.clientId && snapshot.dateKey === tailorCreditsDayKey(now());
  return isOfToday && isFiniteNumber(snapshot.limit) ? snapshot : {};
}

export function createTailorCreditsTracker(inputs: TrackerInputs) {
  const { credits, target, storage, now } = inputs;
  const { clientId } = target;
  const stopping = new AbortController();

  function apply(figures: Partial<TailorCreditsState>): void {
    if (stopping.signal.aborted || !isFiniteNumber(figures.remaining)) return;
    const counted = {
      remaining: toCount(figures.remaining),
      limit: toCount(figures.limit ?? DAILY_TAILOR_CREDIT_LIMIT),
      dateKey: trimmedText(figures.dateKey) || tailorCreditsDayKey(now()),
    };
    credits.set({ ...counted, nextRefreshAt: normalizeTailorCreditsResetAt(figures.nextRefreshAt, now()) });
    writeTailorCreditsSnapshot({ clientId, ...counted }, storage);
  }

  /** Fails when the server does not answer. The figures then stay as they are: nothing was used up by that. */
  async function fetchTailorCredits(): Promise<number> {
    const reply = await callServer(target, "GET /api/tailor-credits");
    apply({ ...reply.creditsState, ...reply });
    return toCount(reply.remaining);
  }

  async function refresh(): Promise<void> {
    // Whoever needs the count to act asks for it, and hears of the failure.
    await fetchTailorCredits().catch(() => {});
  }

  /** The server counts a key once, so the call can be repeated until it gets through. */
  async function consumeTailorCredits(key: string): Promise<void> {
    const body = { count: 1, idempotencyKey: key };
    const send = () => callServer(target, "POST /api/tailor-credits/consume", { body });
    const reply = await retryWithBackoff(send, { signal: stopping.signal });
    apply({ ...reply.creditsState, ...reply });
  }

  apply(readTailorCreditsSnapshot(inputs));
  void refresh();

  const endFollowing = subscribeTailorCredits((pushed) => {
    const { dateKey } = credits.get();
    apply(pushed);
    if (dateKey && dateKey !== credits.get().dateKey) void refresh();
  });

  return {
    fetchTailorCredits,
    refresh,
    consumeTailorCredits,
    stop(): void {
      stopping.abort();
      endFollowing();
    },
  };
}
