/*
 * Lists the facts of one calendar entry as label and value pairs for the agenda popover. A hold
 * gets a note and only its profile and duration; an interview gets the full list, with fallbacks
 * for values that may be absent. AgendaNote is exported because the popover's actions show their
 * remarks in the same style.
 */
import { Building2, ExternalLink, type LucideIcon, Phone, Video } from "lucide-react";
import type { ReactNode } from "react";
import { interviewLanguageDisplayLabel } from "#lib/interviews/catalog";
import { ownEntry } from "#lib/values";
import { MeetingLink, ProfileName } from "../EntryParts";
import { type Entry, meetingModeLabel } from "../model/entries";

/**
 * Only the modes that differ from a video call are listed; AgendaDetails falls back to the video
 * icon for the rest.
 */
const MODE_ICONS: Record<string, LucideIcon> = { "phone-call": Phone, "on-site": Building2 };

export function AgendaNote({ children }: { children: ReactNode }) {
  return <p className="rounded-m bg-hover/60 px-3 py-2 text-muted text-xs">{children}</p>;
}

/**
 * A fragment and not a wrapping element, so that label and value are direct children of the list
 * and fall into its two grid columns. Line breaks in a value are kept.
 */
function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <>
      <dt className="text-faint">{label}</dt>
      <dd className="min-w-0 whitespace-pre-line break-words">{children}</dd>
    </>
  );
}

const LIST_CLASS = "grid grid-cols-[7rem_1fr] gap-x-3 gap-y-2";

export function AgendaDetails({ entry }: { entry: Entry }) {
  // The default of 1 applies when roundNumber is undefined. Without a parent interview the row
  // then reads "Round 1 (initial)"; it is the parent, not the number, that makes it a follow-up.
  const { companyName, roundNumber = 1, parentInterviewId, meetingType, meetingMode } = entry.interview;
  const { meetingLanguages, meetingLink, meetingNotes } = entry.interview;
  const ModeIcon = ownEntry(MODE_ICONS, meetingMode) ?? Video;
  // Built ahead because both the hold's list and the interview's list place it.
  const profile = (
    <Row label="Profile">
      <ProfileName entry={entry} />
    </Row>
  );
  const duration = <Row label="Duration">{`${entry.durationMinutes} minutes`}</Row>;

  // Returns early, so nothing below has to ask again whether the entry is a hold.
  if (entry.isHold) {
    return (
      <>
        <AgendaNote>
          This block is a calendar hold only. Register an interview with New interview to use Co-pilot.
        </AgendaNote>
        <dl className={LIST_CLASS}>
          {profile}
          {duration}
        </dl>
      </>
    );
  }
  // A missing and an empty language list both read as English. The link and the notes have no
  // placeholder: their rows are left out when there is nothing to show.
  return (
    <dl className={LIST_CLASS}>
      <Row label="Company">{companyName || <span className="text-faint">Not set</span>}</Row>
      {profile}
      <Row label="Interview path">{`Round ${roundNumber} (${parentInterviewId ? "follow-up" : "initial"})`}</Row>
      <Row label="Meeting type">{meetingType}</Row>
      {duration}
      <Row label="Meeting mode">
        <span className="flex items-center gap-2">
          <ModeIcon className="size-4! text-muted" />
          {meetingModeLabel(meetingMode)}
        </span>
      </Row>
      <Row label="Languages">
        {(meetingLanguages?.length ? meetingLanguages : ["en"]).map(interviewLanguageDisplayLabel).join(", ")}
      </Row>
      {meetingLink && (
        <Row label="Meeting link">
          <span className="flex items-center gap-2">
            <MeetingLink href={meetingLink} className="truncate" data-tooltip="" data-tooltip-clipped="">
              {meetingLink}
            </MeetingLink>
            <MeetingLink href={meetingLink} aria-label="Open meeting link" data-tooltip="Open meeting link">
              <ExternalLink className="size-4!" />
            </MeetingLink>
          </span>
        </Row>
      )}
      {meetingNotes && (
        <Row label="Notes">
          {/* Long notes must not push the buttons out of sight. */}
          <div className="max-h-52 overflow-y-auto break-words">{meetingNotes}</div>
        </Row>
      )}
    </dl>
  );
}
