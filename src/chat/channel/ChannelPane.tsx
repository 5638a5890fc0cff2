/*
 * Stacks the parts of one conversation: header, pinned messages, the members if wanted, messages,
 * an error line and the composer. All of them work on the page object from the context, so a
 * message sent below goes to the page and comes back through the conversation's store.
 */
import { isDirectMessageChannel } from "#client/chat/channels";
import { useStore } from "#kit";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatChannel, ChatMember } from "#lib/records/chat";
import { PageComposer } from "../composer/PageComposer";
import { CHAT_COMPOSER_HEIGHT_KEY } from "../device/composerHeight";
import { MessageList } from "../messages/MessageList";
import { PinnedMessagesBar } from "../messages/PinnedMessagesBar";
import { useChatPage } from "../page/chatPage";
import { peerOf } from "../people";
import { ChatChannelHeader } from "./ChatChannelHeader";
import { ChatChannelIntro } from "./ChatChannelIntro";
import { ErrorLine } from "./ErrorLine";
import { MembersDrawer } from "./MembersDrawer";

function placeholderFor(channel: ChatChannel, everybody: readonly ChatMember[]): string {
  // Comes first, so a read-only direct message tells this too and not the other person's name.
  if (!channel.canWrite) return "You have read-only access in this channel";
  // A channel called "design" gives "Message #design"; a direct message takes the name of the
  // other person, who is looked up in `everybody`.
  return `Message ${isDirectMessageChannel(channel) ? chatDisplayName(peerOf(channel, everybody)) : `#${channel.name}`}`;
}

/**
 * Reads the messages here, so that the pane around it needs only the pins from the conversation.
 */
function Messages({ channel }: { channel: ChatChannel }) {
  const messages = useStore(useChatPage().conversation, (conversation) => conversation.messages);
  return (
    <MessageList messages={messages}>
      <ChatChannelIntro channel={channel} />
    </MessageList>
  );
}

/** The selected conversation, from its name down to its composer. */
export function ChannelPane({ channel }: { channel: ChatChannel }) {
  const page = useChatPage();
  const pins = useStore(page.conversation, (conversation) => conversation.pins);
  const showMembers = useStore(page.view, (view) => view.showMembers);
  const isSubstitute = useStore(page.view, (view) => view.isSubstitute);
  const everybody = useStore(page.mentionCandidates);
  // The bar of pins is keyed by their number: one pin more or less mounts it anew and resets its
  // local state, while a swap that leaves the number equal does not.
  return (
    <>
      <ChatChannelHeader channel={channel} />
      <PinnedMessagesBar key={pins.length} pins={pins} onJumpToMessage={page.jumpToMessage} />
      {showMembers && <MembersDrawer channel={channel} />}
      <Messages channel={channel} />
      <ErrorLine />
      <PageComposer
        channel={channel}
        composer={page.channelComposer}
        placeholder={placeholderFor(channel, everybody)}
        heightKey={CHAT_COMPOSER_HEIGHT_KEY}
        handleLabel="Resize message composer"
        onSend={page.sendChannelMessage}
        opensByItself={isSubstitute}
      />
    </>
  );
}
