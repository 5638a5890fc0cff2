/*
 * Draws the chain of interviews around the selected one as a list of steps, headed by the title,
 * profile and company of the first. Pressing a step moves the calendar to its time and opens its
 * details. That also changes the selected id in the view, from which the mark on the current step
 * is drawn.
 */
import { formatDayKeyLabel } from "#client/time/zones";
import { Clipped, classNames, useStore } from "#kit";
import { ProfileName } from "../EntryParts";
import { useCalendar } from "../state/calendar";
import { SidebarSection } from "./SidebarParts";

/** The rounds of the selected interview. */
export function InterviewPath() {
  const { view, shown, agenda } = useCalendar();
  const chain = useStore(shown.chain);
  const selectedId = useStore(view.selectedId);
  const [first] = chain;
  // With an empty chain there is no first step to head the list, so nothing is drawn.
  if (!first) return null;

  return (
    <div className="min-w-0 rounded-m bg-surface px-2 pt-1.5 pb-2">
      <SidebarSection title="Interview path">
        <div className="-mt-1 mb-1 px-1.5">
          <Clipped>{first.interview.title || "Interview"}</Clipped>
          <Clipped className="text-muted text-xs">
            <ProfileName entry={first} /> • {first.interview.companyName || "Company"}
          </Clipped>
        </div>
        <ol>
          {chain.map((step) => (
            <li key={step.id}>
              <button
                type="button"
                aria-current={step.id === selectedId ? "step" : undefined}
                className={classNames("chain-step", step.id === selectedId && "is-active")}
                onClick={(event) => {
                  // The details open beside the pressed step, not beside its block in the grid.
                  // `currentTarget` holds only while the event is handled, so it is passed on at
                  // once.
                  view.showInstant(step.interview.scheduleIso);
                  void agenda.openAgendaPopover(step, event.currentTarget);
                }}
              >
                <Clipped>{step.profileName}</Clipped>
                <span className="shrink-0 whitespace-pre tabular-nums">
                  {` • R${step.interview.roundNumber ?? 1} • ${formatDayKeyLabel(step.dayKey)}`}
                </span>
              </button>
            </li>
          ))}
        </ol>
      </SidebarSection>
    </div>
  );
}
