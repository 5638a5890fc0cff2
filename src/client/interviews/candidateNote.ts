/** What the assistant is told about the candidate, beside the resume. */
import type { ProfileExperience, ResumeProfile } from "#lib/records/profiles";
import { firstText, trimmedText } from "#lib/values";

/**
 * Also the mark at which stripProfileWorkHistory cuts. With other words here, notes that were
 * saved with these would keep their old history beside the new one.
 */
export const PROFILE_WORK_HISTORY_HEADING = "Profile work experience (from profile edit, not resume):";

type Candidate = Pick<ResumeProfile, "name" | "fullName" | "bio" | "contact" | "experience">;

/**
 * A blank value gives an empty string without its label, so the caller can filter the whole part
 * out.
 */
function labelled(label: string, value: unknown): string {
  const text = trimmedText(value);
  return text && label + text;
}

/**
 * Gaps get placeholders, so the shape holds: "1. Lumen - Engineer (2021-?) · Location". Products
 * alone are left out when blank.
 */
function workLine(entry: ProfileExperience, index: number): string {
  const position = `${firstText(entry.company, "Company")} - ${firstText(entry.role, "Role")}`;
  const dates = `${firstText(entry.start, "?")}-${firstText(entry.end, "?")}`;
  const products = labelled(
    "\n   Products/systems I worked on (expand into technical prep notes): ",
    entry.products,
  );
  return `${index + 1}. ${position} (${dates}) · ${firstText(entry.location, "Location")}${products}`;
}

function formatProfileWorkHistory(profile: Candidate | null | undefined): string {
  const lines = (profile?.experience ?? []).map(workLine);
  return lines.length > 0 ? [PROFILE_WORK_HISTORY_HEADING, ...lines].join("\n") : "";
}

/** A note written at registration holds the work history of that day. */
function stripProfileWorkHistory(note: string | undefined): string {
  // Everything from the heading on goes, also paragraphs that followed the history. A note without
  // the heading stays whole.
  return trimmedText(note).split(PROFILE_WORK_HISTORY_HEADING)[0]!.trim();
}

export function buildCandidateContextNote({
  profile,
  personalNote,
  profileName,
  meetingNotes,
}: {
  profile?: Candidate | null;
  personalNote?: string;
  profileName?: string;
  meetingNotes?: string;
}): string {
  // The profile's name appears only if nothing is left of the personal note. The history is built
  // anew from the profile, and empty parts drop out before the joining.
  return [
    labelled("Candidate: ", profile?.fullName),
    trimmedText(profile?.bio),
    stripProfileWorkHistory(personalNote) || labelled("Profile: ", firstText(profileName, profile?.name)),
    formatProfileWorkHistory(profile),
    labelled("LinkedIn: ", profile?.contact?.linkedin),
    labelled("Agenda notes: ", meetingNotes),
  ]
    .filter(Boolean)
    .join("\n\n");
}
