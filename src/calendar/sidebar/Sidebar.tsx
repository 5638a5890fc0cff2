/*
 * Puts the calendar's side column together and draws the legend of profiles in it. The parts take
 * no props from the column: each reads the shared calendar by itself, so their order here is a
 * matter of layout only. The legend joins rows counted elsewhere with the view's list of hidden
 * keys, and hands a press back to the view.
 */
import { CalendarPlus } from "lucide-react";
import { Button, PersonBeside, SkeletonText, useStore } from "#kit";
import { ProfileName } from "../EntryParts";
import { GoogleAccountsCard } from "../google/GoogleAccountsCard";
import { type Entry, nameWithPerson } from "../model/entries";
import { useCalendar } from "../state/calendar";
import { InterviewPath } from "./InterviewPath";
import { MiniCalendar } from "./MiniCalendar";
import { LegendRow, SidebarSection } from "./SidebarParts";
import { Upcoming } from "./Upcoming";

export function Sidebar() {
  const { inputs, forms } = useCalendar();
  // While a registration waits to be made, its button takes the place of the interview path. It
  // offers a way back to the form if that was closed with the seed still pending.
  const hasSeed = useStore(inputs.interviews, ({ pendingInterviewSeed }) => pendingInterviewSeed !== null);
  return (
    <aside aria-label="Calendar sidebar" className="calendar-sidebar">
      {hasSeed ? (
        <Button kind="selected" icon={<CalendarPlus />} onClick={forms.startRegisterForm}>
          Create interview
        </Button>
      ) : (
        <InterviewPath />
      )}
      <MiniCalendar />
      <ProfileLegend />
      <GoogleAccountsCard />
      <Upcoming />
    </aside>
  );
}

/** Both stay in sight, however long one of them is. */
function ProfileAndPerson({ entry }: { entry: Entry }) {
  const { profileName, person } = entry;
  // The tooltip carries both names in full, as the profile's name may be cut short.
  return (
    <span data-tooltip={nameWithPerson(entry)} className="flex items-baseline gap-1.5">
      <span className="truncate">
        <ProfileName entry={entry} text={profileName} />
      </span>
      <PersonBeside person={person} />
    </span>
  );
}

function ProfileLegend() {
  const { inputs, view, shown } = useCalendar();
  const rows = useStore(shown.legendEntries);
  // The view keeps what is hidden, not what is shown, so a profile that turns up for the first
  // time is visible.
  const hidden = useStore(view.legend, ({ hiddenProfileKeys }) => hiddenProfileKeys);
  // Matters only while there are no rows: it tells a list that is still awaited from one that is
  // empty. Rows already there stay during a load.
  const isLoading = useStore(inputs.interviews, ({ load }) => load === "waiting");
  return (
    <SidebarSection title="Profiles">
      {rows.length === 0 ? (
        <div className="px-1.5 text-faint text-xs">
          {isLoading ? <SkeletonText /> : "No scheduled interviews in this view."}
        </div>
      ) : (
        <ul>
          {rows.map(({ entry, eventCount }) => (
            <LegendRow
              key={entry.profileKey}
              kind="profile"
              name={nameWithPerson(entry)}
              label={<ProfileAndPerson entry={entry} />}
              eventCount={eventCount}
              isVisible={!hidden.includes(entry.profileKey)}
              onToggle={() => view.toggleHidden("hiddenProfileKeys", entry.profileKey)}
            />
          ))}
        </ul>
      )}
    </SidebarSection>
  );
}
