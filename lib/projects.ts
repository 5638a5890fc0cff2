/** What the window and the server both know of projects. */
import type { RegisteredInterview, SessionArtifact } from "./records/interviews";
import type { CaptionGroup, MaterialRole } from "./records/projects";
import { trimmedText } from "./values";

/**
 * The as const keeps the literal ids from which ProjectIconId is derived, so an id added here
 * extends the type and the check alike.
 */
export const projectIconIds = [
  "folder",
  "briefcase",
  "building-2",
  "heart",
  "star",
  "rocket",
  "code-2",
  "graduation-cap",
  "stethoscope",
  "landmark",
  "plane",
  "map-pin",
  "users",
  "lightbulb",
  "target",
  "trophy",
] as const;
export type ProjectIconId = (typeof projectIconIds)[number];
export const DEFAULT_PROJECT_ICON: ProjectIconId = "folder";

export function isProjectIconId(value: unknown): value is ProjectIconId {
  // The comparison is strict, so a value of any type can be tested; the cast only satisfies the
  // type checker.
  return projectIconIds.includes(value as ProjectIconId);
}

export function normalizeProjectIconId(value: unknown): ProjectIconId {
  return isProjectIconId(value) ? value : DEFAULT_PROJECT_ICON;
}

export const PROJECT_MAX_TITLE_CHARS = 200;
export const PROJECT_MAX_INSTRUCTIONS_CHARS = 20_000;

export const PROJECT_CHAT_MAX_MESSAGE_CHARS = 12_000;
export const PROJECT_CHAT_MAX_ATTACHMENTS = 4;
/**
 * 15 MiB, that is 15,728,640 bytes.
 */
export const PROJECT_ATTACHMENT_MAX_BYTES = 15 * 1024 * 1024;

export const JOURNAL_ENTRY_TYPES = [
  { value: "note", label: "Daily note" },
  { value: "daily_event", label: "Daily event" },
  { value: "requirements", label: "Requirements" },
  { value: "ticket", label: "Ticket" },
  { value: "code_diff", label: "Code diff" },
  { value: "transcript", label: "Transcript" },
  { value: "text", label: "Text" },
];

export const MATERIAL_ROLE_OPTIONS: { value: MaterialRole; label: string }[] = [
  { value: "source", label: "Source" },
  { value: "revision", label: "Revision" },
  { value: "canonical", label: "Canonical (authoritative)" },
];

/** The layers of a hiring path, each with the type of the material that the server makes of it. */
export const SYSTEM_MATERIAL_TYPES = {
  profile: "hiring_profile",
  application: "hiring_application",
  captions: "caption_foundation",
  scheduled: "interview_scheduled",
} as const;
export type HiringPathLayer = keyof typeof SYSTEM_MATERIAL_TYPES;

export function sessionArtifactHasCaptions({ captionsOnServer, lineCount }: SessionArtifact): boolean {
  // captionsOnServer is enough by itself, even with no lines counted. Otherwise the count must
  // convert to a finite number above 0: "12" passes, while 0, null and Infinity do not.
  return captionsOnServer === true || (Number.isFinite(Number(lineCount)) && Number(lineCount) > 0);
}

/**
 * An interview whose chain root is missing or empty is its own root.
 */
export const chainRootOf = (interview: RegisteredInterview) => interview.chainRootId || interview.id;

/** One for each saved session with captions, the newest first. */
export function buildCaptionGroupsFromInterviews(interviews: readonly RegisteredInterview[]): CaptionGroup[] {
  // A session needs a usable id, since the group id is built from it: interview i1 and session "
  // s2 " give i1:s2. A start time that is missing, zero or not a number falls back to the
  // interview's createdAt, then to 0. lineCount can be 0 where only captionsOnServer tells of
  // captions.
  const groups = interviews.flatMap((interview) =>
    (interview.sessionArtifacts ?? [])
      .filter((session) => sessionArtifactHasCaptions(session) && trimmedText(session.id))
      .map((session) => ({
        id: `${interview.id}:${session.id.trim()}`,
        interviewId: interview.id,
        sessionId: session.id.trim(),
        chainRootId: chainRootOf(interview),
        interviewTitle: interview.title || "Interview",
        companyName: interview.companyName ?? "",
        profileId: interview.profileId || null,
        profileName: interview.profileName ?? "",
        jobId: interview.rowId || null,
        roundNumber: interview.roundNumber ?? 1,
        startedAt: Number(session.startedAt) || interview.createdAt || 0,
        lineCount: Number(session.lineCount) || 0,
      })),
  );
  // Sorts the fresh array in place, so the interviews stay untouched. Groups with equal start
  // times keep the order of the interviews, and those left at 0 come after any with a positive
  // time.
  return groups.sort((a, b) => b.startedAt - a.startedAt);
}
