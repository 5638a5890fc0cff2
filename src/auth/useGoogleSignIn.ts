import { useEffect, useRef, useState } from "react";
import { fetchGoogleSignInEnabled } from "#client/backend/signIn";
import { type GoogleAttempt, type GoogleSignInEvents, runGoogleSignIn } from "./googleSignIn";

/** Whether the server offers it, which is asked at each `meeting` with it, and the attempt that is waited for. */
export function useGoogleSignIn(serverUrl: string, meeting: string, events: GoogleSignInEvents) {
  const [enabled, setEnabled] = useState(false);
  const [waiting, setWaiting] = useState(false);
  const attempt = useRef<GoogleAttempt | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a server that was away may answer otherwise now
  useEffect(() => {
    let isWanted = true;
    fetchGoogleSignInEnabled(serverUrl).then(({ googleEnabled }) => isWanted && setEnabled(googleEnabled));
    return () => {
      isWanted = false;
    };
  }, [serverUrl, meeting]);
  useEffect(() => () => attempt.current?.stop(), []);

  return {
    enabled,
    waiting,
    start(): void {
      setWaiting(true);
      attempt.current = runGoogleSignIn(serverUrl, {
        onResult(result) {
          setWaiting(false);
          events.onResult(result);
        },
        onFailure(text) {
          setWaiting(false);
          events.onFailure(text);
        },
      });
    },
    cancel(): void {
      attempt.current?.cancel();
      setWaiting(false);
    },
  };
}
