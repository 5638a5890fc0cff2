import type { Readable } from "#lib/store";
import { isSame } from "#lib/values";
import { outside } from "./outside";
import { confirmSaved, noteUnsaved } from "./unsaved";

/**
 * Keeps a record on the server in step with the window: sent some time after its last change, and never twice. Until the
 * server has confirmed a change, the device keeps it.
 */
export function createSaver<Saved extends object>(
  delayMs: number,
  /** Whose record it is. */
  owner: Readable<string>,
  /** Is given, too, what the server was known to hold: only what is new against it was changed here. */
  send: (record: Saved, known: Partial<Saved>) => Promise<void>,
) {
  /** What the server is known to hold. */
  let confirmed: Partial<Saved> = {};
  let waiting: Saved | null = null;
  /** Something was sent that the server has not confirmed: it may hold that, too. */
  let isUnsure = false;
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
    const sender = owner.get();
    stop();
    isUnsure = true;
    const sent = sending
      .then(() => send(record, confirmed))
      .then(
        () => {
          confirmed = record;
          if (sending === sent) isUnsure = false;
          confirmSaved(sender, record);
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
      isUnsure = false;
    },
    change(record: Saved) {
      stop();
      noteUnsaved(owner.get(), confirmed, record);
      if (!isUnsure && isSame(record, confirmed)) return;
      waiting = record;
      cancelTimer = outside.after(delayMs, sendNow);
    },
    /** Sends at once what still waits. Settles when all has been answered. */
    flush: sendNow,
    /** Sends nothing of what still waits. The device keeps it. */
    stop,
  };
}
