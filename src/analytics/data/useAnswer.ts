import { useEffect, useEffectEvent, useState } from "react";
import { userFacingError } from "../../lib/backend/errors";

interface Answer<Value> {
  /** The last that came, also while the next is awaited and after that has failed. */
  value: Value | null;
  loading: boolean;
  error: string | null;
}

/** Loads anew whenever the question is another; null asks nothing. What answers an earlier question is dropped. */
export function useAnswer<Value>(
  question: string | null,
  load: (isWanted: () => boolean) => Promise<Value>,
): Answer<Value> {
  const [last, setLast] = useState({
    question: null as string | null,
    value: null as Value | null,
    error: "",
  });
  const ask = useEffectEvent(load);

  useEffect(() => {
    if (question === null) return;
    let isWanted = true;
    const settle = (outcome: { value: Value } | { error: string }) => {
      if (isWanted) setLast(({ value }) => ({ question, value, error: "", ...outcome }));
    };
    ask(() => isWanted).then(
      (value) => settle({ value }),
      (error) => settle({ error: userFacingError(error) ?? "" }),
    );
    return () => {
      isWanted = false;
    };
  }, [question]);

  if (question === null) return { value: null, loading: false, error: null };
  const loading = last.question !== question;
  return { value: last.value, loading, error: (!loading && last.error) || null };
}
