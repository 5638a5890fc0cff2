/*
 * Shows the buttons for what the person may do with an interview, or a note where they may only
 * look. The rights come ready-made with the entry; the code here only combines them with two
 * facts, whether the details have loaded and whether a next round exists. Each button passes the
 * work on to the forms, the interviews or the jobs of the shared calendar.
 */
import { AudioLines, BriefcaseBusiness, CalendarPlus, History } from "lucide-react";
import { Button, useStore } from "#kit";
import type { Entry } from "../model/entries";
import { useCalendar } from "../state/calendar";
import { AgendaNote } from "./AgendaDetails";

function nextRoundTooltip(hasNextRound: boolean, isReady: boolean): string {
  // An existing next round comes first, because loading the details would not make the button
  // usable.
  if (hasNextRound) return "Next round already registered";
  return isReady ? "Register next round interview" : "Loading interview details";
}

/** What the person's rights allow with an interview. */
export function AgendaPopoverActions({ entry }: { entry: Entry }) {
  const { inputs, agenda, forms, shown } = useCalendar();
  const { interview, canAttend, canEdit, canOpenJob, canReviewCaptions } = entry;
  // A next round is any listed interview that names this one as its parent.
  const hasNextRound = useStore(shown.list, (all) =>
    all.some((other) => other.parentInterviewId === entry.id),
  );
  // Only an explicit false means still loading; an entry without the flag counts as ready.
  const isReady = interview.detailsLoaded !== false;

  // Comes before the rights, so an external entry shows the note whatever else it allows.
  if (entry.isExternal)
    return <AgendaNote>Outside your collaboration - view only on the calendar.</AgendaNote>;
  // canEdit is not asked, since it matters here only together with canAttend. Someone who can only
  // attend gets the collaborator note and "Jump to interview".
  if (!canAttend && !canReviewCaptions && !canOpenJob) return null;
  return (
    <div className="flex flex-col gap-2 border-line border-t pt-4">
      {canAttend && !canEdit && <AgendaNote>Collaborator interview - you can join but not edit.</AgendaNote>}
      <div className="flex flex-wrap gap-2 *:grow *:basis-44">
        {canOpenJob && (
          <Button
            size="s"
            icon={<BriefcaseBusiness />}
            onClick={() => {
              // Closed first, so the popover does not stay open over the calendar while the job
              // opens.
              agenda.close();
              inputs.jobs.openJobInKestrova(interview.rowId, interview.profileId);
            }}
          >
            Open job in Kestrova
          </Button>
        )}
        {canAttend && canEdit && (
          <Button
            size="s"
            icon={<CalendarPlus />}
            off={hasNextRound || !isReady}
            tooltip={nextRoundTooltip(hasNextRound, isReady)}
            onClick={() => forms.startNextRoundForm(entry)}
          >
            Register next round
          </Button>
        )}
        {canReviewCaptions && (
          <Button
            size="s"
            icon={<History />}
            disabled={!isReady}
            onClick={() => inputs.interviews.reviewInterview(interview)}
          >
            Review session
          </Button>
        )}
      </div>
      {canAttend && (
        <Button
          kind="primary"
          icon={<AudioLines />}
          disabled={!isReady}
          onClick={() => inputs.interviews.jumpToInterview(interview)}
        >
          Jump to interview
        </Button>
      )}
    </div>
  );
}
