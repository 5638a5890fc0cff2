import {
  type AuthResult,
  cancelGoogleSignIn,
  pollGoogleSignIn,
  startGoogleSignIn,
} from "#client/backend/signIn";
import { openExternalLink } from "#client/externalLinks";
import { apiErrorMessage } from "#lib/backend/errors";

export const GOOGLE_SIGN_IN_POLL_MS = 1500;
export const GOOGLE_SIGN_IN_TIMEOUT_MS = 300_000;

export interface GoogleSignInEvents {
  onResult(result: AuthResult): void;
  onFailure(text: string): void;
}

export interface GoogleAttempt {
  /** Stops asking, and tells the server that nobody waits any more. */
  cancel(): void;
  /** Stops asking. */
  stop(): void;
}

/**
 * One sign-in through the browser: the window opens Google's page and asks the server how it went. Once the attempt has
 * ended, an answer still on its way counts for nothing, so that a cancelled sign-in never signs anybody in.
 */
export function runGoogleSignIn(serverUrl: string, events: GoogleSignInEvents): GoogleAttempt {
  let hasEnded = false;
  let state = "";
  let poll: ReturnType<typeof setInterval> | undefined;
  let giveUp: ReturnType<typeof setTimeout> | undefined;

  function stop(): void {
    hasEnded = true;
    clearInterval(poll);
    clearTimeout(giveUp);
  }

  function endWith(tell: () => void): void {
    if (hasEnded) return;
    stop();
    tell();
  }

  function tellServer(): void {
    // The server forgets the attempt by itself before long.
    if (state) cancelGoogleSignIn(serverUrl, state).catch(() => {});
  }

  async function ask(): Promise<void> {
    try {
      const result = await pollGoogleSignIn(serverUrl, state);
      if (result) endWith(() => events.onResult(result));
    } catch (error) {
      endWith(() => events.onFailure(apiErrorMessage(error, "Google sign-in failed.")));
    }
  }

  async function begin(): Promise<void> {
    const started = await startGoogleSignIn(serverUrl);
    state = started.state;
    if (hasEnded) return tellServer();
    await openExternalLink(started.authUrl);
    if (hasEnded) return;
    poll = setInterval(ask, GOOGLE_SIGN_IN_POLL_MS);
    giveUp = setTimeout(
      () => endWith(() => events.onFailure("Google sign-in timed out. Try again.")),
      GOOGLE_SIGN_IN_TIMEOUT_MS,
    );
  }

  begin().catch((error) =>
    endWith(() => events.onFailure(apiErrorMessage(error, "Could not start Google sign-in."))),
  );

  return {
    stop,
    cancel() {
      stop();
      tellServer();
    },
  };
}
