/*
 * Shows one group in detail with the one step open to the viewer: enter it, wait for an answer, or
 * ask to join. GroupPreview works out once whether the viewer can enter, and that answer both
 * decides whether useMembers asks for the whole member list and steers wayInto to the button.
 * Until such a list arrives, the few people on the group's own record stand in for it. Clicks go
 * to openGroup and askToJoin, and the groupPicker store brings their busy state back to disable
 * the buttons.
 */
import { Hourglass, LogIn, Send, Settings2, UsersRound } from "lucide-react";
import { Fragment, type ReactElement, type ReactNode, useEffect, useRef, useState } from "react";
import { askGroups } from "#client/backend/askGroups";
import { groupMemberCount } from "#client/people/groupMembers";
import { AttentionDot, Button, Clipped, Section, UserAvatar, useStore } from "#kit";
import { counted } from "#lib/counted";
import type { Group, GroupMember, Person } from "#lib/records/groups";
import { firstText, trimmedText } from "#lib/values";
import { session } from "../session/session";
import { GroupPicture } from "./GroupPicture";
import { askToJoin, groupPicker, openGroup } from "./groups";
import { ReputationStars } from "./people";

interface GroupPreviewProps {
  group: Group;
  onManage: () => void;
}

type Member = Person | GroupMember;

/**
 * The result can be empty for a member with none of the three, so both callers put a fallback
 * label after it.
 */
const nameOf = ({ fullName, email, username }: Member) => firstText(fullName, email, username);

/** All that can be known of a group before going in, and the way in. */
export function GroupPreview({ group, onManage }: GroupPreviewProps) {
  const openOrgId = useStore(session, (current) => current?.orgId);
  // The group that is open in the session counts as enterable even when its record says neither
  // member nor manager.
  const canEnter = group.isMember || group.isManager || group.id === openOrgId;
  // Hooks must run on each render, so a viewer who cannot enter passes null here instead of
  // skipping the call.
  const members = useMembers(canEnter ? group : null);
  // The loaded list replaces the preview and is not merged with it. An empty list, whether still
  // loading, failed or really empty, falls back to the preview.
  const known: readonly Member[] = members.length > 0 ? members : group.memberPreview;
  // A length of 0 falls through to the count on the record: with 12 members loaded this is 12,
  // with none loaded it is whatever groupMemberCount finds.
  const userCount = members.length || groupMemberCount(group);
  // The preview is searched as well, so the manager can be named before the full list arrives, or
  // without it. If neither holds the manager, the section shows its placeholder text.
  const manager = [...group.memberPreview, ...members].find(
    ({ clientId }) => clientId === group.managerClientId,
  );
  // The count and the capacity share userCount and so change together when the loaded list
  // arrives, while the open slots come straight from the record. With 3 users and 10 slots the
  // third fact reads "Capacity 3/10".
  const facts: ReactNode[] = [
    <ReputationStars key="reputation" value={group.reputation} />,
    counted(userCount, "user"),
    `Capacity ${userCount}/${group.maxSlots}`,
    counted(group.openSlots, "open slot"),
  ];

  // The effect below scrolls to this element when the group's id changes, not when a fresh record
  // of the same group arrives, so a reload does not move the page under the reader.
  const article = useRef<HTMLElement>(null);
  // In a narrow window it lies below the list.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another group is shown from its beginning
  useEffect(() => void article.current?.scrollIntoView(), [group.id]);

  return (
    <article ref={article} className="flex max-w-260 flex-col gap-8 px-8 py-6">
      <header className="flex flex-wrap items-center gap-x-5 gap-y-4">
        <GroupPicture group={group} className="size-18 rounded-l text-xl" />
        <div className="min-w-60 flex-1">
          <h2 className="font-semibold font-title text-xl leading-tight">
            <Clipped className="[unicode-bidi:normal]">{group.name}</Clipped>
          </h2>
          <p className="mt-1 text-muted">
            {trimmedText(group.subtitle) ||
              "Organization workspace for shared jobs and interview preparation."}
          </p>
          <p className="mt-2 flex flex-wrap items-center gap-x-2 gap-y-1 text-muted text-xs tabular-nums">
            {facts.map((fact, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the facts keep their places
              <Fragment key={index}>
                {index > 0 && <span className="text-faint">·</span>}
                {fact}
              </Fragment>
            ))}
          </p>
        </div>
        <Actions group={group} canEnter={canEnter} onManage={onManage} />
      </header>
      <Section title="Manager">
        {manager ? (
          <MemberLine member={manager} name={nameOf(manager) || "Group manager"} orgId={group.id} />
        ) : (
          <p className="text-muted">Manager details are not available yet.</p>
        )}
      </Section>
      <Section title="Current users">
        {known.length > 0 ? (
          <ul className="grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-x-6 gap-y-3">
            {known.map((member) => (
              <li key={member.clientId}>
                <MemberLine member={member} name={nameOf(member) || "User"} orgId={group.id} />
              </li>
            ))}
          </ul>
        ) : (
          <p className="text-muted">User details will appear when available.</p>
        )}
        {known.length > 0 && userCount > known.length && (
          <p className="mt-3 text-faint text-xs">
            Showing {known.length} of {userCount} users.
          </p>
        )}
      </Section>
      <Section title="Reviews">
        <p className="text-muted">Community reviews will appear here as members share feedback.</p>
      </Section>
    </article>
  );
}

