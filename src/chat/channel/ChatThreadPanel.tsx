/*
 * Shows one thread beside its channel: the parent message, a divider, the replies and a composer
 * for the next reply. Everything drawn comes from the page's conversation store, so the panel is
 * open exactly while that store holds a thread parent, and its close button calls showThread with
 * null. The composer gets its own state, height key and send function, apart from any other
 * composer on the page.
 */
import { X } from "lucide-react";
import { CheckboxControl, IconButton, SidePanel, useStore } from "#kit";
import type { ChatChannel } from "#lib/records/chat";
import { PageComposer } from "../composer/PageComposer";
import { CHAT_THREAD_COMPOSER_HEIGHT_KEY } from "../device/composerHeight";
import { ChatMessageItem } from "../messages/ChatMessageItem";
import { MessageList } from "../messages/MessageList";
import { useChatPage } from "../page/chatPage";
import { conversationLabel } from "../people";
import { ErrorLine } from "./ErrorLine";

function AlsoSendToChannel({ channel }: { channel: ChatChannel }) {
  const page = useChatPage();
  // The choice lives in a page store and not in this component, so it outlasts the check box.
  const isOn = useStore(page.alsoSendToChannel);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box is the control
    <label
      data-tooltip="Also post this thread reply in the main channel feed"
      className="mt-2.5 flex w-fit max-w-full items-center gap-2 text-muted"
    >
      <CheckboxControl
        checked={isOn}
        onChange={page.alsoSendToChannel.set}
        disabled={!channel.canWrite}
        ariaLabel={`Also send to ${channel.name}`}
      />
      <span className="truncate">Also send to {conversationLabel([channel], channel.id)}</span>
    </label>
  );
}

/** Beside the conversation; in a narrow window over it. */
export function ChatThreadPanel({ channel }: { channel: ChatChannel }) {
  const page = useChatPage();
  const parent = useStore(page.conversation, (conversation) => conversation.threadParent);
  const replies = useStore(page.conversation, (conversation) => conversation.threadReplies);
  // This return has to stay below the hooks: React needs the same hooks to run whether or not a
  // thread is open.
  if (!parent) return null;
  // Keyed by the parent's id, so going from one thread to another builds the panel anew and no
  // local state is carried over. The error line is for windows under 900px, where the panel covers
  // the conversation. A channel without a name gets no check box for the main feed.
  return (
    <SidePanel
      key={parent.id}
      aria-label="Thread"
      className="flex w-[min(440px,48%)] shrink-0 animate-appear flex-col border-line border-l bg-panel max-[900px]:absolute max-[900px]:inset-0 max-[900px]:z-20 max-[900px]:w-auto max-[900px]:border-l-0"
    >
      <header className="flex h-15 shrink-0 items-center justify-between border-line border-b pr-3 pl-5">
        <h2 className="font-semibold text-m">Thread</h2>
        <IconButton label="Close thread" icon={<X />} onClick={() => page.showThread(null)} />
      </header>
      <MessageList messages={replies} parent={parent}>
        <ChatMessageItem message={parent} showHeader place="thread" />
        <hr className="mx-5 my-2 border-line" />
      </MessageList>
      <ErrorLine className="min-[900px]:hidden" />
      <PageComposer
        channel={channel}
        composer={page.threadComposer}
        placeholder="Reply…"
        heightKey={CHAT_THREAD_COMPOSER_HEIGHT_KEY}
        handleLabel="Resize thread reply composer"
        onSend={page.sendThreadReply}
      >
        {channel.name && <AlsoSendToChannel channel={channel} />}
      </PageComposer>
    </SidePanel>
  );
}
