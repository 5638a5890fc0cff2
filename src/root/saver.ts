import { outside } from "./outside";

/** Keeps a record on the server in step with the window: sent some time after its last change, and never twice. */
export function createSaver<Saved>(
  delayMs: number,
  send: (record: Saved, signal: AbortSignal) => Promise<void>,
) {
  /** What the server holds, as text; null while that is not known. */
  let saved: string | null = null;
  let waiting: Saved | null = null;
  let cancelTimer = () => {};
  let request = new AbortController();

  const stop = () => {
    cancelTimer();
    request.abort();
    waiting = null;
  };

  const sendNow = async () => {
    cancelTimer();
    if (waiting === null) return;
    const record = waiting;
    waiting = null;
    // Until the answer comes, the server may hold the one or the other.
    saved = null;
    request = new AbortController();
    const { signal } = request;
    await send(record, signal).then(
      () => {
        if (!signal.aborted) saved = JSON.stringify(record);
      },
      // `send` has told the person; the next change tries again.
      () => {},
    );
  };

  return {
    /** Takes a record as the server's own, so that only a change of it is sent. */
    markSaved(record: Saved) {
      stop();
      saved = JSON.stringify(record);
    },
    change(record: Saved) {
      stop();
      if (JSON.stringify(record) === saved) return;
      waiting = record;
      cancelTimer = outside.after(delayMs, sendNow);
    },
    /** Whether the server may lack a change. */
    hasChanges: () => saved === null || waiting !== null,
    /** Sends at once what still waits. */
    flush: sendNow,
    stop,
  };
}