/**
 * Only those who belong to a group see all of its members. They are read again with each new record of the group, and an
 * answer for one that is no longer shown is dropped.
 */
function useMembers(group: Group | null): readonly GroupMember[] {
  // The members are kept with the id of their group, so that a list left over from the previous
  // group can be recognized when rendering.
  const [loaded, setLoaded] = useState<{ groupId: string; members: GroupMember[] }>();
  useEffect(() => {
    if (!group) return;
    // Each run of the effect has its own flag, which its own cleanup turns off; a late answer
    // therefore checks the flag of the request it belongs to.
    let isShown = true;
    askGroups("GET /api/groups/:orgId/members", { orgId: group.id }).then(
      ({ members = [] }) => isShown && setLoaded({ groupId: group.id, members }),
      // What the group's own record tells of its members is shown instead.
      () => {},
    );
    // This runs when the group object changes or the component goes away. For a new record with
    // the same id, the old list stays on show until the new answer replaces it.
    return () => {
      isShown = false;
    };
  }, [group]);
  // Right after another group is chosen, the state still holds the former group's members;
  // comparing ids hides them at once. With a null group the id is undefined and matches no stored
  // one, so the result is empty.
  return loaded && loaded.groupId === group?.id ? loaded.members : [];
}

/**
 * The name comes from the caller because the fallback differs between the manager and the other
 * users.
 */
function MemberLine({ member, name, orgId }: { member: Member; name: string; orgId: string }) {
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <UserAvatar {...member} orgId={orgId} size="sm" shape="rounded" />
      <Clipped>{name}</Clipped>
    </span>
  );
}

/**
 * Actions reads a missing take in two ways: the button is plain instead of primary, and it is
 * disabled.
 */
interface WayIn {
  label: string;
  icon: ReactElement;
  /** Missing while there is no way. */
  take?: () => Promise<void>;
}

/**
 * The first match wins, so the order matters. A member of a full group can still enter, and
 * someone who has already asked to join a full group sees "Request pending" rather than "Group is
 * full".
 */
function wayInto(group: Group, canEnter: boolean): WayIn {
  if (canEnter) return { label: "Jump into workspace", icon: <LogIn />, take: () => openGroup(group.id) };
  if (group.hasPendingRequest) return { label: "Request pending", icon: <Hourglass /> };
  if (!group.hasOpenSlot) return { label: "Group is full", icon: <UsersRound /> };
  return { label: "Send join request", icon: <Send />, take: () => askToJoin(group.id) };
}

function Actions({ group, canEnter, onManage }: GroupPreviewProps & { canEnter: boolean }) {
  const isBusy = useStore(groupPicker, (picker) => picker.isBusy);
  // The store has counts for managed groups only, and none before they are first loaded; a missing
  // entry counts as 0, which shows no dot.
  const waiting = useStore(groupPicker, (picker) => picker.waitingByGroupId[group.id] ?? 0);
  const { label, icon, take } = wayInto(group, canEnter);
  return (
    <div className="flex flex-wrap gap-2">
      {group.isManager && (
        <Button
          size="l"
          icon={<Settings2 />}
          disabled={isBusy}
          onClick={onManage}
          tooltip={attentionText(waiting)}
        >
          Manage group
          {waiting > 0 && <AttentionDot title={attentionText(waiting)} />}
        </Button>
      )}
      <Button
        size="l"
        kind={take ? "primary" : "plain"}
        icon={icon}
        disabled={isBusy || !take}
        onClick={() => void take?.()}
      >
        {label}
      </Button>
    </div>
  );
}

/**
 * No text at 0 leaves the manage button without a tooltip. 1 gives "1 item needs attention", 3
 * gives "3 items need attention".
 */
function attentionText(count: number): string | undefined {
  if (count === 0) return undefined;
  return count === 1 ? "1 item needs attention" : `${count} items need attention`;
}
