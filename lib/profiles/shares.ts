/*
 * Works out what a share of a resume profile grants and, from that, what the current user may do
 * with the profile. Flags from a server row or an edited draft are limited by the teammate's group
 * role in clampSharePermissions and then completed by expandSharePermissions, so drafts are
 * compared and saved with a consistent set. On the reading side a profile is sorted into owned,
 * shared or neither, and the list filters and canProfileAccess build on that. No state is kept:
 * functions return new records and lists and leave their input as it was.
 */
import { type AccessAction, type AccessFeature, normalizeGroupRole } from "../people/groupRoles";
import type { GroupRole } from "../records/groups";
import {
  type ProfileShareDraft,
  type ProfileShareEntry,
  type ProfileShareRow,
  type ProfileShareSync,
  type ResumeProfile,
  SHARE_PERMISSION_FLAGS,
  type SharePermissionFlag,
  type SharePermissions,
} from "../records/profiles";
import { asList, isRecord } from "../values";

type MaybePermissions = Partial<SharePermissions> | null | undefined;

// Permission records

function permissionsWhere(isOn: (flag: SharePermissionFlag) => boolean): SharePermissions {
  // Gives a record with every flag, keyed in the order of SHARE_PERMISSION_FLAGS whatever the
  // source. Serialized drafts rely on that order.
  const entries = SHARE_PERMISSION_FLAGS.map((flag) => [flag, isOn(flag)]);
  return Object.fromEntries(entries) as SharePermissions;
}

/**
 * Frozen because it is shared; toggling and clamping return a spread copy of it, which can be
 * changed.
 */
export const NO_SHARE_PERMISSIONS: Readonly<SharePermissions> = Object.freeze(permissionsWhere(() => false));

/** Only a flag that is exactly true grants anything. */
export function hasSharePermission(permissions: MaybePermissions, flag: SharePermissionFlag): boolean {
  return permissions?.[flag] === true;
}

function hasAny(permissions: MaybePermissions, ...flags: readonly SharePermissionFlag[]): boolean {
  return flags.some((flag) => hasSharePermission(permissions, flag));
}

/**
 * Reads the known flags and drops other keys, without expanding. A value that isRecord refuses
 * gives undefined, not an all-false record, and isProfileOwner treats the two differently.
 */
export function normalizeSharePermissions(value: unknown): SharePermissions | undefined {
  return isRecord(value) ? permissionsWhere((flag) => value[flag] === true) : undefined;
}

export function hasAnySharePermission(permissions: MaybePermissions): boolean {
  return hasAny(permissions, ...SHARE_PERMISSION_FLAGS);
}

/** Turns on what the granted flags include. Presets come with applying and are never granted alone. */
export function expandSharePermissions<T extends SharePermissions>(permissions: T): T {
  const hasInterviews = hasInterviewShare(permissions);
  // The values are computed from the flags passed in, not from one another's results:
  // canUsePresets alone still turns canView on while being switched off itself. Overridden keys
  // keep their place from the spread, so the key order survives.
  return {
    ...permissions,
    canView: hasAnySharePermission(permissions),
    canUsePresets: permissions.canApply === true,
    canParticipateInterview: hasInterviews,
    canViewInterviews: hasInterviews || permissions.canViewInterviews === true,
    canReviewCaptions: hasInterviews || permissions.canReviewCaptions === true,
  };
}

export function expandOptionalSharePermissions(
  permissions: SharePermissions | null | undefined,
): SharePermissions | undefined {
  return permissions ? expandSharePermissions(permissions) : undefined;
}

/** One click on a toggle. Without viewing, nothing remains. */
export function toggleSharePermission(
  permissions: SharePermissions,
  flag: SharePermissionFlag,
  value: boolean,
): SharePermissions {
  // Has to come before the expansion, which would turn canView on again as long as another flag is
  // set.
  if (flag === "canView" && !value) return { ...NO_SHARE_PERMISSIONS };
  // Presets are cleared together with applying, so they cannot keep canView on through the
  // expansion. For any other flag this is false, and spreading false adds nothing.
  const presets = flag === "canApply" && { canUsePresets: value };
  return expandSharePermissions({ ...permissions, [flag]: value, ...presets });
}

export function permitsProfileView(permissions: MaybePermissions): boolean {
  return hasAny(permissions, "canView");
}

export function permitsCalendarView(permissions: MaybePermissions): boolean {
  return hasAny(permissions, "canViewInterviews", "canInterview", "canParticipateInterview");
}

export function hasInterviewShare(permissions: MaybePermissions): boolean {
  return hasAny(permissions, "canInterview", "canParticipateInterview");
}

/** Whoever registers interviews takes part in their sessions too. */
export const permitsInterviewSessions = hasInterviewShare;

// What a teammate's group role allows

const everything = permissionsWhere(() => true);
/**
 * A role that gets canInterview or canApply must also list the flags these bring, because
 * clampSharePermissions expands after the cut and would add them regardless.
 */
