/** What the sharing panel says of the kinds of access and of each permission. */
import { groupRoleLabel } from "#lib/people/groupRoles";
import {
  hasInterviewShare,
  hasSharePermission,
  type ProfileAccess,
  roleShareCapabilities,
} from "#lib/profiles/shares";
import type { SharePermissionFlag, SharePermissions } from "#lib/records/profiles";

/**
 * The type ties each kind to one that `ProfileAccess` knows, but a kind left out of this list is
 * no compile error.
 */
export const PROFILE_ACCESS_KINDS: readonly {
  kind: ProfileAccess["kind"];
  label: string;
  description: string;
}[] = [
  { kind: "owner", label: "You (owner)", description: "Full access to this profile." },
  {
    kind: "collaborator",
    label: "Shared teammate",
    description: "Only what you turn on in the table below.",
  },
  { kind: "none", label: "No access", description: "They do not see this profile until View is on." },
];

/**
 * The key is also the name of the flag in `SharePermissions`, so a row can look up its own value
 * and the role's capability.
 */
export interface SharePermissionRow {
  key: SharePermissionFlag;
  label: string;
  hint: string;
}

/**
 * The order here is the order of the rows wherever they are filtered, since filtering keeps it. A
 * new flag needs a row here to be counted.
 */
export const SHARE_PERMISSION_ROWS: readonly SharePermissionRow[] = [
  {
    key: "canView",
    label: "View profile",
    hint: "Teammate can see this profile and open read-only details.",
  },
  {
    key: "canEdit",
    label: "Edit profile",
    hint: "Teammate can change name, experience, contact, and other profile fields.",
  },
  {
    key: "canApply",
    label: "Apply (Kestrova)",
    hint: "Teammate can tailor resumes and submit applications for this profile.",
  },
  {
    key: "canViewAnalytics",
    label: "View analytics",
    hint: "Teammate can open Analytics and see metrics for this profile.",
  },
  {
    key: "canInterview",
    label: "Register interviews",
    hint: "Teammate can add and edit interviews on the calendar (includes participate in Co-pilot).",
  },
  {
    key: "canParticipateInterview",
    label: "Participate interviews",
    hint: "Teammate can participate in interview sessions; cannot add new interviews on the calendar.",
  },
  {
    key: "canViewInterviews",
    label: "View calendar",
    hint: "Teammate can see scheduled interviews only (no Co-pilot, no registering).",
  },
  {
    key: "canReviewCaptions",
    label: "Review captions",
    hint: "Teammate can open saved Co-pilot captions and session recordings for this profile.",
  },
];

/** Calendar and captions are not offered while an interview permission includes them. */
export function visibleSharePermissionRows(permissions: SharePermissions): readonly SharePermissionRow[] {
  // Without an interview permission all rows are offered, and the shared array itself is returned,
  // not a copy.
  if (!hasInterviewShare(permissions)) return SHARE_PERMISSION_ROWS;
  return SHARE_PERMISSION_ROWS.filter(
    ({ key }) => key !== "canViewInterviews" && key !== "canReviewCaptions",
  );
}

/**
 * Counts what is on and what could be on for one person. Both numbers depend on the current
 * permissions: for a role that can have everything, View alone gives 1 of 8, and turning on an
 * interview permission as well lowers the total to 6.
 */
export function countSharePermissions(
  permissions: SharePermissions,
  capabilities: SharePermissions,
): { enabled: number; allowed: number } {
  const allowed = visibleSharePermissionRows(permissions).filter(({ key }) => capabilities[key]);
  // Counted among the allowed rows only, so `enabled` can't exceed `allowed`, and a flag that is
  // set beyond the role's capabilities doesn't count.
  const enabled = allowed.filter(({ key }) => hasSharePermission(permissions, key));
  return { enabled: enabled.length, allowed: allowed.length };
}

/** Why a teammate of this role cannot be given the permission; undefined when they can. */
export function getShareRestrictionMessage(role: unknown, flag: SharePermissionFlag): string | undefined {
  // The role alone decides, not what is turned on now. For "member", `canApply` gives undefined
  // and `canEdit` gives the message.
  if (roleShareCapabilities(role)[flag]) return undefined;
  return `Not available for ${groupRoleLabel(role)} members.`;
}
