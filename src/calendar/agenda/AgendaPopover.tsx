/*
 * Shows the details of the pressed calendar entry in a floating dialog beside the place of the
 * press. AgendaPopover joins the open agenda with the entry of the same id and renders Panel into
 * the document body. Panel positions itself, closes through agenda.close and stacks the head, the
 * details and, for interviews, the actions. The entry is read from the store on each render, so
 * edits and details that load later appear in the open dialog.
 */
import { Pencil, Trash2, X } from "lucide-react";
import { useId, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { formatDateTimeInZone, shortTimeZoneName } from "#client/time/zones";
import { Alert, IconButton, Spinner, useDialogFocus, useLayer, useOutsidePress, useStore } from "#kit";
import { InterviewTitleInline } from "../EntryParts";
import type { Entry } from "../model/entries";
import type { OpenAgenda } from "../state/agenda";
import { useCalendar } from "../state/calendar";
import { AgendaDetails } from "./AgendaDetails";
import { AgendaPopoverActions } from "./AgendaPopoverActions";
import { placeAgendaPopover } from "./placement";

/** One interview or hold, beside where it was pressed, for as long as it is on the calendar. */
export function AgendaPopover() {
  const { agenda, shown } = useCalendar();
  const open = useStore(agenda.open);
  // The anchor keeps only the id to look for. When the entry leaves the calendar nothing is found
  // and the popover disappears, although agenda.open may still be set.
  const entry = useStore(shown.entries, (all) => all.find(({ id }) => id === open?.anchor.id));
  // The key mounts a new Panel when another entry is opened, so its hooks start afresh and do not
  // carry over from the former one.
  return open && entry ? createPortal(<Panel key={entry.id} entry={entry} {...open} />, document.body) : null;
}

function Panel({ entry, anchor, isLoading, error }: OpenAgenda & { entry: Entry }) {
  const { agenda } = useCalendar();
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();
  // The constant true fits because Panel is mounted only while the agenda is open; unmounting ends
  // it.
  useLayer(true, agenda.close);
  useDialogFocus(panel);
  // These props have to be spread on the panel's own element, which is how presses within it are
  // told from those outside.
  const inside = useOutsidePress(true, agenda.close);

  // A layout effect, since the panel's size is known only once it is in the document, and it must
  // be placed before it is painted.
  useLayoutEffect(() => {
    const element = panel.current;
    if (!element) return;
    const place = () => {
      const size = { width: element.offsetWidth, height: element.offsetHeight };
      const { left, top } = placeAgendaPopover(anchor, size, { width: innerWidth, height: innerHeight });
      // Written straight to the element, so moving it needs no render. Only left and top change,
      // not the size, so placing does not set off the observer again.
      Object.assign(element.style, { left: `${left}px`, top: `${top}px` });
    };
    place();
    const sizes = new ResizeObserver(place);
    // The panel grows when details or an error arrive, and the body's size can change with the
    // window. Either may call for another place.
    sizes.observe(element);
    sizes.observe(document.body);
    return () => sizes.disconnect();
  }, [anchor]);

  // The error stands only as long as detailsLoaded is exactly false, so an old failure vanishes
  // once the details are there.
  return (
    <div
      ref={panel}
      role="dialog"
      aria-labelledby={titleId}
      tabIndex={-1}
      className="agenda-popover bg-raised shadow-float"
      {...inside}
    >
      <Head entry={entry} titleId={titleId} isLoading={isLoading} />
      {error && entry.interview.detailsLoaded === false && <Alert>{error}</Alert>}
      <AgendaDetails entry={entry} />
      {!entry.isHold && <AgendaPopoverActions entry={entry} />}
    </div>
  );
}

/**
 * Edit and remove appear by the entry's own rights, while close is there for everyone. Removing
 * does not close the dialog here; it goes when the entry does.
 */
function Head({ entry, titleId, isLoading }: { entry: Entry; titleId: string; isLoading: boolean }) {
  const { agenda, forms, view, inputs } = useCalendar();
  const timeZone = useStore(view.timeZone);
  const showTimezone = useStore(view.prefs, (prefs) => prefs.showTimezone);
  const { id, isHold, startMs, dayKey } = entry;
  const noun = isHold ? "hold" : "interview";
  // The zone's short name is taken at the entry's start and not now, so a summer interview looked
  // at in winter gets its summer name.
  return (
    <div>
      <div className="-mt-1.5 -mr-1.5 flex items-center gap-0.5">
        {/* The note takes the kicker's line, so that nothing jumps when it goes. */}
        <p role="status" className="flex flex-1 items-center gap-2 font-[550] text-faint text-xs">
          {isLoading && <Spinner className="size-3.5!" />}
          {isLoading ? "Loading interview details..." : isHold ? "Calendar hold" : "Interview"}
        </p>
        {entry.canEdit && (
          <IconButton
            size="s"
            label={`Edit ${noun}`}
            icon={<Pencil />}
            onClick={() => forms.startEditForm(entry)}
          />
        )}
        {entry.canDelete && (
          <IconButton
            size="s"
            label={`Remove ${noun}`}
            icon={<Trash2 />}
            onClick={() => inputs.interviews.removeInterview(id)}
          />
        )}
        <IconButton size="s" label="Close details" icon={<X />} onClick={agenda.close} />
      </div>
      <h2
        id={titleId}
        className="line-clamp-4 break-words font-semibold font-title text-[18px] leading-tight"
      >
        <InterviewTitleInline entry={entry} />
      </h2>
      <p className="mt-1 text-muted tabular-nums">
        {formatDateTimeInZone(startMs, timeZone)}
        {showTimezone && dayKey && ` ${shortTimeZoneName(timeZone, startMs)}`}
      </p>
    </div>
  );
}
