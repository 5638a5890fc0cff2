/** One slot for each chip that waits for a generation or has one running, and the progress that its chip shows. */
import type { GenerationProgress, ProgressByKey } from "#lib/records/tailoring";
import { type KeyValueStorage, readStoredJson, removeStored, writeStoredJson } from "#lib/storage";
import { type Store, sameShallow } from "#lib/store";
import { distinctTexts } from "#lib/values";

const BEGUN_STORE_KEY = "kestrova.generationWaiting.v1";
const WAITING: GenerationProgress = { progress: 0, message: "Waiting..." };

interface Slot {
  /** Only while it runs. */
  run?: AbortController;
  shown: GenerationProgress;
}

/** What a run may do with its slot. Once it was cancelled, the slot may be another run's, and all this does nothing. */
export interface ActiveSlot {
  signal: AbortSignal;
  /** Shown at the next frame, however many come until then. Without a stage the last one stays. */
  report(progress: number, stage?: string): void;
  release(): void;
}

/** The chips whose generation had begun when the window last knew. For the others there is none to find. */
export function readBegunStore(storage: KeyValueStorage | null): string[] {
  return distinctTexts(readStoredJson(BEGUN_STORE_KEY, storage)).filter((key) => key.includes("::"));
}

export function createGenerationSlotRegistry(
  genProgress: Store<ProgressByKey>,
  storage: KeyValueStorage | null,
  atNextFrame: (work: () => void) => void,
) {
  const slots = new Map<string, Slot>();
  let isFrameAwaited = false;

  function show(): void {
    const next = Object.fromEntries([...slots].map(([key, { shown }]) => [key, shown]));
    genProgress.set((known) => (sameShallow(known, next) ? known : next));
  }

  function showSoon(): void {
    if (isFrameAwaited) return;
    isFrameAwaited = true;
    atNextFrame(() => {
      isFrameAwaited = false;
      if (slots.size > 0) show();
    });
  }

  function commit(): void {
    const begun = [...slots.keys()].filter(isActive);
    if (begun.length > 0) writeStoredJson(BEGUN_STORE_KEY, begun, storage);
    else removeStored(BEGUN_STORE_KEY, storage);
    show();
  }

  function releaseKeys(keys: readonly string[]): void {
    if (keys.filter((key) => slots.delete(key)).length > 0) commit();
  }

  const isActive = (key: string) => slots.get(key)?.run !== undefined;

  return {
    reservedKeys: () => [...slots.keys()],
    isReserved: (key: string) => slots.has(key),
    isActive,
    isWaiting: (key: string) => slots.has(key) && !isActive(key),

    /** Answers the keys that were free. */
    reserveMany(keys: readonly string[]): string[] {
      const free = [...new Set(keys)].filter((key) => !slots.has(key));
      for (const key of free) slots.set(key, { shown: WAITING });
      if (free.length > 0) commit();
      return free;
    },

    /** Null while another run has it. */
    activate(key: string): ActiveSlot | null {
      if (isActive(key)) return null;
      const slot = { run: new AbortController(), shown: WAITING };
      slots.set(key, slot);
      commit();
      return {
        signal: slot.run.signal,
        report(progress, stage) {
          const next = {
            progress,
            message: stage || (slot.shown === WAITING ? "Building..." : slot.shown.message),
          };
          if (sameShallow(next, slot.shown)) return;
          slot.shown = next;
          showSoon();
        },
        release: () => releaseKeys(slots.get(key) === slot ? [key] : []),
      };
    },

    releaseIfWaiting: (keys: readonly string[]) => releaseKeys(keys.filter((key) => !isActive(key))),

    abort(keys: readonly string[]): void {
      for (const key of keys) slots.get(key)?.run?.abort();
      releaseKeys(keys);
    },

    /** The device goes on remembering them, for whoever opens the workspace next. */
    abandon(reason: string): void {
      for (const { run } of slots.values()) run?.abort(reason);
      slots.clear();
      show();
    },
  };
}
