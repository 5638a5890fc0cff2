/*
 * Asks the server to change a posted message, then turns the answer into a change for the open
 * conversation. Editing, pinning, unpinning and reacting give `make` a function that returns this
 * change, while deletion calls `apply` itself. In each case the request is awaited first, so a
 * failed one leaves no change behind. Confirming is a separate step that the caller must take
 * before `deleteMessage`, which doesn't ask.
 */
import { downloadFile } from "#client/backend/callServer";
import { dataIn, returned } from "#client/chat/envelope";
import type { ChatMessage } from "#lib/records/chat";
import type { PageState } from "./chatPageState";
import type { OpenConversation } from "./conversation";

/** What can be done with a message that stands. Most answer whether it worked. */
export function createMessageActions(
  { sync, sendEdit, attempt, attemptBusy, askPerson }: PageState,
  { apply, make }: OpenConversation,
) {
  const { ask } = sync;
  return {
    /** `before` is the text as it was when the editing began. */
    editMessage: ({ id, channelId }: ChatMessage, before: string, body: string) =>
      attemptBusy(() =>
        make(async () => {
          // `sendEdit` supplies `replace`, which goes out with the new text and the one the
          // editing started from.
          const edited = await sendEdit((replace) =>
            dataIn(
              ask("PATCH /api/chat/messages/:id", { id, body: { body, base: { body: before }, replace } }),
            ),
          );
          const message = returned(edited.message, "Updated message was not returned by the server.");
          return { op: "chat.message.updated", channelId, message };
        }),
      ),

    // Only asks. A count of 0 or none gives the short text, 3 the one that mentions replies.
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
        await ask("DELETE /api/chat/messages/:id", { id });
        // Reached only when the request has succeeded; until then the message stays in the list.
        apply({ op: "chat.message.deleted", channelId, messageId: id });
      }),

    pinMessage: ({ id, channelId }: ChatMessage) =>
      attempt(() =>
        make(async () => {
          const address = "POST /api/chat/channels/:id/pins/:messageId";
          const pinned = await dataIn(ask(address, { id: channelId, messageId: id, body: {} }));
          const pin = returned(pinned.pin, "Pinned message was not returned by the server.");
          return { op: "chat.message.pinned", channelId, pin };
        }),
      ),

    unpinMessage: ({ id, channelId }: ChatMessage) =>
      attempt(() =>
        make(async () => {
          await ask("DELETE /api/chat/channels/:id/pins/:messageId", { id: channelId, messageId: id });
          // Nothing from the answer is needed here: the two ids say which pin goes.
          return { op: "chat.message.unpinned", channelId, messageId: id };
        }),
      ),

    async downloadAttachment(assetId: string): Promise<Blob> {
      // Not wrapped in `attempt`, so a failed download rejects and the caller has to deal with it.
      const { arrayBuffer, mimeType } = await downloadFile(sync, "GET /api/chat/attachments/:assetId", {
        assetId,
      });
      return new Blob([arrayBuffer], { type: mimeType });
    },

    async toggleReaction({ id, channelId }: ChatMessage, emoji: string): Promise<void> {
      try {
        await make(async () => {
          const address = "POST /api/chat/messages/:id/reactions";
          // The answer's list goes into the change as it is, not just the one emoji; a missing
          // list counts as no reactions.
          const { reactions = [] } = await dataIn(ask(address, { id, body: { emoji } }));
          return { op: "chat.reaction.updated", channelId, messageId: id, reactions };
        });
      } catch {
        // That the reaction does not appear says enough.
      }
    },
  };
}
