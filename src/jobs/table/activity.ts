/** What the hover cards of a row tell about the profiles that are at work on its job. */

import type { RowInterviewAction } from "#client/interviews/rows";
import type { HoverCardContent, HoverSection } from "#kit";
import { counted } from "#lib/counted";
import type { JobProfileActivity, ProfileActivityBucket } from "#lib/records/jobs";

/** The profiles that one may see by their names, the others by their number. */
export function formatProfileBucketLines(bucket: ProfileActivityBucket | undefined): string[] {
  // A missing bucket and one without profiles both give no lines, and `buildHoverSection` then
  // leaves out its heading as well.
  if (!bucket || bucket.totalCount <= 0) return [];
  // Names that are blank after trimming are dropped, or the joined line would hold empty places.
  const names = bucket.visibleProfiles.map(({ profileName }) => profileName.trim()).filter(Boolean);
  const lines = names.length > 0 ? [names.join(", ")] : [];
  if (bucket.hiddenCount > 0) lines.push(`+${counted(bucket.hiddenCount, "other profile")}`);
  // With visible names "Ann" and "Bo" and a `hiddenCount` of 1, the lines are "Ann, Bo" and one
  // for the other profile. If every name is blank and none is hidden, the total alone is told, so
  // a bucket with profiles never comes out empty.
  return lines.length > 0 ? lines : [counted(bucket.totalCount, "profile")];
}

/**
 * Gives a list of one section or none, so callers can spread several together without checking
 * each.
 */
export function buildHoverSection(
  heading: string,
  bucket: ProfileActivityBucket | undefined,
): HoverSection[] {
  const lines = formatProfileBucketLines(bucket);
  return lines.length > 0 ? [{ heading, lines }] : [];
}

export function appliedActivitySections(activity: JobProfileActivity | undefined): HoverSection[] {
  return [
    ...buildHoverSection("Applied", activity?.appliedStatus?.applied),
    ...buildHoverSection("Not applied", activity?.appliedStatus?.notApplied),
  ];
}

export function appliedStatusTooltip(
  appliedLabel: string,
  activity: JobProfileActivity | undefined,
  access: { allowed: boolean; message: string | null },
): HoverCardContent {
  // Without access the card carries no sections, so nothing about other profiles' applications is
  // shown. An empty message falls back to the general sentence, just as null does.
  if (!access.allowed) {
    return {
      title: "Application status",
      subtitle: access.message || "Application status is not available for this profile.",
    };
  }
  return {
    title: appliedLabel,
    subtitle: "Click to cycle: Applied → Not applied → Not set",
    sections: appliedActivitySections(activity),
  };
}

export function runActionTooltip(
  runTitle: string,
  activity: JobProfileActivity | undefined,
): HoverCardContent {
  return { title: runTitle, sections: buildHoverSection("Active applications", activity?.applications) };
}

/**
 * The record type demands a text for each action, so a new `RowInterviewAction` does not compile
 * until it has one here.
 */
const INTERVIEW_ACTIONS: Record<RowInterviewAction, HoverCardContent> = {
  register: {
    title: "Register interview",
    subtitle: "Schedule an interview for the selected profile on this job.",
  },
  "open-calendar": {
    title: "Open interview calendar",
    subtitle: "View or edit the scheduled interview for the selected profile.",
  },
};

export function interviewActionTooltip(
  action: RowInterviewAction,
  activity: JobProfileActivity | undefined,
): HoverCardContent {
  const sections = buildHoverSection("Registered interviews", activity?.interviews);
  // Spreads into a new object, so the shared texts above never take on the sections of one row.
  return { ...INTERVIEW_ACTIONS[action], sections };
}
