const duties = new Set<() => Promise<unknown> | null>();

/**
 * What must be finished, while the session still counts, before the person signs out or leaves the group: a live
 * interview, for one. `work` answers null when there is nothing to do. Returns what takes it back.
 */
export function beforeLeaving(work: () => Promise<unknown> | null): () => void {
  duties.add(work);
  return () => duties.delete(work);
}

/** Null when nothing has to be waited for. A duty that fails tells the person itself, and keeps nobody in. */
export function finishBeforeLeaving(): Promise<unknown> | null {
  const running = [...duties].flatMap((work) => work() ?? []);
  return running.length > 0 ? Promise.allSettled(running) : null;
}
