/** What one changes in the row itself: its format, its status, and what is done with it. */
import { CalendarDays, CalendarPlus, CircleCheck, CircleStop, CircleX, WandSparkles } from "lucide-react";
import type { ComponentProps, MouseEvent, ReactElement } from "react";
import { classNames, HoverCard, type HoverCardContent, IconButton, renderHoverCardContent } from "#kit";
import { useJobs } from "../../context";
import type { JobGeneration, JobInterviews } from "../../jobsInputs";
import { appliedStatusTooltip, interviewActionTooltip, runActionTooltip } from "../activity";
import type { AppliedState, JobRowView } from "../rowView";
import { showResults } from "../showResults";
import { RowActivityBadges } from "./ActivityBadges";
import { CircleDashedLine, TrashLine } from "./icons";
import { ForeignJobMark } from "./posting";

/**
 * One press switches to the other format. The view has already worked out which one comes next, so
 * the button merely writes it to the row.
 */
export function FormatCell({ view }: { view: JobRowView }) {
  const { rows } = useJobs();
  // The colour follows the format stored in the row, the text follows the view's label. Anything
  // but "docx" gets the second colour pair, a missing format included.
  const { row, exportFormatLabel: label, nextExportFormat } = view;
  return (
    <button
      type="button"
      data-tooltip={`Format: ${label} · Click to switch to ${nextExportFormat.toUpperCase()}`}
      onClick={() => rows.changeRow(row.id, { exportFormat: nextExportFormat })}
      className={classNames(
        "h-6 rounded-[7px] px-2 font-[560] text-xs transition-colors",
        row.exportFormat === "docx"
          ? "bg-info/13 text-info hover:bg-info/20"
          : "bg-danger/13 text-danger hover:bg-danger/20",
      )}
    >
      {label}
    </button>
  );
}

/** An icon that explains itself in a card, as long as the pointer rests on it. */
function CardButton({
  label,
  card,
  ...button
}: { label: string; card: HoverCardContent; icon: ReactElement } & Pick<
  ComponentProps<typeof IconButton>,
  "kind" | "off" | "onClick" | "className"
>) {
  // The label is still passed to the button, since the card appears on hover alone and the icon
  // has no text of its own. What remains of the props goes through unchanged.
  return (
    <HoverCard content={renderHoverCardContent(card)}>
      <IconButton size="s" label={label} tooltip="" {...button} />
    </HoverCard>
  );
}

/**
 * The type asks for a look per state, so a new state does not compile until it has an icon and a
 * colour here.
 */
const APPLIED_LOOKS: Record<AppliedState, { icon: ReactElement; className: string }> = {
  unset: { icon: <CircleDashedLine />, className: "text-faint" },
  applied: { icon: <CircleCheck />, className: "text-success!" },
  "not-applied": { icon: <CircleX />, className: "text-danger!" },
};

export function AppliedCell({ view }: { view: JobRowView }) {
  const { rows } = useJobs();
  // The same access answer feeds the card and the switch, so a status that one may not change is
  // off and the card can tell why.
  const access = view.statusAccess;
  // Spread into the button, this gives both its icon and its colour.
  const look = APPLIED_LOOKS[view.appliedState];
  return (
    <CardButton
      {...look}
      label={`Application status: ${view.appliedLabel}`}
      card={appliedStatusTooltip(view.appliedLabel, view.activity, access)}
      off={!access.allowed}
      onClick={() => rows.changeAppliedState(view.row.id, view.nextApplied)}
    />
  );
}

/**
 * The action in the view decides everything: the card's text, the icon and what a press starts.
 * "open-calendar" stands for an interview that is already registered, and any other action shows
 * the calendar with a plus and no badges.
 */
function InterviewButton({ view, interviews }: { view: JobRowView; interviews: JobInterviews }) {
  const { interviewAction: action, activity, row } = view;
  // The card's title doubles as the button's label, so what is read out and what is shown agree.
  const card = interviewActionTooltip(action, activity);
  const isRegistered = action === "open-calendar";
  return (
    <span className="relative inline-flex">
      <CardButton
        label={card.title}
        card={card}
        icon={isRegistered ? <CalendarDays /> : <CalendarPlus />}
        onClick={() => interviews.startInterview(row.id, action)}
      />
      {isRegistered && <RowActivityBadges activity={activity} showInterviews />}
    </span>
  );
}

/**
 * One button in two roles. While the row's generation is active it stops it, otherwise it starts
 * one. The handler, the icon and the kind are all chosen by the same flag, so they change
 * together.
 */
function TailorButton({ view, generation }: { view: JobRowView; generation: JobGeneration }) {
  const { row, activeGenerationProfileId, rowGenerationActive: isRunning } = view;
  const start = ({ currentTarget }: MouseEvent) => {
    // The results are brought into view before the run begins. currentTarget is valid just while
    // the event is handled, so it must be read here and not after a wait. Outside a table area
    // closest gives null.
    showResults(currentTarget.closest(".job-table-area"));
    generation.generateRow(row.id);
  };
  // detail counts the presses in quick succession. In a double click the first press starts the
  // run and the button turns into stop, then the second arrives with detail 2 and is dropped. A
  // press by keyboard has detail 0 and passes.
  const stop = ({ detail }: MouseEvent) => {
    // The second press of a double click belongs to the one that started it.
    if (detail > 1) return;
    // A known active profile means that one build is cancelled for this row and profile. Without
    // one the whole row's generation is cancelled.
    if (activeGenerationProfileId) generation.cancelChipBuild(row.id, activeGenerationProfileId);
    else generation.cancelRowGeneration(row.id);
  };
  return (
    <span className="relative inline-flex">
      <CardButton
        label={view.runTitle}
        card={runActionTooltip(view.runTitle, view.activity)}
        icon={isRunning ? <CircleStop /> : <WandSparkles />}
        kind={isRunning ? "danger" : view.runDisabled ? "quiet" : "selected"}
        // What runs can always be stopped.
        off={view.runDisabled && !isRunning}
        onClick={isRunning ? stop : start}
      />
      <RowActivityBadges activity={view.activity} showApplications />
    </span>
  );
}

/**
 * Interview and tailoring are offered on all rows, removal just on one's own. For a foreign job
 * the mark takes the place of the remove button, and its margin helps to fill the room the button
 * would have had.
 */
export function ActionsCell({ view }: { view: JobRowView }) {
  const { rows, interviews, generation } = useJobs();
  return (
    <span className="ml-auto flex items-center gap-0.5">
      <InterviewButton view={view} interviews={interviews} />
      <TailorButton view={view} generation={generation} />
      {view.isOwnedByCurrentClient ? (
        <IconButton
          size="s"
          label="Remove row"
          icon={<TrashLine />}
          removesRow
          onClick={() => rows.removeRow(view.row.id)}
        />
      ) : (
        <ForeignJobMark tooltip="Only the job submitter can remove this job" className="m-2.25 opacity-45" />
      )}
    </span>
  );
}

export function ResultCell({ view }: { view: JobRowView }) {
  // The chip comes out of the context as a component, so the table does not import it. The capital
  // letter matters: JSX would take a lower-case name for an HTML tag.
  const { RowResultChip } = useJobs();
  return <RowResultChip row={view.row} />;
}
