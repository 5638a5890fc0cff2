/*
 * Shows the organization's people as a grid of cards that can be searched, where a click opens a
 * direct message. The people and the general permission to write come from the page's directory
 * store, the manager from its group store and who is online from the presence hook. The search
 * text is the component's own state, so it is gone once the view is left.
 */
import { SearchX } from "lucide-react";
import { useState } from "react";
import { Chip, Clipped, classNames, EmptyState, SearchField, useStore } from "#kit";
import { chatDisplayName } from "#lib/people/displayNames";
import { useChatPresence } from "../liveHooks";
import { useChatPage } from "../page/chatPage";
import { memberSubtitle, presenceStatus, searchPeople } from "../people";
import { ChatAvatar, PresenceDot } from "../pieces";
import { SideView } from "./SideView";

export function ChatPeopleDirectory() {
  const page = useChatPage();
  const { mentionCandidates, canDirectMessage } = useStore(page.directory);
  const { managerClientId } = useStore(page.group);
  // The card with this client id gets a ring, as long as the search does not hide it.
  const highlightedClientId = useStore(page.view, (view) => view.highlightedClientId);
  const { isMemberOnline } = useChatPresence(page.orgId);
  const [search, setSearch] = useState("");
  // Worked out on each render from the stored people and the search text, so there is no second
  // list to keep in step.
  const people = searchPeople(mentionCandidates, search, page.clientId);
  return (
    <SideView
      title="People"
      subtitle={`${people.length} people in your organization`}
      control={
        <SearchField
          label="Search people"
          placeholder="Search by name or email"
          value={search}
          onChange={setSearch}
          className="w-72 max-w-full"
        />
      }
    >
      <div className="px-5 pt-4">
        <Chip tone="accent">All</Chip>
      </div>
      {people.length === 0 && <EmptyState icon={<SearchX />} title="No people match your search." />}
      <div className="grid grid-cols-[repeat(auto-fill,minmax(240px,1fr))] gap-3 px-5 py-4">
        {people.map((person) => {
          // The own card cannot be clicked, and its dot counts as online whatever the presence
          // data says.
          const isOwn = person.clientId === page.clientId;
          // The directory's flag blocks writing to everyone, the person's flag just to that one. A
          // missing flag on the person does not block: with true in the directory and undefined on
          // the person, the card is enabled.
          return (
            <button
              key={person.clientId}
              type="button"
              disabled={isOwn || !canDirectMessage || person.canDirectMessage === false}
              onClick={() => page.openDirectMessageWith(person)}
              className={classNames(
                "flex items-center gap-3 rounded-[12px] bg-surface p-3.5 text-left enabled:hover:bg-hover disabled:bg-surface/45 disabled:text-muted",
                person.clientId === highlightedClientId && "ring-2 ring-accent",
              )}
            >
              <ChatAvatar person={person} size="md" />
              <span className="min-w-0">
                <span className="flex items-center gap-2">
                  <Clipped className="font-semibold">
                    {chatDisplayName(person)}
                    {isOwn && " (you)"}
                  </Clipped>
                  <PresenceDot status={presenceStatus(isOwn || isMemberOnline(person.clientId))} />
                </span>
                <Clipped className="text-faint text-xs">{memberSubtitle(person, managerClientId)}</Clipped>
              </span>
            </button>
          );
        })}
      </div>
    </SideView>
  );
}
