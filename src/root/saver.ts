import { outside } from "./outside";

/** Keeps a record on the server in step with the window: sent some time after its last change, and never twice. */
export function createSaver<Saved>(delayMs: number, send: (record: Saved) => Promise<void>) {
  /** What the server holds, as text; null while that is not known. */
  let saved: string | null = null;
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

  const confirm = (record: Saved) => {
    saved = JSON.stringify(record);
    unconfirmed = null;
  };

  const sendNow = (): Promise<void> => {
    if (waiting === null) return sending;
    const record = waiting;
    stop();
    saved = null;
    unconfirmed = record;
    const sent = sending
      .then(() => send(record))
      .then(
        () => {
          if (sending === sent) confirm(record);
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
      confirm(record);
    },
    change(record: Saved) {
      stop();
      if (JSON.stringify(record) === saved) return;
      waiting = record;
      cancelTimer = outside.after(delayMs, sendNow);
    },
    /** Whether the server may lack a change. */
    hasChanges: () => saved === null || waiting !== null,
    /** Sends at once what still waits. Settles when all has been answered. */
    flush: sendNow,
    /** For a window that is about to go: sends what the server may lack, and waits for no answer before that. */
    sendLast() {
      const record = waiting ?? unconfirmed;
      stop();
      if (record !== null) send(record).catch(() => {});
    },
    /** Forgets what still waits. */
    stop,
  };
}
