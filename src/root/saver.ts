import type { Edits } from "../lib/mergeEdits";
import { outside } from "./outside";

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Keeps a record on the server in step with the window: sent some time after its last change, and never twice. */
export function createSaver<Saved extends object>(
  delayMs: number,
  /** Is given, too, what the server was known to hold: only what is new against it was changed here. */
  send: (record: Saved, known: Partial<Saved>) => Promise<void>,
) {
  /** What the server is known to hold. */
  let confirmed: Partial<Saved> = {};
  let waiting: Saved | null = null;
  /** Sent last, for as long as the server has not confirmed it. */
  let unconfirmed: Saved | null = null;
  let cancelTimer = () => {};
  /** The last one on its way. Each waits for the one before, so that an older record never replaces a newer. */
  let sending = Promise.resolve();

  const stop = () => {
    cancelTimer();
    waiting = null;
  };

  const sendNow = (): Promise<void> => {
    if (waiting === null) return sending;
    const record = waiting;
    stop();
    unconfirmed = record;
    const sent = sending
      .then(() => send(record, confirmed))
      .then(
        () => {
          confirmed = record;
          if (sending === sent) unconfirmed = null;
        },
        // `send` has told the person; the next change tries again.
        () => {},
      );
    sending = sent;
    return sent;
  };

  return {
    /** Takes a record as the server's own, so that only a change of it is sent. */
    markSaved(record: Saved) {
      stop();
      confirmed = record;
      unconfirmed = null;
    },
    change(record: Saved) {
      stop();
      if (!unconfirmed && isSame(record, confirmed)) return;
      waiting = record;
      cancelTimer = outside.after(delayMs, sendNow);
    },
    /** The fields that the server may lack, as the window has them, with what they were made from. */
    unsavedEdits(): Edits<Partial<Saved>> | null {
      const record: Partial<Saved> = waiting ?? unconfirmed ?? {};
      const names = (Object.keys(record) as (keyof Saved)[]).filter(
        (name) => !isSame(record[name], confirmed[name]),
      );
      const pick = (from: Partial<Saved>) =>
        Object.fromEntries(names.map((name) => [name, from[name]])) as Partial<Saved>;
      return names.length > 0 ? { base: pick(confirmed), edited: pick(record) } : null;
    },
    /** Sends at once what still waits. Settles when all has been answered. */
    flush: sendNow,
    /** Forgets what still waits. */
    stop,
  };
}
