/**
 * Writing in the channel and in its open thread. Nothing is shown before the server has it, but the composer is free at
 * once: who writes quickly over a slow line writes one message after the other.
 */
import { sendAcrossBreaks } from "#client/backend/retry";
import { getAuthSession } from "#client/backend/session";
import { isDirectMessageChannel } from "#client/chat/channels";
import { dataIn, returned } from "#client/chat/envelope";
import { signalServerAnswers } from "#client/chat/liveState";
import { createHub } from "#client/hub";
import { publishToast } from "#client/ui/toastBus";
import type { NewChatMessage } from "#lib/records/chat";
import { createStore, derive, onChange, together } from "#lib/store";
import { conversationLabel } from "../people";
import { createTypingNotifier } from "../sync/typing";
import type { PageState } from "./chatPageState";
import { createComposer } from "./composer";
import type { OpenConversation } from "./conversation";
import { createDrafts } from "./drafts";
import { changeWritten, type Outgoing, unsent, writtenAt } from "./written";

export function createSending(
  state: PageState,
  { make, openThreadId, showEnd, subscribeApplied }: OpenConversation,
) {
  const { sync, written, view, selectedChannelId, selectedChannel, attempt, showError } = state;
  const channelComposer = createComposer(state, selectedChannelId);
  const threadComposer = createComposer(state, openThreadId);
  const drafts = createDrafts(state, selectedChannelId);
  const replyDrafts = createDrafts(state, openThreadId, { inThreads: true });
  const alsoSendToChannel = createStore(true);
  const typing = createTypingNotifier(sync.ask);
  let isShown = false;
  /** Tells which list has just got a message of the person's own. */
  const sent = createHub<"channel" | "thread">();

  const writableChannelId = derive([selectedChannel, view], (channel, { sidebarView }) =>
    channel?.canWrite && sidebarView === "channels" ? channel.id : null,
  );

  /** Answers whether the server has put a copy into the channel, too. */
  async function post(channelId: string, message: NewChatMessage): Promise<boolean> {
    let isCopied = false;
    await make(async () => {
      const address = "POST /api/chat/channels/:id/messages";
      const ask = () => dataIn(sync.ask(address, { id: channelId, body: message }));
      const posted = await sendAcrossBreaks(ask, { hasFile: message.attachments.length > 0 });
      isCopied = posted.isCopied ?? false;
      const answered = returned(posted.message, "Message was not returned by the server.");
      return { op: "chat.message", channelId, message: answered };
    });
    signalServerAnswers();
    if (selectedChannelId.get() !== channelId) return isCopied;
    if (!message.threadParentId) await showEnd();
    sent.publish(message.threadParentId ? "thread" : "channel");
    return isCopied;
  }

  function moveToTop(channelId: string): void {
    if (sync.directory.get().channels[0]?.id === channelId) return;
    sync.changeChannels((channels) =>
      channels.toSorted((a, b) => Number(b.id === channelId) - Number(a.id === channelId)),
    );
  }

  const toMessage = ({ text, attachments, key }: Outgoing): NewChatMessage => ({
    body: text.trim(),
    attachments: attachments.map(({ previewUrl: _, ...file }) => file),
    idempotencyKey: key,
  });

  /**
   * Sends what has left the composer of a place, in its order. When one fails, those behind it come back with it. Answers
   * whether nothing came back; whoever adds others (`added` tells how many) meanwhile need not wait.
   */
  async function sendFrom(
    place: string,
    added: number,
    { saveDraft }: typeof drafts,
    send: (next: Outgoing) => Promise<void>,
  ): Promise<boolean> {
    typing.stopTyping();
    // With its key: when the window goes before the answer comes, the same message is not posted twice.
    saveDraft(place);
    const outgoing = () => writtenAt(written.get(), place).outgoing;
    if (outgoing().length > added) return true;
    const isSent = await attempt(async () => {
      for (let next = outgoing()[0]; next; next = outgoing()[0]) {
        // Without those that have arrived: the window may go before the next answer, too.
        saveDraft(place);
        await send(next);
        // Somebody else may have signed in since.
        if (outgoing()[0] !== next) return;
        changeWritten(written, place, ({ outgoing }) => ({ outgoing: outgoing.slice(1) }));
      }
    });
    if (outgoing().length > 0)
      changeWritten(written, place, (composed) => ({ ...unsent(composed), outgoing: [] }));
    if (isSent) saveDraft(place);
    return isSent;
  }

  /** Whoever has left the chat doesn't see its error line. */
  function tellElsewhere(channelId: string): void {
    if (isShown || getAuthSession()?.clientId !== sync.clientId) return;
    const { channels } = sync.directory.get();
    const isDirect = isDirectMessageChannel(channels.find(({ id }) => id === channelId));
    const where = `${isDirect ? "to" : "in"} ${conversationLabel(channels, channelId)}`;
    publishToast({ message: `Your message ${where} was not sent.`, variant: "error" });
  }

  async function sendChannelMessage(): Promise<boolean> {
    const channelId = selectedChannelId.get();
    const added = channelId ? channelComposer.letGo() : 0;
    if (!channelId || !added) return false;
    const isSent = await sendFrom(channelId, added, drafts, async (next) => {
      await post(channelId, toMessage(next));
      moveToTop(channelId);
    });
    if (!isSent) tellElsewhere(channelId);
    return isSent;
  }

  async function sendThreadReply(): Promise<boolean> {
    const [channelId, threadParentId] = [selectedChannelId.get(), openThreadId.get()];
    if (!channelId || !threadParentId) return false;
    const added = threadComposer.letGo(alsoSendToChannel.get());
    if (!added) return false;
    const isSent = await sendFrom(threadParentId, added, replyDrafts, async (next) => {
      const message = toMessage(next);
      const alsoIn = next.isCopied ? channelId : undefined;
      const isCopied = await post(channelId, { ...message, threadParentId, alsoIn });
      if (next.isCopied) {
        // What is there by now is only asked for, and its files need not go up again.
        const attachments = isCopied ? [] : message.attachments;
        const copy = { ...message, attachments, alsoIn: threadParentId, idempotencyKey: `${next.key}:copy` };
        await post(channelId, copy);
      }
      moveToTop(channelId);
    });
    if (!isSent) tellElsewhere(channelId);
    return isSent;
  }

  /** Somebody has deleted the message that was being edited, or answered. */
  function keepText(place: "channel" | "thread", text: string): void {
    const composer = place === "channel" ? channelComposer : threadComposer;
    composer.changeText([composer.content.get().text, text].filter(Boolean).join("\n\n"));
    showError("That message was deleted meanwhile. What you were writing is in the box below.");
  }

  /** A thread closes with its message. */
  function keepReply(threadParentId: string): void {
    const { text } = writtenAt(written.get(), threadParentId);
    if (!text.trim()) return;
    keepText("channel", text);
    replyDrafts.removeDraft(threadParentId);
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
    keepText,

    notifyTyping(): void {
      const channelId = writableChannelId.get();
      if (channelId) typing.notifyTyping(channelId);
    },

    follow() {
      isShown = true;
      return together(
        drafts.follow(),
        replyDrafts.follow(),
        subscribeApplied((change) => change.op === "chat.message.deleted" && keepReply(change.messageId)),
        onChange(writableChannelId, typing.stopTyping),
        typing.stopTyping,
        () => {
          isShown = false;
        },
      );
    },
  };
}
