import { useEffect, useEffectEvent, useState } from "react";
import { userFacingError } from "#lib/backend/errors";

interface Question<Value> {
  /** What is asked; null asks nothing. An answer counts only while it is the same. */
  about: string | null;
  ask: (isWanted: () => boolean) => Promise<Value>;
  /** Why there is no answer, where the server gives no reason. */
  failure?: string;
  /** For what is still being typed. */
  waitMs?: number;
  /** Tells that the server is back: what has failed is then asked again. */
  onReturn?: (listener: () => void) => () => void;
}

interface Answer<Value> {
  /** To what is asked now. */
  value: Value | null;
  /** The last that came, also while the next is awaited and after that has failed. */
  last: Value | null;
  isLoading: boolean;
  error: string | null;
  askAgain: () => void;
}

/** The server's answer to what is asked now. One that comes late, for something else, is dropped. */
export function useAnswer<Value>(question: Question<Value>): Answer<Value> {
  const { about, ask, failure, waitMs = 0, onReturn } = question;
  const [attempt, setAttempt] = useState(0);
  const asked = about === null ? null : `${attempt} ${about}`;
  const [reply, setReply] = useState({ to: null as string | null, last: null as Value | null, error: "" });
  const start = useEffectEvent(ask);
  const explain = useEffectEvent((error: unknown) => userFacingError(error, failure) || failure || "");

  useEffect(() => {
    if (asked === null) return;
    let isWanted = true;
    const settle = (outcome: { last: Value } | { error: string }) => {
      if (isWanted) setReply(({ last }) => ({ to: asked, last, error: "", ...outcome }));
    };
    const timer = setTimeout(() => {
      start(() => isWanted).then(
        (last) => settle({ last }),
        (error) => settle({ error: explain(error) }),
      );
    }, waitMs);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [asked, waitMs]);

  const isLoading = asked !== null && reply.to !== asked;
  const error = (!isLoading && reply.error) || null;
  const askAgain = () => setAttempt((attempts) => attempts + 1);
  const recover = useEffectEvent(() => error && askAgain());
  useEffect(() => onReturn?.(() => recover()), [onReturn]);
  return { value: isLoading || error ? null : reply.last, last: reply.last, isLoading, error, askAgain };
}
