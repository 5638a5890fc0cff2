/*
 * Renders the column of groups to pick from: notices on top, then the buttons and the filter
 * field, then the person's own groups and those to discover. The two lists, the selection and the
 * filter text come from the parent, and each change goes back to it through a callback. Loading
 * state, errors and news are read from the groupPicker store, and the last opened group from the
 * session.
 */
import { Mail, Plus, UsersRound } from "lucide-react";
import type { ReactNode } from "react";
import { Alert, AttentionDot, Button, EmptyState, LinkButton, SearchField, Spinner, useStore } from "#kit";
import type { Group } from "#lib/records/groups";
import { session } from "../session/session";
import { GroupRow } from "./GroupRow";
import { groupPicker, loadGroups } from "./groups";
import { PartnerNotice, WaysToGroup } from "./partners";

interface GroupListProps {
  /**
   * Both lists arrive already filtered, and a group one is a member of belongs in this one only.
   */
  own: readonly Group[];
  others: readonly Group[];
  selectedId: string;
  onSelect: (groupId: string) => void;
  /**
   * The text as typed. It only fills the search field here, as the matching is done by the parent.
   */
  filter: string;
  onFilter: (text: string) => void;
  hasPartnerNotice: boolean;
  onCreate: () => void;
  onManage: (groupId: string) => void;
  onShowInvitations: () => void;
}

/**
 * A pending request goes before the open slot: a group with both reads "Request pending", so the
 * person isn't invited to ask twice.
 */
function joinText({ hasPendingRequest, hasOpenSlot }: Group): string {
  if (hasPendingRequest) return "Request pending";
  return hasOpenSlot ? "Open for join" : "Full";
}

export function GroupList({
  own,
  others,
  selectedId,
  onSelect,
  filter,
  onFilter,
  ...actions
}: GroupListProps) {
  const picker = useStore(groupPicker);
  const { hasLoaded, error, lostGroup, discoverable, waitingByGroupId, hasInvitationNews } = picker;
  const current = useStore(session);
  // Counted from the session and the store rather than from the filtered lists. Otherwise the
  // search field would vanish as soon as its text matched no group, and the text could not be
  // cleared.
  const hasGroups = Boolean(current?.groups.length) || discoverable.some(({ isMember }) => !isMember);
  const isEmpty = own.length + others.length === 0;
  // Made once for two places: the row of buttons, and the empty state as its action.
  const createButton = (
    <Button icon={<Plus />} onClick={actions.onCreate}>
      Create a group
    </Button>
  );
  // What the rows of both lists have in common. One row at most is the first, found by identity
  // across both lists: with no own groups it is the first one under "Discover groups".
  const rowOf = (group: Group) => ({
    group,
    selected: group.id === selectedId,
    isFirst: group === (own[0] ?? others[0]),
    // Opening a row only selects the group. The parent then shows its preview beside the list.
    onOpen: () => onSelect(group.id),
  });

  return (
    <div className="flex flex-col gap-4 px-5.5 pt-1 pb-6">
      {lostGroup && <Alert>You are no longer a member of {lostGroup}.</Alert>}
      {error && (
        <Alert>
          {error} <LinkButton onClick={() => void loadGroups()}>Reload groups</LinkButton>
        </Alert>
      )}
      {actions.hasPartnerNotice && (
        <Alert tone="info">
          <PartnerNotice />
        </Alert>
      )}
      <div className="flex flex-wrap gap-2 *:flex-1">
        {createButton}
        <Button
          icon={<Mail />}
          onClick={actions.onShowInvitations}
          tooltip={hasInvitationNews ? "Invitation status updated - open to review" : undefined}
        >
          My invitations
          {hasInvitationNews && <AttentionDot title="Invitation update" />}
        </Button>
      </div>
      {hasGroups && <SearchField value={filter} onChange={onFilter} placeholder="Filter groups" />}
      {isEmpty && !hasLoaded && (
        <p className="flex items-center justify-center gap-2 py-12 text-muted">
          <Spinner /> Loading groups…
        </p>
      )}
      {isEmpty && hasLoaded && (
        <EmptyState icon={<UsersRound />} title="No groups yet" action={createButton}>
          <WaysToGroup />
        </EmptyState>
      )}
      <Groups title="Your groups">
        {own.map((group) => (
          <GroupRow
            key={group.id}
            {...rowOf(group)}
            // The only one has nothing to stand out from, and may never have been opened.
            isLastOpened={own.length > 1 && group.id === current?.orgId}
            onManage={group.isManager ? () => actions.onManage(group.id) : undefined}
            manageAttention={(waitingByGroupId[group.id] ?? 0) > 0}
          />
        ))}
      </Groups>
      <Groups title="Discover groups">
        {others.map((group) => (
          <GroupRow key={group.id} {...rowOf(group)} trailing={joinText(group)} />
        ))}
      </Groups>
    </div>
  );
}

/**
 * An empty list takes its heading with it. The children have to be an array, as the mapped rows
 * are, because their length decides this.
 */
function Groups({ title, children }: { title: string; children: ReactNode[] }) {
  if (children.length === 0) return null;
  return (
    <section aria-label={title}>
      <h2 className="pb-1.5 font-[560] text-faint text-xs">{title}</h2>
      <ul className="-mx-3 flex flex-col gap-1">{children}</ul>
    </section>
  );
}
