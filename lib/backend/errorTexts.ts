/** What a person reads when the server refuses with one of these codes. Some codes have a longer and a shorter form. */
const TEXTS_BY_CODES = {
  "AUTH_REQUIRED AUTH_INVALID_TOKEN AUTH_TOKEN_EXPIRED": "Your session expired. Sign in again, then retry.",
  AUTH_INVALID_CREDENTIALS: "Invalid email or password.",
  AUTH_JWT_SECRET_NOT_CONFIGURED:
    "Sign-in is unavailable because the server is missing AUTH_JWT_SECRET. Contact your administrator.",
  AUTH_NOT_CONFIGURED: "Sign-in is unavailable because authentication is not configured on the server.",
  AUTH_LOGIN_GROUPS_LOAD_FAILED:
    "Sign-in could not load your workspace groups. Try again or contact support with the reference id.",
  ORG_FEATURE_FORBIDDEN: "Your group role does not allow this action.",
  ORG_PROFILE_CAP_EXCEEDED:
    "Profile allowances exceed the group profile cap. Raise the group profile cap first, then retry.",
  ORG_CREDIT_CAP_EXCEEDED:
    "Credit allowances exceed the group daily credit cap. Raise the group daily credit cap first, then retry.",
  ORG_PROFILE_CAP_TOO_LOW:
    "The group profile cap cannot be set below the total already allocated to members.",
  ORG_CREDIT_CAP_TOO_LOW:
    "The group daily credit cap cannot be set below the total already allocated to members.",
  ORG_PROFILES_NOT_AGREED: "This member has more profiles by now. Look again before you lower the slots.",
  ORG_ROLE_PROFILE_FORBIDDEN: "This role cannot own resume profiles.",
  ORG_ROLE_CREDIT_FORBIDDEN: "This role cannot receive daily credits.",
  PROFILE_TRANSFER_FORBIDDEN:
    "That member cannot own profiles in this group. Choose a Profile Manager or group owner.",
  PROFILE_TRANSFER_INVALID: "Choose a different member to receive this profile.",
  PROFILE_TRANSFER_FAILED:
    "Profile ownership could not be changed on the server. Reload the app and try again.",
  PROFILE_OWNED_BY_OTHER: "This profile is owned by another team member. Reload the app to sync access.",
  ORG_KESTROVA_READ_FORBIDDEN: "Your group role cannot open Kestrova applications.",
  ORG_KESTROVA_CREATE_FORBIDDEN: "Your group role cannot save Kestrova applications.",
  ORG_CALENDAR_MUTATE_FORBIDDEN: "Your group role cannot change the interview calendar.",
  "PROFILES_NOT_FOUND PROFILE_NOT_FOUND": "This profile is not available in your workspace.",
  "PROFILES_SHARE_APPLY_FORBIDDEN PROFILE_SHARE_APPLY_FORBIDDEN":
    "Application updates are not shared for this profile. Ask the owner to enable Kestrova (apply).",
  "PROFILES_SHARE_APPLICATION_READ_FORBIDDEN PROFILE_SHARE_APPLICATION_READ_FORBIDDEN":
    "Generated resumes are not shared for this profile. Enable Kestrova (apply) or View profile on the share.",
  "PROFILES_SHARE_EDIT_FORBIDDEN PROFILE_SHARE_EDIT_FORBIDDEN":
    "Profile edits are not shared for this profile.",
  "PROFILES_SHARE_INTERVIEW_FORBIDDEN PROFILE_SHARE_INTERVIEW_FORBIDDEN":
    "Interview changes are not shared for this profile. Ask the owner to enable interview registration.",
  "PROFILES_SHARE_PRESET_FORBIDDEN PROFILE_SHARE_PRESET_FORBIDDEN":
    "Preset access is not shared for this profile.",
  "PROFILES_SHARE_PRESET_WRITE_FORBIDDEN PROFILE_SHARE_PRESET_WRITE_FORBIDDEN":
    "Saving presets is not allowed for this shared profile.",
  "PROFILES_SHARE_PRESET_DOCUMENT_READ_FORBIDDEN PROFILE_SHARE_PRESET_DOCUMENT_READ_FORBIDDEN":
    "Preset PDFs are not shared for this profile. Enable Kestrova (apply) or View profile on the share.",
  "PROFILES_SHARE_VIEW_INTERVIEWS_FORBIDDEN PROFILE_SHARE_VIEW_INTERVIEWS_FORBIDDEN":
    "Interview visibility is not shared for this profile.",
  "JOBS_JOB_NOT_FOUND JOB_NOT_FOUND": "This job is no longer available.",
  "JOBS_APPLICATION_NOT_FOUND APPLICATION_NOT_FOUND":
    "No application record exists for this job and profile yet.",
  "JOBS_APPLICATION_SCHEMA_PENDING JOB_APPLICATION_SCHEMA_PENDING":
    "Application storage is still updating on the server. Wait a moment and try again.",
  "JOBS_APPLICATION_HYDRATE_FAILED APPLICATION_HYDRATE_FAILED":
    "This saved application could not be loaded. Try again or re-save the resume from Kestrova.",
  "JOBS_INVALID_RENDER_THEME INVALID_RENDER_THEME":
    "This resume theme is not supported on the server yet. Pick another theme and save again.",
  "APP_STATE_INTERVIEW_NOT_FOUND INTERVIEW_NOT_FOUND":
    "This interview is not available with your current access.",
  APP_STATE_SCHEMA_PENDING: "Profile storage is still updating on the server. Wait a moment and try again.",
  "APP_STATE_INTERVIEW_PROFILE_WORKSPACE_MISMATCH INTERVIEW_PROFILE_WORKSPACE_MISMATCH":
    "This profile is not available in the current workspace. Reload the app and try again.",
  "APP_STATE_INTERVIEW_PROFILE_FK_VIOLATION INTERVIEW_PROFILE_FK_VIOLATION":
    "Interview could not be saved because the profile link is invalid. Reload and try again.",
  "APP_STATE_INTERVIEW_INVALID_FIELD INTERVIEW_INVALID_FIELD APP_STATE_INVALID_FIELD":
    "Interview could not be saved because one or more fields are invalid.",
  COPILOT_SESSION_NOT_FOUND:
    "No caption session exists for this interview on the server. Run a new Co-pilot session from the calendar, speak, then use End Interview.",
  COPILOT_SESSION_INTERVIEW_CONFLICT:
    "Caption storage failed because the server still has an outdated one-session-per-interview limit. Restart the backend, then start Co-pilot again from the calendar.",
  COPILOT_SESSION_DUPLICATE:
    "Caption session could not be saved because of a duplicate session key. Reload the app and start a new Co-pilot session.",
  INTERVIEW_DUPLICATE_ID:
    "Interview could not be saved because a duplicate interview id already exists. Reload the app and try again.",
  "INTERVIEW_COPILOT_FORBIDDEN INTERVIEW_COPILOT_READ_FORBIDDEN":
    "You do not have permission to view captions for this interview.",
  "INTERVIEW_OWNER_REQUIRED APP_STATE_INTERVIEW_OWNER_REQUIRED":
    "Interview could not be saved because your session identity is missing. Sign out and back in, then try again.",
  INTERVIEW_PROFILE_OWNER_MISSING:
    "Interview could not be saved because the profile owner record is missing. Reload the app and try again.",
  APP_STATE_REFERENCE_VIOLATION:
    "Interview could not be saved because a linked workspace record is missing. Reload and try again.",
  APP_STATE_CHECK_VIOLATION:
    "Interview could not be saved because the server rejected one or more field values.",
  "AI_SERVICE_BUSY AI_BUSY": "The AI service is busy. Wait a few seconds and try again.",
  "AI_SERVICE_BUSY_TIMEOUT AI_BUSY_TIMEOUT": "The AI service timed out. Try again in a moment.",
  "AI_OUT_OF_TAILOR_CREDITS OUT_OF_TAILOR_CREDITS":
    "Daily tailor credits are used up. Use Suggest on a result chip for a preset resume, or try again tomorrow.",
  SYSTEM_UNHANDLED: "The server encountered a problem. Try again in a moment.",
  "SYSTEM_ROUTE_NOT_FOUND ROUTE_NOT_FOUND":
    "This action is not available on the server yet. Update the backend and try again.",
  SYSTEM_RATE_LIMIT_EXCEEDED: "Too many requests. Wait a moment and try again.",
  SYSTEM_DATABASE_UNAVAILABLE: "The server database is temporarily unavailable. Try again shortly.",
  SYSTEM_DATABASE_TIMEOUT: "The server timed out. Try again in a moment.",
};

