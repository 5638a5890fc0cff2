/**
 * What people clicked on jobs, from the click until the server has answered. The device has it, however the window, the
 * session or the connection ends; and of what is about the same, each waits for the one before.
 */
import { isLostConnection } from "#lib/backend/errors";
import { derive, onChange, together } from "#lib/store";
import { outside } from "../../outside";
import { connection, followServer } from "../../session/connection";
import { workspaceIdentity } from "../../session/session";
import { workspaceStore } from "../../stores";
import { keepUnsaved, readUnsaved } from "../../unsaved";
import { appDataHydrated } from "../../workspace/phase";

/** A browser has few lines to one server, and what waits too long for one counts as lost. */
export const SENT_AT_ONCE = 4;

/** What fails though the server is back is sent again after longer and longer pauses. */
const FIRST_PAUSE_MS = 15_000;
const LONGEST_PAUSE_MS = 30 * 60_000;

/** With what it is about: a job, or a job and a profile. */
export type Clicked<Click> = readonly [key: string, click: Click];

interface Sender<Click> {
  /** Fails unless the server has all of it. What is late comes alone: others may have changed the same since. */
  send(clicked: readonly Clicked<Click>[], isLate: boolean): Promise<unknown>;
  /** The server had a reason to refuse. */
  giveUp(error: unknown, clicked: readonly Clicked<Click>[]): void;
}

interface Habits<Click> {
  /** Clicks on the same come to rest first, and only the last of them is sent. */
  settleMs?: number;
  /** What has the same name here goes out in one request. */
  requestOf?(...clicked: Clicked<Click>): string;
}

export function createClickQueue<Click extends object>(name: string, habits: Habits<Click> = {}) {
  const { settleMs = 0, requestOf = (key) => key } = habits;
  const owner = derive([workspaceIdentity], (identity) => `${identity} ${name}`);
  const current = workspaceStore(() => ({
    owner: owner.get(),
    // A status may have been kept without a list.
    clicks: new Map(
      Object.entries(readUnsaved(owner.get())).map(([key, kept]) => [key, [kept].flat() as Click[]]),
    ),
    /** All others are late: they waited for the server, or for the window's next start. */
    fresh: new Set<Click>(),
    settling: new Map<string, () => void>(),
    underWay: new Set<string>(),
    requests: 0,
    failures: 0,
    cancelPause: null as (() => void) | null,
  }));
  let sender: Sender<Click>;

  function keep(): void {
    const { owner, clicks } = current.get();
    keepUnsaved(owner, Object.fromEntries(clicks));
  }

  /** Settles when nothing more can be sent for now. */
  async function sendNext(): Promise<void> {
    const state = current.get();
    const { clicks, fresh, settling, underWay } = state;
    // The session tells of another workspace before this one is emptied.
    if (!appDataHydrated.get() || state.owner !== owner.get()) return;
    const isHeld = state.cancelPause !== null || connection.get().isLost;
    const requests = new Map<string, Clicked<Click>[]>();
    for (const [key, [click]] of clicks) {
      if (!click || underWay.has(key) || settling.has(key) || (isHeld && !fresh.has(click))) continue;
      const request = fresh.has(click) ? requestOf(key, click) : key;
      const others = requests.get(request);
      if (others) others.push([key, click]);
      else requests.set(request, [[key, click]]);
    }
    await Promise.all([...requests.values()].slice(0, SENT_AT_ONCE - state.requests).map(send));
  }

  async function send(clicked: readonly Clicked<Click>[]): Promise<void> {
    const state = current.get();
    const { clicks, fresh, underWay } = state;
    const isLate = clicked.some(([, click]) => !fresh.has(click));
    for (const [key] of clicked) underWay.add(key);
    state.requests += 1;
    const [outcome] = await Promise.allSettled([sender.send(clicked, isLate)]);
    // The device has it for whoever comes back to that workspace.
    if (current.get() !== state) return;
    state.requests -= 1;
    const error = outcome.status === "rejected" ? outcome.reason : null;
    const isAnswered = !isLostConnection(error);
    for (const [key, click] of clicked) {
      const [, ...later] = clicks.get(key) ?? [];
      const left = isAnswered ? later : [click, ...later];
      underWay.delete(key);
      fresh.delete(click);
      // What did not arrive goes behind all others, so that it keeps none of them waiting.
      clicks.delete(key);
      if (left.length > 0) clicks.set(key, left);
    }
    keep();
    // What is clicked while the server is away says nothing about it.
    if (isLate && !isAnswered) pause();
    else if (isLate) state.failures = 0;
    if (isAnswered && error) sender.giveUp(error, clicked);
    await sendNext();
  }

  /** A server may be there and fail at this alone. */
  function pause(): void {
    const state = current.get();
    if (state.cancelPause) return;
    const pauseMs = Math.min(2 ** state.failures * FIRST_PAUSE_MS, LONGEST_PAUSE_MS);
    state.failures += 1;
    state.cancelPause = outside.after(pauseMs, () => {
      state.cancelPause = null;
      void sendNext();
    });
  }

  function endPause(): void {
    const state = current.get();
    state.cancelPause?.();
    state.cancelPause = null;
    state.failures = 0;
  }

  function settle(keys: readonly string[]): void {
    const { settling } = current.get();
    const cancel = outside.after(settleMs, () => {
      for (const key of keys) if (settling.get(key) === cancel) settling.delete(key);
      void sendNext();
    });
    for (const key of keys) settling.set(key, cancel);
  }

  /** For whoever is about to leave: nothing waits to come to rest. */
  function sendNow(): Promise<void> {
    const { settling } = current.get();
    for (const cancel of settling.values()) cancel();
    settling.clear();
    return sendNext();
  }

  const of = (key: string): readonly Click[] => current.get().clicks.get(key) ?? [];

  return {
    /** Not answered yet, in their order. */
    of,
    /** The same without the one that is on its way. */
    waiting: (key: string) => of(key).slice(current.get().underWay.has(key) ? 1 : 0),
    add(clicked: readonly Clicked<Click>[]): void {
      const { clicks, fresh, underWay } = current.get();
      for (const [key, click] of clicked) {
        const earlier = clicks.get(key) ?? [];
        const staying = settleMs > 0 ? earlier.slice(0, underWay.has(key) ? 1 : 0) : earlier;
        clicks.set(key, [...staying, click]);
        fresh.add(click);
      }
      keep();
      if (settleMs > 0) settle(clicked.map(([key]) => key));
      else void sendNext();
    },
    sendNow,
    follow(by: Sender<Click>): () => void {
      sender = by;
      const sendLate = () => {
        current.get().fresh.clear();
        void sendNext();
      };
      /** Where the watch had no answer either, the line was to blame, and no click. */
      const forgiveFailures = onChange(connection, ({ isLost, connectionRetrying }, before) => {
        if (isLost && before.connectionRetrying && !connectionRetrying) endPause();
      });
      return together(followServer(sendLate), forgiveFailures, sendNow, endPause);
    },
  };
}
