import {
  deleteChatMessage,
  pinChatMessage,
  toggleChatReaction,
  unpinChatMessage,
  updateChatMessage,
} from "../../lib/chat/client";
import type { ChatMessage } from "../../lib/records/chat";
import type { OpenConversation } from "./conversation";
import type { PageState } from "./state";

/** What can be done with a message that stands. Most answer whether it worked. */
export function createMessageActions(
  { attempt, attemptBusy, askPerson }: PageState,
  { apply }: OpenConversation,
) {
  return {
    editMessage: ({ id, channelId }: ChatMessage, body: string) =>
      attemptBusy(async () =>
        apply({ op: "chat.message.updated", channelId, message: await updateChatMessage(id, body) }),
      ),

    confirmDeletion: ({ threadReplyCount }: ChatMessage) =>
      askPerson({
        title: "Delete this message?",
        text: threadReplyCount
          ? "It is deleted for everyone, with its replies."
          : "It is deleted for everyone.",
        confirmLabel: "Delete",
        danger: true,
      }),

    deleteMessage: ({ id, channelId }: ChatMessage) =>
      attemptBusy(async () => {
        await deleteChatMessage(id);
        apply({ op: "chat.message.deleted", channelId, messageId: id });
      }),

    pinMessage: ({ id, channelId }: ChatMessage) =>
      attempt(async () =>
        apply({ op: "chat.message.pinned", channelId, pin: await pinChatMessage(channelId, id) }),
      ),

    unpinMessage: ({ id, channelId }: ChatMessage) =>
      attempt(async () => {
        await unpinChatMessage(channelId, id);
        apply({ op: "chat.message.unpinned", channelId, messageId: id });
      }),

    async toggleReaction({ id, channelId }: ChatMessage, emoji: string): Promise<void> {
      try {
        const { reactions = [] } = await toggleChatReaction(id, emoji);
        apply({ op: "chat.reaction.updated", channelId, messageId: id, reactions });
      } catch {
        // That the reaction does not appear says enough.
      }
    },
  };
}
