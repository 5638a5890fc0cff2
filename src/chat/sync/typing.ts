import { setChatTyping } from "../../lib/chat/client";

export const TYPING_IDLE_MS = 3000;

/** Tells the others that the person types: once when a burst of keys begins, once when it is over. */
export function createTypingNotifier() {
  let typingIn: string | null = null;
  let idle: ReturnType<typeof setTimeout> | undefined;
  /** One after the other, or a late "typing" would stay. A word that is lost costs only the hint. */
  let told = Promise.resolve();
  const tell = (channelId: string, isTyping: boolean) => {
    told = told.then(() => setChatTyping(channelId, isTyping)).catch(() => {});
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
