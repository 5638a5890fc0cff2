/*
 * Renders one group as a list row: a wide button that opens it and, when the caller passes
 * onManage, an options menu next to it. The two are siblings because HTML does not allow one
 * button inside another. The row keeps no state of its own; selection, focus and attention marks
 * are decided by the caller, and clicks go back through the callbacks.
 */
import { ChevronRight, Ellipsis, Settings2 } from "lucide-react";
import type { ReactElement } from "react";
import { groupMemberCount } from "#client/people/groupMembers";
import { AttentionDot, Chip, Clipped, classNames, IconButton, Menu } from "#kit";
import type { Group } from "#lib/records/groups";
import { isCutShort } from "../../kit/overlays/focus";
import { GroupPicture } from "./GroupPicture";
import { MemberStack, ReputationStars } from "./people";

/**
 * The caller's view of the group: the record supplies the facts, and the other fields say how this
 * row stands in its list.
 */
interface GroupRowProps {
  group: Group;
  selected: boolean;
  /** At the end of the row: whether it is open to newcomers, for one. */
  trailing?: string;
  /**
   * Adds a "Last opened" chip beside the name, which narrow windows hide.
   */
  isLastOpened?: boolean;
  /** Takes the focus when it appears, unless the person has put that somewhere, or was typing when they lost their group. */
  isFirst?: boolean;
  onOpen: () => void;
  /** For those who run the group. */
  onManage?: () => void;
  /**
   * Affects only the menu's trigger and its entry, so it shows nothing unless onManage is given
   * too.
   */
  manageAttention?: boolean;
}

/**
 * Serves as a ref callback. Being declared outside the component it keeps its identity, so React
 * does not call it again on each render and pull the focus back; an inline function would be
 * called each time. React passes null when the button goes away, hence the optional call. The
 * document's body is the active element when nothing else has the focus.
 */
function focusUnlessTaken(button: HTMLElement | null): void {
  if (document.activeElement === document.body && !isCutShort()) button?.focus();
}

export function GroupRow({
  group,
  selected,
  trailing,
  isLastOpened = false,
  isFirst = false,
  onOpen,
  onManage,
  manageAttention = false,
}: GroupRowProps) {
  // Used both in the facts and for the member stack, so the two always agree.
  const userCount = groupMemberCount(group);
  // The last entry is false for those who do not manage the group, and the filter before the join
  // drops it. A managed group with 4 of 10 places taken and 6 open reads "4/10 users · 6 open ·
  // You manage".
  const facts = [
    `${userCount}/${group.maxSlots} users`,
    group.hasOpenSlot ? `${group.openSlots} open` : "Full",
    group.isManager && "You manage",
  ];
  // The relative wrapper is what the absolutely placed dot is positioned against. Both the menu's
  // trigger and its entry go through here, so the mark can be followed from one to the other.
  const withDot = (icon: ReactElement) => (
    <span className="relative grid">
      {icon}
      {manageAttention && <AttentionDot className="absolute -top-1 -right-1" />}
    </span>
  );
  return (
    <li
      className={classNames(
        "flex items-center gap-1 rounded-m pr-2 transition-colors duration-150",
        selected ? "bg-accent-soft" : "hover:bg-surface has-aria-expanded:bg-surface",
      )}
    >
      <button
        type="button"
        ref={isFirst ? focusUnlessTaken : undefined}
        aria-pressed={selected}
        onClick={onOpen}
        className="flex min-w-0 flex-1 items-center gap-3.5 rounded-m p-3 text-left"
      >
        <GroupPicture group={group} className="size-12 rounded-m text-m" />
        <span className="flex min-w-0 flex-1 flex-col gap-1">
          <span className="flex items-center gap-2">
            <Clipped className="font-[600] [unicode-bidi:normal]">{group.name}</Clipped>
            {isLastOpened && <Chip className="h-5! shrink-0 bg-hover! max-sm:hidden">Last opened</Chip>}
            {trailing && <span className="ml-auto shrink-0 text-muted text-xs">{trailing}</span>}
          </span>
          <span className="flex items-center gap-3">
            <ReputationStars value={group.reputation} />
            <span className="max-sm:hidden">
              <MemberStack members={group.memberPreview} totalCount={userCount} orgId={group.id} />
            </span>
          </span>
          <span className="truncate text-faint text-xs tabular-nums">
            {facts.filter(Boolean).join(" · ")}
          </span>
        </span>
        <ChevronRight className="text-faint" />
      </button>
      {onManage && (
        <Menu
          label="Group options"
          placement="bottom-end"
          trigger={
            <IconButton
              label={manageAttention ? "Group options - needs attention" : "Group options"}
              icon={withDot(<Ellipsis />)}
            />
          }
          entries={[{ label: "Manage", icon: withDot(<Settings2 />), onSelect: onManage }]}
        />
      )}
    </li>
  );
}
