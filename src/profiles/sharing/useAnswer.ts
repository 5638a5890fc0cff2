import { useEffect, useEffectEvent, useState } from "react";
import { userFacingError } from "../../lib/backend/errors";

interface Question<Answer> {
  /** What is asked. An answer counts only while it is the same. */
  about: string;
  ask: () => Promise<Answer>;
  /** Why there is no answer, where the server gives no reason. */
  failure: string;
  waitMs?: number;
}

export interface Reply<Answer> {
  answer?: Answer;
  error?: string;
  isLoading: boolean;
  askAgain: () => void;
}

/** The server's answer to what is asked now. One that comes late, for something else, is dropped. */
export function useAnswer<Answer>({ about, ask, failure, waitMs = 0 }: Question<Answer>): Reply<Answer> {
  const [time, setTime] = useState(0);
  const [reply, setReply] = useState<{ to: string; answer?: Answer; error?: string } | null>(null);
  const question = `${time} ${about}`;
  const start = useEffectEvent(ask);
  const explain = useEffectEvent((error: unknown) => userFacingError(error, failure) || failure);

  useEffect(() => {
    let isWanted = true;
    const timer = setTimeout(() => {
      start().then(
        (answer) => isWanted && setReply({ to: question, answer }),
        (error) => isWanted && setReply({ to: question, error: explain(error) }),
      );
    }, waitMs);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [question, waitMs]);

  const isLoading = reply?.to !== question;
  return {
    answer: isLoading ? undefined : reply?.answer,
    error: isLoading ? undefined : reply?.error,
    isLoading,
    askAgain: () => setTime((times) => times + 1),
  };
}