const shareCapabilities: Readonly<Record<GroupRole, SharePermissions>> = {
  owner: everything,
  profile_manager: everything,
  job_search_specialist: permissionsWhere(() => false),
  application_support: permissionsWhere((flag) =>
    ["canView", "canApply", "canUsePresets", "canViewAnalytics"].includes(flag),
  ),
};

export function roleShareCapabilities(role: unknown): SharePermissions {
  // A copy, so that a caller cannot change the table itself.
  return { ...shareCapabilities[normalizeGroupRole(role)] };
}

export function clampSharePermissions(role: unknown, requested: MaybePermissions): SharePermissions {
  const capabilities = roleShareCapabilities(role);
  // The request must hold canView itself: canEdit alone gives nothing here, although expanding it
  // would turn viewing on.
  if (!capabilities.canView || !permitsProfileView(requested)) return { ...NO_SHARE_PERMISSIONS };
  // Keeps the flags that both role and request have. For application_support, a request of
  // canView, canApply and canEdit loses canEdit and ends as canView, canApply and canUsePresets.
  return expandSharePermissions(
    permissionsWhere((flag) => capabilities[flag] && hasSharePermission(requested, flag)),
  );
}

export function blankSharePermissionsForRole(role: unknown): SharePermissions {
  return clampSharePermissions(role, NO_SHARE_PERMISSIONS);
}

// The draft that is edited, compared and saved

export function normalizeServerShare(row: ProfileShareRow): ProfileShareEntry {
  const { collaboratorClientId, collaborator, collaboratorRole } = row;
  // The row itself serves as the permissions, since its flags lie beside the collaborator fields.
  const permissions = clampSharePermissions(collaboratorRole, row);
  return { collaboratorClientId, permissions, collaborator, collaboratorRole };
}

export function buildProfileShareDraft(
  profileId: string,
  rows: readonly ProfileShareRow[],
): ProfileShareDraft {
  return { profileId, shares: rows.map(normalizeServerShare) };
}

/** Drafts that grant the same come out the same, member for member. */
export function normalizeShareDraft(draft: ProfileShareDraft): ProfileShareDraft {
  // Clamps again because flags may have been edited since the draft was built. The mapped array is
  // new, so sorting it by collaborator id leaves draft.shares in its own order. The field order
  // written here decides the serialized text.
  const shares = draft.shares
    .map(({ collaboratorClientId, permissions, collaborator, collaboratorRole }) => ({
      collaboratorClientId,
      permissions: clampSharePermissions(collaboratorRole, permissions),
      collaborator,
      collaboratorRole,
    }))
    .sort((a, b) => a.collaboratorClientId.localeCompare(b.collaboratorClientId));
  return { profileId: draft.profileId, shares };
}

export function serializeProfileShareDraft(draft: ProfileShareDraft): string {
  return JSON.stringify(normalizeShareDraft(draft));
}

export function buildProfileShareSync(draft: ProfileShareDraft): ProfileShareSync {
  const { profileId, shares } = normalizeShareDraft(draft);
  // Only the id and its flags are passed on, side by side. A share with all flags off is still
  // listed.
  return {
    profileId,
    shares: shares.map(({ collaboratorClientId, permissions }) => ({ collaboratorClientId, ...permissions })),
  };
}

// What the current user may do with a profile. Without a signed-in client id every profile is owned.

export type AccessedProfile = Pick<ResumeProfile, "id" | "profileAccess" | "sharePermissions">;

/**
 * Any other value becomes undefined, and isProfileOwner then goes by whether share flags are
 * present.
 */
export function normalizeProfileAccessKind(value: unknown): ResumeProfile["profileAccess"] {
  return value === "owner" || value === "collaborator" ? value : undefined;
}

/**
 * An all-false sharePermissions record still marks the profile as shared; only a missing one lets
 * a profile without an access kind count as the user's own.
 */
export function isProfileOwner(profile: AccessedProfile, clientId: string): boolean {
  if (!clientId || profile.profileAccess === "owner") return true;
  // A profile made on this device has no access record yet; one with share flags is somebody else's.
  return profile.profileAccess !== "collaborator" && !profile.sharePermissions;
}

export function isProfileCollaborator(profile: AccessedProfile, clientId: string): boolean {
  return clientId !== "" && profile.profileAccess === "collaborator";
}

/** Whether the profile is shared with the user and at least one of the permissions is on. */
export function isSharedWith(
  profile: AccessedProfile,
  clientId: string,
  ...flags: readonly SharePermissionFlag[]
): boolean {
  return isProfileCollaborator(profile, clientId) && hasAny(profile.sharePermissions, ...flags);
}

type ProfilePredicate = (profile: AccessedProfile, clientId: string) => boolean;

/**
 * Owners pass outright, collaborators with any one of the flags. Flags are read as stored, without
 * expansion, which is why captionReviewProfiles names the interview flags as well.
 */
function ownedOrShared(...flags: readonly SharePermissionFlag[]): ProfilePredicate {
  return (profile, clientId) =>
    isProfileOwner(profile, clientId) || isSharedWith(profile, clientId, ...flags);
}

