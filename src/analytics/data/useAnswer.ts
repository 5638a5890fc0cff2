import { useEffect, useEffectEvent, useState } from "react";
import { userFacingError } from "../../lib/backend/errors";
import type { AnalyticsInputs } from "../analyticsInputs";

interface Answer<Value> {
  /** The last that came, also while the next is awaited and after that has failed. */
  value: Value | null;
  loading: boolean;
  error: string | null;
  askAgain(): void;
}

/**
 * Loads anew whenever the question is another; null asks nothing. What answers an earlier question is dropped. One that
 * failed is asked again once the server is back.
 */
export function useAnswer<Value>(
  question: string | null,
  { onReturn }: Pick<AnalyticsInputs, "onReturn">,
  load: (isWanted: () => boolean) => Promise<Value>,
): Answer<Value> {
  const [attempt, setAttempt] = useState(0);
  const asked = question && `${attempt} ${question}`;
  const [last, setLast] = useState({ asked: null as string | null, value: null as Value | null, error: "" });
  const ask = useEffectEvent(load);

  useEffect(() => {
    if (asked === null) return;
    let isWanted = true;
    const settle = (outcome: { value: Value } | { error: string }) => {
      if (isWanted) setLast(({ value }) => ({ asked, value, error: "", ...outcome }));
    };
    ask(() => isWanted).then(
      (value) => settle({ value }),
      (error) => settle({ error: userFacingError(error) ?? "" }),
    );
    return () => {
      isWanted = false;
    };
  }, [asked]);

  const loading = last.asked !== asked && asked !== null;
  const error = (!loading && last.error) || null;
  const askAgain = () => setAttempt(attempt + 1);
  const recover = useEffectEvent(() => error && askAgain());
  useEffect(() => onReturn(() => recover()), [onReturn]);
  return { value: last.value, loading, error, askAgain };
}
