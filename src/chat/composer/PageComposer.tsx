/*
 * Ties the message box of a channel or thread to the chat page. Text, attachments and the outgoing
 * queue are read from the composer's store, and changes go back through the composer's own
 * functions, so the component keeps no copy of the text. Mention candidates and the typing notice
 * come from the page, the height from the device. Sending is left to the caller's onSend.
 */
import type { ReactNode } from "react";
import { typingIndicatorText } from "#client/chat/liveState";
import { Alert, useStore } from "#kit";
import { truncatePreview } from "#lib/chat/previews";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatChannel } from "#lib/records/chat";
import { useChannelTypists } from "../liveHooks";
import { useChatPage } from "../page/chatPage";
import type { Composer } from "../page/composer";
import type { Outgoing } from "../page/written";
import { ChatComposer } from "./ChatComposer";
import { useResizableComposerHeight } from "./useResizableComposerHeight";

interface PageComposerProps {
  channel: ChatChannel;
  composer: Composer;
  placeholder: string;
  /**
   * The storage key of the height: boxes with different keys are resized independently of each
   * other.
   */
  heightKey: string;
  handleLabel: string;
  onSend(): void;
  opensByItself?: boolean;
  /** Under the box. */
  children?: ReactNode;
}

/** A file takes longer than what is said of it. */
const sentText = ({ text, attachments }: Outgoing) => attachments[0]?.fileName ?? text;

/**
 * Builds the notice from live ids and the page's member lookup, so it changes when somebody starts
 * typing and also when a profile arrives.
 */
function useTypingLabel(channelId: string): string {
  const { orgId, clientId, memberProfileLookup } = useChatPage();
  const people = useStore(memberProfileLookup);
  // The person's own id is dropped, or they would read that they themselves are typing.
  const others = useChannelTypists(orgId, channelId).filter((id) => id !== clientId);
  // An id without a known profile is passed on as its first eight characters, so that a typist who
  // is not loaded yet still counts.
  return typingIndicatorText(
    others.map((id) => chatDisplayName(people.get(id) ?? { clientId: id.slice(0, 8) })),
  );
}

/** The composer under the channel, or under its thread, with the handle that makes it taller. */
export function PageComposer({
  channel,
  composer,
  placeholder,
  heightKey,
  handleLabel,
  onSend,
  opensByItself,
  children,
}: PageComposerProps) {
  const page = useChatPage();
  // The sending label names the first outgoing message alone. With an empty queue `outgoing[0]` is
  // undefined, and so is the label.
  const { text, attachments, missingFiles = [], outgoing } = useStore(composer.content);
  const mentionCandidates = useStore(page.composerMentionCandidates);
  const typingLabel = useTypingLabel(channel.id);
  const { height, startResize } = useResizableComposerHeight(heightKey);
  return (
    <div className="shrink-0 pr-(--beside-composer) pb-4 pl-5">
      <hr
        aria-label={handleLabel}
        data-pointer-capture-handle
        onPointerDown={startResize}
        className="grid h-4 cursor-ns-resize touch-none place-items-center border-0 before:h-1 before:w-10 before:rounded-full before:bg-line hover:before:bg-faint"
      />
      {missingFiles.length > 0 && (
        <Alert tone="info" className="wrap-anywhere mb-2">
          Files don’t outlast a restart. Attach again what went with this message: {missingFiles.join(", ")}
        </Alert>
      )}
      <ChatComposer
        value={text}
        onChange={composer.changeText}
        onSend={onSend}
        placeholder={placeholder}
        disabled={!channel.canWrite}
        mentionCandidates={mentionCandidates}
        files={{
          pending: attachments,
          attach: composer.attachChatFiles,
          remove: composer.removePendingAttachment,
        }}
        inputMinHeight={height}
        opensByItself={opensByItself}
        onTypingActivity={page.notifyTyping}
        typingLabel={typingLabel}
        sendingLabel={outgoing[0] && `Sending “${truncatePreview(sentText(outgoing[0]))}”…`}
      />
      {children}
    </div>
  );
}