/**
 * Splits each key at its spaces, so every code in it gets an entry of its own with the shared
 * text: "AI_SERVICE_BUSY AI_BUSY" becomes two entries. Exactly one space must part two codes,
 * since a second one would add an entry for the empty code, which `messageForApiError` looks up
 * for an error that has none. A code listed twice keeps the later text. The result inherits the
 * usual object members, so a code that came from the server needs a lookup of own entries. Codes
 * named in `API_ERROR_MESSAGE_PATTERNS` must occur here, or the raw message is shown instead.
 */
export const API_ERROR_MESSAGES: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(TEXTS_BY_CODES).flatMap(([codes, text]) => codes.split(" ").map((code) => [code, text])),
);

/** What the server says in words where it sends no code: the first phrase found names the text. */
export const API_ERROR_MESSAGE_PATTERNS: readonly [phrase: string, code: string][] = [
  ["interview not found", "APP_STATE_INTERVIEW_NOT_FOUND"],
  ["application not found", "JOBS_APPLICATION_NOT_FOUND"],
  ["profile not found", "PROFILES_NOT_FOUND"],
  ["job not found", "JOBS_JOB_NOT_FOUND"],
  ["do not have permission to apply", "PROFILES_SHARE_APPLY_FORBIDDEN"],
  ["do not have permission to register interviews", "PROFILES_SHARE_INTERVIEW_FORBIDDEN"],
  ["internal server error", "SYSTEM_UNHANDLED"],
];
