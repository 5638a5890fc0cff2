/*
 * Draws the opening block of a channel's history. In a direct message whose other member is found
 * among the mention candidates it shows that person's avatar, name, presence and subtitle, with a
 * button to their profile. In any other case it falls back to one plain sentence. Both forms end
 * with the read-only note when the channel is open as an observer.
 */
import { isDirectMessageChannel } from "#client/chat/channels";
import { LinkButton, useStore } from "#kit";
import { mentionHandle } from "#lib/chat/mentions";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatChannel } from "#lib/records/chat";
import { useChatPresence } from "../liveHooks";
import { useChatPage } from "../page/chatPage";
import { memberSubtitle, presenceStatus } from "../people";
import { ChatAvatar, PresenceDot } from "../pieces";

/**
 * The leading space lets callers append the note straight after a full stop; without an observer
 * nothing is added.
 */
const observerNote = ({ observer }: ChatChannel) =>
  observer ? " You are viewing as owner (read-only)." : "";

function channelIntroText(channel: ChatChannel): string {
  const kind = channel.visibility === "restricted" ? "a private channel" : "the channel";
  return `This is the beginning of ${isDirectMessageChannel(channel) ? "your direct message history" : kind}.${observerNote(channel)}`;
}

export function ChatChannelIntro({ channel }: { channel: ChatChannel }) {
  const page = useChatPage();
  const everybody = useStore(page.mentionCandidates);
  const { managerClientId } = useStore(page.group);
  const { isMemberOnline } = useChatPresence(page.orgId);
  // False for a channel that is no direct message, undefined when the peer is not among the
  // candidates; the test below treats both alike.
  const peer =
    isDirectMessageChannel(channel) && everybody.find(({ clientId }) => clientId === channel.dmPeerClientId);
  if (!peer) return <p className="px-5 pt-6 pb-2 text-faint">{channelIntroText(channel)}</p>;
  return (
    <div className="px-5 pt-6 pb-3">
      <div className="flex items-center gap-3">
        <ChatAvatar person={peer} size="md" />
        <div className="min-w-0">
          <p className="flex items-center gap-2 font-semibold text-m">
            <span className="truncate">{chatDisplayName(peer)}</span>
            <PresenceDot status={presenceStatus(isMemberOnline(peer.clientId))} />
          </p>
          <p className="text-faint text-xs">{memberSubtitle(peer, managerClientId)}</p>
        </div>
      </div>
      <p className="mt-3 text-muted">
        This conversation is just between <span className="chat-mention">@{mentionHandle(peer)}</span> and
        you.{" "}
        <LinkButton onClick={() => page.viewPeerProfile(peer.clientId)}>Check out their profile</LinkButton>{" "}
        to learn more about them.{observerNote(channel)}
      </p>
    </div>
  );
}
