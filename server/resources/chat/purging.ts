import { setImmediate } from "node:timers/promises";
import type { Server } from "../../frame/server";
import { removeAttachments } from "./attachments";

const AT_ONCE = 200;

/**
 * A deleted channel is gone at once, and with it every way to its messages. These and their files are removed piece by
 * piece, so that nobody waits for thousands of them. What is left when the server ends goes after the next start.
 */
export function openPurging({ data, files, write, print, onStop }: Server): () => void {
  let isRunning = false;
  let isStopped = false;
  onStop(() => {
    isStopped = true;
  });

  function removeSome(channelId: string): void {
    const messages = data.chatMessages.list({ channelId }, { limit: AT_ONCE });
    for (const message of messages) {
      removeAttachments(files, message);
      data.chatMessages.remove({ id: message.id });
    }
    if (messages.length === AT_ONCE) return;
    for (const table of [data.chatPins, data.chatDeletions, data.chatPurges]) table.remove({ channelId });
  }

  async function removeAll(): Promise<void> {
    for (await setImmediate(); !isStopped; await setImmediate()) {
      const [next] = data.chatPurges.list({}, { limit: 1 });
      if (!next) return;
      write(() => removeSome(next.channelId), true);
    }
  }

  return () => {
    if (isRunning) return;
    isRunning = true;
    removeAll()
      .catch((error) => print(`The messages of a deleted channel could not be removed: ${error}`))
      .finally(() => {
        isRunning = false;
      });
  };
}
