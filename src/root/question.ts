import { windowStore } from "./stores";

export interface Question {
  title: string;
  /** What happens then. */
  text: string;
  confirmLabel: string;
  /** For what cannot be undone. */
  danger?: boolean;
}

/** What the person is asked now. */
export const openQuestion = windowStore<(Question & { answer(yes: boolean): void }) | null>(() => null);

export const declineQuestion = () => openQuestion.get()?.answer(false);

/** Asks before something is done. Another question that is still open then counts as declined. */
export function askPerson(question: Question): Promise<boolean> {
  declineQuestion();
  return new Promise((resolve) => {
    const answer = (yes: boolean) => {
      openQuestion.set(null);
      resolve(yes);
    };
    openQuestion.set({ ...question, answer });
  });
}
