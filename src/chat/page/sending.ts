/** Writing in the channel and in its open thread. Nothing is shown before the server has it. */
import { dataIn, returned } from "../../client/chat/envelope";
import { createHub } from "../../client/hub";
import type { NewChatMessage } from "../../lib/records/chat";
import { createStore, derive, onChange, together } from "../../lib/store";
import { createTypingNotifier } from "../sync/typing";
import type { PageState } from "./chatPageState";
import { createComposer } from "./composer";
import type { OpenConversation } from "./conversation";
import { createDrafts } from "./drafts";

export function createSending(state: PageState, { apply, openThreadId, showEnd }: OpenConversation) {
  const { sync, view, selectedChannelId, selectedChannel, attemptBusy } = state;
  const channelComposer = createComposer(state, selectedChannelId);
  const threadComposer = createComposer(state, openThreadId);
  const drafts = createDrafts(state);
  const alsoSendToChannel = createStore(true);
  const typing = createTypingNotifier(sync.ask);
  /** Tells which list has just got a message of the person's own. */
  const sent = createHub<"channel" | "thread">();

  const writableChannelId = derive([selectedChannel, view], (channel, { sidebarView }) =>
    channel?.canWrite && sidebarView === "channels" ? channel.id : null,
  );

  async function post(channelId: string, message: NewChatMessage): Promise<void> {
    typing.stopTyping();
    const address = "POST /api/chat/channels/:id/messages";
    const posted = await dataIn(sync.ask(address, { id: channelId, body: message }));
    apply({
      op: "chat.message",
      channelId,
      message: returned(posted.message, "Message was not returned by the server."),
    });
    if (selectedChannelId.get() !== channelId) return;
    if (!message.threadParentId) await showEnd();
    sent.publish(message.threadParentId ? "thread" : "channel");
  }

  function moveToTop(channelId: string): void {
    if (sync.directory.get().channels[0]?.id === channelId) return;
    sync.changeChannels((channels) =>
      channels.toSorted((a, b) => Number(b.id === channelId) - Number(a.id === channelId)),
    );
  }

  /** Both answer whether the message was sent. */
  async function sendChannelMessage(): Promise<boolean> {
    const channelId = selectedChannelId.get();
    const composed = channelComposer.content.get();
    const message = channelId && !view.get().isBusy && channelComposer.toMessage();
    if (!message) return false;
    // With its key: when the window goes before the answer comes, the same message is not posted twice.
    drafts.saveDraft(channelId);
    return attemptBusy(async () => {
      await post(channelId, message);
      channelComposer.clearSent(channelId, composed);
      drafts.saveDraft(channelId);
      moveToTop(channelId);
    });
  }

  async function sendThreadReply(): Promise<boolean> {
    const [channelId, threadParentId] = [selectedChannelId.get(), openThreadId.get()];
    const composed = threadComposer.content.get();
    const message = channelId && threadParentId && !view.get().isBusy && threadComposer.toMessage();
    if (!message) return false;
    const isCopied = alsoSendToChannel.get();
    return attemptBusy(async () => {
      await post(channelId, { ...message, threadParentId });
      if (isCopied) await post(channelId, { ...message, idempotencyKey: `${message.idempotencyKey}:copy` });
      threadComposer.clearSent(threadParentId, composed);
      moveToTop(channelId);
    });
  }

  return {
    channelComposer,
    threadComposer,
    drafts: drafts.drafts,
    removeDraft: drafts.removeDraft,
    alsoSendToChannel,
    sendChannelMessage,
    sendThreadReply,
    subscribeSent: sent.subscribe,

    notifyTyping(): void {
      const channelId = writableChannelId.get();
      if (channelId) typing.notifyTyping(channelId);
    },

    follow: () =>
      together(drafts.follow(), onChange(writableChannelId, typing.stopTyping), typing.stopTyping),
  };
}
