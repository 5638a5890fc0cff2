import type { Ask } from "#client/backend/callServer";

export const TYPING_IDLE_MS = 3000;

/** Tells the others that the person types: once when a burst of keys begins, once when it is over. */
export function createTypingNotifier(ask: Ask) {
  let typingIn: string | null = null;
  let idle: ReturnType<typeof setTimeout> | undefined;
  /** One after the other, or a late "typing" would stay. A word that is lost costs only the hint. */
  let told = Promise.resolve();
  const tell = (id: string, typing: boolean) => {
    told = told
      .then(() => ask("POST /api/chat/channels/:id/typing", { id, body: { typing } }))
      .then(() => {})
      .catch(() => {});
  };

  function stopTyping(): void {
    clearTimeout(idle);
    if (typingIn) tell(typingIn, false);
    typingIn = null;
  }

  function notifyTyping(channelId: string): void {
    if (typingIn !== channelId) {
      stopTyping();
      typingIn = channelId;
      tell(channelId, true);
    }
    clearTimeout(idle);
    idle = setTimeout(stopTyping, TYPING_IDLE_MS);
  }

  return { notifyTyping, stopTyping };
}
