import { askPerson, type Question } from "../question";

interface Duty {
  /** Null when there is nothing to do. */
  work(): Promise<unknown> | null;
  /** What leaving would put an end to; null when that is nothing. */
  question?(): Question | null;
}

const duties = new Set<Duty>();

/**
 * What must be finished, while the session still counts, before the person signs out or leaves the group: a live
 * interview, for one. Returns what takes it back.
 */
export function beforeLeaving(work: Duty["work"], question?: Duty["question"]): () => void {
  const duty = { work, question };
  duties.add(duty);
  return () => duties.delete(duty);
}

const findQuestion = () => [...duties].map((duty) => duty.question?.()).find(Boolean);

/** For whoever must know at once whether there is something to ask. */
export const asksBeforeLeaving = () => Boolean(findQuestion());

/** Asks, whichever way out the person took. */
export async function mayLeave(): Promise<boolean> {
  const question = findQuestion();
  return !question || askPerson(question);
}

/** Null when nothing has to be waited for. A duty that fails tells the person itself, and keeps nobody in. */
export function finishBeforeLeaving(): Promise<unknown> | null {
  const running = [...duties].flatMap(({ work }) => work() ?? []);
  return running.length > 0 ? Promise.allSettled(running) : null;
}
