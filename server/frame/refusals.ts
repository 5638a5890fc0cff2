import type { RefusalCode } from "#lib/api/refusals";

/** The window shows its own texts for most codes; these are for everyone else. */
const REFUSALS: Readonly<Record<RefusalCode, readonly [status: number, error: string]>> = {
  AUTH_REQUIRED: [401, "Sign in to continue."],
  AUTH_TOKEN_EXPIRED: [401, "Your session has ended. Sign in again."],
  AUTH_INVALID_CREDENTIALS: [401, "Invalid email or password."],
  AUTH_EMAIL_NOT_VERIFIED: [403, "Confirm your email before signing in."],

  ORG_FEATURE_FORBIDDEN: [403, "Your group role does not allow this action."],
  ORG_KESTROVA_READ_FORBIDDEN: [403, "Your group role cannot open applications."],
  ORG_KESTROVA_CREATE_FORBIDDEN: [403, "Your group role cannot save applications."],
  ORG_CALENDAR_MUTATE_FORBIDDEN: [403, "Your group role cannot change the interview calendar."],
  ORG_PROFILE_CAP_EXCEEDED: [409, "The profile allowances exceed the group's profile cap."],
  ORG_CREDIT_CAP_EXCEEDED: [409, "The credit allowances exceed the group's daily credit cap."],
  ORG_PROFILE_CAP_TOO_LOW: [409, "Members hold more profile slots than this cap."],
  ORG_CREDIT_CAP_TOO_LOW: [409, "Members hold more daily credits than this cap."],
  ORG_PROFILES_NOT_AGREED: [
    409,
    "This member has more profiles by now. Look again before you lower the slots.",
  ],
  ORG_ROLE_PROFILE_FORBIDDEN: [403, "This role cannot own resume profiles."],
  ORG_ROLE_CREDIT_FORBIDDEN: [403, "This role cannot receive daily credits."],
  OUT_OF_TAILOR_CREDITS: [402, "Daily tailor credits are used up."],

  PROFILES_NOT_FOUND: [404, "Profile not found."],
  PROFILE_OWNED_BY_OTHER: [403, "This profile is owned by another team member."],
  PROFILE_TRANSFER_FORBIDDEN: [403, "That member cannot own profiles in this group."],
  PROFILE_TRANSFER_INVALID: [400, "Choose a different member to receive this profile."],
  PROFILES_SHARE_EDIT_FORBIDDEN: [403, "Profile edits are not shared for this profile."],
  PROFILES_SHARE_APPLY_FORBIDDEN: [403, "Application updates are not shared for this profile."],
  PROFILES_SHARE_APPLICATION_READ_FORBIDDEN: [403, "Generated resumes are not shared for this profile."],
  PROFILES_SHARE_INTERVIEW_FORBIDDEN: [403, "Interview changes are not shared for this profile."],
  PROFILES_SHARE_VIEW_INTERVIEWS_FORBIDDEN: [403, "Interviews are not shared for this profile."],
  PROFILES_SHARE_PRESET_WRITE_FORBIDDEN: [403, "Changes of the presets are not shared for this profile."],
  PROFILES_SHARE_PRESET_DOCUMENT_READ_FORBIDDEN: [403, "Preset documents are not shared for this profile."],
  INTERVIEW_COPILOT_FORBIDDEN: [403, "Captions are not shared for this profile."],

  JOBS_JOB_NOT_FOUND: [404, "Job not found."],
  JOBS_JOB_REMOVED: [410, "This job was removed meanwhile."],
  JOBS_APPLICATION_NOT_FOUND: [404, "Application not found."],
  JOBS_APPLICATION_REMOVED: [410, "This resume was removed meanwhile."],
  INTERVIEW_NOT_FOUND: [404, "Interview not found."],
  INTERVIEW_INVALID_FIELD: [400, "Choose a time for the interview."],

  /** The window prepares it again by itself. */
  ASSISTANT_NOT_PREPARED: [409, "Prepare the interview assistant before generating replies."],
  AI_BUSY: [503, "The AI service is busy. Wait a few seconds and try again."],
  AI_BUSY_TIMEOUT: [503, "The AI service timed out. Try again in a moment."],
  AI_ANSWER_BROKEN: [502, "The AI service broke its answer off. Try again."],

  CHANGED_MEANWHILE: [409, "Somebody else has changed the same meanwhile."],

  SYSTEM_RATE_LIMIT_EXCEEDED: [429, "Too many requests. Wait a moment and try again."],
  ROUTE_NOT_FOUND: [404, "Route not found."],
};

/** An answer other than success, meant for the user. */
export class Refusal extends Error {
  /** When asking again is worth it, where somebody said so. */
  retryAfterMs?: number;

  constructor(
    readonly status: number,
    message: string,
    readonly code?: RefusalCode,
    readonly details?: object,
  ) {
    super(message);
  }
}

/** `throw refuse("AUTH_REQUIRED")`, or `throw refuse(400, "Enter a name.")` where the client needs no code. */
export function refuse(code: RefusalCode, details?: object): Refusal;
export function refuse(status: number, error: string): Refusal;
export function refuse(reason: RefusalCode | number, more?: object | string): Refusal {
  if (typeof reason === "number") return new Refusal(reason, String(more ?? ""));
  const [status, text] = REFUSALS[reason];
  return new Refusal(status, text, reason, typeof more === "object" ? more : undefined);
}

/** For what many windows are sent, or one many times over in a list. `longest` counts characters, as JSON. */
export function limitSize(value: unknown, longest: number, error: string): void {
  if ((JSON.stringify(value) ?? "").length > longest) throw refuse(413, error);
}
