/*
 * Lists the interviews that are about to begin, as cards with their link and actions. Which
 * entries belong here is settled by the `upcoming` store; this code only draws them. Pressing a
 * card opens its details through the agenda, while Jump and Remove go to the interviews' own
 * store.
 */
import { Button, Chip, useStore } from "#kit";
import { InterviewTitleInline, MeetingLink, ProfileName } from "../EntryParts";
import { type Entry, meetingModeLabel } from "../model/entries";
import { useCalendar } from "../state/calendar";
import { SidebarSection } from "./SidebarParts";

export function Upcoming() {
  const entries = useStore(useCalendar().shown.upcoming);
  if (entries.length === 0) return null;
  // The hour in the title is fixed text, so it has to change together with the rule behind
  // `upcoming`.
  return (
    <SidebarSection title="Upcoming (next 1 hour)">
      <ul className="flex flex-col gap-2">
        {entries.map((entry) => (
          <UpcomingEntry key={entry.id} entry={entry} />
        ))}
      </ul>
    </SidebarSection>
  );
}

function UpcomingEntry({ entry }: { entry: Entry }) {
  const { agenda, inputs } = useCalendar();
  // An external entry gets the chip and neither button, whatever its other flags say. The link
  // asks only for `canAttend`, so it can appear on an external entry too. With no chip and no
  // button, the row that holds them is hidden.
  const { id, interview, canAttend, canDelete, isExternal } = entry;
  const { companyName, meetingType, meetingMode, meetingLink } = interview;
  // `relative` bounds the title button's stretched layer to this card. The same button passes its
  // parent, this item, as the anchor, so the details open beside the whole card and not beside its
  // title.
  return (
    <li className="relative flex flex-col items-start gap-1 rounded-m bg-surface p-3 text-xs">
      {/* It reaches over the whole card; the link and the buttons lie above it. */}
      <button
        type="button"
        className="max-w-full truncate font-semibold text-s after:absolute after:inset-0"
        onClick={({ currentTarget }) =>
          agenda.openAgendaPopover(entry, currentTarget.parentElement ?? currentTarget)
        }
      >
        <InterviewTitleInline entry={entry} />
      </button>
      <p className="break-words text-muted">
        <ProfileName entry={entry} /> • {companyName || meetingType} • {meetingModeLabel(meetingMode)}
      </p>
      {meetingLink && canAttend && (
        <MeetingLink href={meetingLink} className="relative max-w-full truncate">
          {meetingLink}
        </MeetingLink>
      )}
      <div className="relative mt-1 flex gap-1 empty:hidden">
        {isExternal && <Chip>View only</Chip>}
        {!isExternal && canAttend && (
          <Button size="s" kind="selected" onClick={() => inputs.interviews.jumpToInterview(interview)}>
            Jump
          </Button>
        )}
        {!isExternal && canDelete && (
          <Button size="s" kind="quiet" removesRow onClick={() => inputs.interviews.removeInterview(id)}>
            Remove
          </Button>
        )}
      </div>
    </li>
  );
}