export const canEditProfile = ownedOrShared("canEdit");
export const canViewProfilePresets = ownedOrShared("canView", "canApply", "canUsePresets");
export const canAddProfilePresets = ownedOrShared("canApply", "canEdit", "canUsePresets");
export const canRemoveProfilePresets: ProfilePredicate = isProfileOwner;

const isInterviewShared = ownedOrShared("canInterview");

export function isInterviewProfile(profile: AccessedProfile, clientId: string): boolean {
  // A profile with an empty id is refused even to its owner.
  return profile.id !== "" && isInterviewShared(profile, clientId);
}

function profilesWhere(passes: ProfilePredicate) {
  return <T extends AccessedProfile>(profiles: readonly T[], clientId: string): T[] =>
    profiles.filter((profile) => passes(profile, clientId));
}

export const ownedProfiles = profilesWhere(isProfileOwner);
export const sharedViewableProfiles = profilesWhere((profile, clientId) =>
  isSharedWith(profile, clientId, "canView"),
);
/** Profiles to tailor and apply for. */
export const applicableProfiles = profilesWhere(ownedOrShared("canApply"));
/**
 * A collaborator needs both flags. One isSharedWith call with the two would accept either, hence
 * two calls.
 */
export const analyticsProfiles = profilesWhere(
  (profile, clientId) =>
    isProfileOwner(profile, clientId) ||
    (isSharedWith(profile, clientId, "canView") && isSharedWith(profile, clientId, "canViewAnalytics")),
);
/** Profiles to register interviews and calendar holds for. */
export const interviewProfiles = profilesWhere(isInterviewProfile);
/** Profiles whose saved Co-pilot sessions may be reviewed. */
export const captionReviewProfiles = profilesWhere(
  ownedOrShared("canReviewCaptions", "canParticipateInterview", "canInterview"),
);

export interface ProfileAccess {
  kind: "owner" | "collaborator" | "none";
  /** Only of a collaborator. */
  permissions: SharePermissions | null;
}

export function profileAccessFor(profile: AccessedProfile, clientId: string): ProfileAccess {
  if (isProfileOwner(profile, clientId)) return { kind: "owner", permissions: null };
  if (!isProfileCollaborator(profile, clientId)) return { kind: "none", permissions: null };
  // Expanded here because sharePermits reads single flags directly. A collaborator whose
  // permissions are missing keeps that kind, with every flag off.
  const permissions = expandSharePermissions(profile.sharePermissions ?? NO_SHARE_PERMISSIONS);
  return { kind: "collaborator", permissions };
}

function sharePermits(permissions: SharePermissions, feature: AccessFeature, action: AccessAction): boolean {
  const reads = action === "read";
  // Jobs are decided before viewing: whoever applies or interviews for a profile needs its jobs.
  if (feature === "kestrova") {
    // An interview flag is enough for reading, but any other action takes canApply.
    return reads
      ? hasAny(permissions, "canView", "canApply") || permitsCalendarView(permissions)
      : permissions.canApply;
  }
  if (!permissions.canView) return false;
  switch (feature) {
    case "profiles":
      return reads || (action === "update" && permissions.canEdit);
    case "calendar":
      // Viewing or taking part in interviews only opens the calendar for reading; changing it
      // takes canInterview.
      return reads ? permitsCalendarView(permissions) : permissions.canInterview;
    case "copilot":
      // An interview flag allows every action here, canReviewCaptions only reading.
      return permitsInterviewSessions(permissions) || (reads && permissions.canReviewCaptions);
    case "analytics":
      return reads && permissions.canViewAnalytics;
    default:
      return false;
  }
}

/** What the profile's share allows; the user's group role is a question of its own. */
export function canProfileAccess(
  { kind, permissions }: ProfileAccess,
  feature: AccessFeature,
  action: AccessAction,
): boolean {
  // Analytics can only be read, even by an owner.
  if (kind === "owner") return feature !== "analytics" || action === "read";
  return permissions !== null && sharePermits(permissions, feature, action);
}

/** The profile that the jobs workspace starts on: a selected one that may be tailored for, else the next best. */
export function pickDefaultProfileId(
  profiles: readonly AccessedProfile[],
  selection: { selectedProfileId?: unknown; selectedProfileIds?: unknown },
  clientId: string,
): string {
  const known = new Set(profiles.map(({ id }) => id).filter(Boolean));
  // The list comes before the single id, and this order is the priority used below. Ids that match
  // no given profile are dropped.
  const selected = [...asList(selection.selectedProfileIds), selection.selectedProfileId].filter(
    (id): id is string => typeof id === "string" && known.has(id),
  );
  const applicable = applicableProfiles(profiles, clientId).map(({ id }) => id);
  // Falls from a selected applicable profile to the first applicable one, then to the first
  // selected one, then to empty text. With analysed and applied selected and only applied
  // applicable, the result is applied.
  return selected.find((id) => applicable.includes(id)) ?? applicable[0] ?? selected[0] ?? "";
}
