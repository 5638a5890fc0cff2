/*
 * Shows whose or which conversation is open, and what can be done with it. A direct message gets a
 * presence dot for the other person; a channel gets its mark, a button that toggles the members
 * drawer and, for those with the right, a menu to delete it. The drawer's state and the deletion
 * belong to the page; this only reads the stores and passes the presses on.
 */
import { Ellipsis, Trash2 } from "lucide-react";
import { isDirectMessageChannel } from "#client/chat/channels";
import { Button, Clipped, IconButton, Menu, useStore } from "#kit";
import type { ChatChannel } from "#lib/records/chat";
import { useChatPresence } from "../liveHooks";
import { useChatPage } from "../page/chatPage";
import { channelDescription, presenceStatus } from "../people";
import { ChannelMark, ChatAvatar, PresenceDot } from "../pieces";

/**
 * The full number stands beside the faces: of 12 members three are drawn, followed by "12".
 */
const FACES = 3;

export function ChatChannelHeader({ channel }: { channel: ChatChannel }) {
  const page = useChatPage();
  // While this is empty the members button is left out, so it never reads "0".
  const people = useStore(page.channelPeople);
  const showMembers = useStore(page.view, (view) => view.showMembers);
  // The right alone is not enough: a direct message offers no deletion even to those who have it.
  const { canDelete } = useStore(page.rights);
  // Asked about the other person only when the channel names one by `dmPeerClientId`; without it
  // there is no dot.
  const { isMemberOnline } = useChatPresence(page.orgId);
  const isDirect = isDirectMessageChannel(channel);
  // When it is empty the second line is left out altogether. For a channel it is indented, to
  // stand under the name and not under the mark.
  const description = channelDescription(channel);
  return (
    <header className="flex h-15 shrink-0 items-center gap-2 border-line border-b pr-3 pl-5">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-1.5">
          {!isDirect && <ChannelMark visibility={channel.visibility} />}
          <h2 className="min-w-0 font-semibold text-m">
            <Clipped>{channel.name}</Clipped>
          </h2>
          {isDirect && channel.dmPeerClientId && (
            <PresenceDot status={presenceStatus(isMemberOnline(channel.dmPeerClientId))} />
          )}
        </div>
        {description && (
          <Clipped className={isDirect ? "text-faint text-xs" : "ml-5.5 text-faint text-xs"}>
            {description}
          </Clipped>
        )}
      </div>
      {!isDirect && people.length > 0 && (
        <Button
          kind={showMembers ? "selected" : "plain"}
          aria-label={`${people.length} members in channel`}
          aria-pressed={showMembers}
          onClick={page.toggleMembersDrawer}
          className="pr-3! pl-1.5!"
        >
          <span className="flex">
            {people.slice(0, FACES).map((person) => (
              <ChatAvatar key={person.clientId} person={person} />
            ))}
          </span>
          {people.length}
        </Button>
      )}
      {canDelete && !isDirect && (
        <Menu
          label="Channel options"
          placement="bottom-end"
          trigger={<IconButton label="Channel options" icon={<Ellipsis />} />}
          entries={[
            { label: "Delete channel", icon: <Trash2 />, danger: true, onSelect: page.deleteSelectedChannel },
          ]}
        />
      )}
    </header>
  );
}
