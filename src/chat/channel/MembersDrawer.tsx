/*
 * Lists the people of a channel in a strip that scrolls, and lets those with the right change who
 * belongs. Members come from page.channelPeople; the people who can be added are worked out here
 * from the mention candidates. Adding and removing go through the page, and the lists follow its
 * stores.
 */
import { X } from "lucide-react";
import { useStore } from "#kit";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatChannel } from "#lib/records/chat";
import { useChatPage } from "../page/chatPage";
import { ChatAvatar } from "../pieces";

export function MembersDrawer({ channel }: { channel: ChatChannel }) {
  const page = useChatPage();
  const people = useStore(page.channelPeople);
  const everybody = useStore(page.mentionCandidates);
  const isBusy = useStore(page.view, (view) => view.isBusy);
  // The hook has to stand first: behind the visibility test it would be skipped for some channels,
  // and React needs the same hooks in each render. Only private channels have members to manage
  // here.
  const canManage = useStore(page.rights).canUpdate && channel.visibility === "restricted";
  const title = `People in this channel (${people.length})`;
  // Empty without the right to manage, so no add buttons appear. Otherwise it is everybody except
  // the person themselves and the present members: of a, b, c and d, with a viewing and b a
  // member, c and d remain.
  const invitable = everybody.filter(
    ({ clientId }) =>
      canManage && clientId !== page.clientId && !people.some((member) => member.clientId === clientId),
  );
  return (
    <section
      aria-label={title}
      className="max-h-56 shrink-0 animate-drop overflow-y-auto border-line border-b px-5 py-3"
    >
      <h3 className="mb-2 font-[560] text-faint text-xs">{title}</h3>
      <ul className="flex flex-wrap gap-2">
        {people.map((person) => (
          <li
            key={person.clientId}
            className="flex h-9 items-center gap-1.5 rounded-m bg-surface pr-2.5 pl-1"
          >
            <ChatAvatar person={person} />
            {chatDisplayName(person)}
            {canManage && person.clientId !== page.clientId && (
              <button
                type="button"
                aria-label={`Remove ${chatDisplayName(person)} from channel`}
                disabled={isBusy}
                onClick={() => page.removeChannelMember(person)}
                className="-mr-1 grid size-6 place-items-center rounded-s text-faint enabled:hover:bg-hover enabled:hover:text-danger"
              >
                <X className="size-3.5!" />
              </button>
            )}
          </li>
        ))}
        {invitable.map((person) => (
          <li key={person.clientId}>
            <button
              type="button"
              onClick={() => page.addChannelMember(person.clientId)}
              className="h-9 rounded-m border border-edge border-dashed px-3 text-muted hover:bg-surface hover:text-text"
            >
              {`+ ${chatDisplayName(person)}`}
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
