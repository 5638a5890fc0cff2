import type { GroupRole } from "../records/groups";
import { ownEntry, trimmedText } from "../values";

/** How each role is named and described, in the order in which they are listed. */
const ROLE_TEXTS: Readonly<Record<GroupRole, { label: string; description: string }>> = {
  owner: {
    label: "Group Owner",
    description: "Full group admin plus all workspace features.",
  },
  profile_manager: {
    label: "Profile Manager",
    description: "Profiles, Kestrova, Calendar, Co-pilot, and Analytics. No group admin.",
  },
  job_search_specialist: {
    label: "Job Search Specialist",
    description: "Kestrova job CRUD and Analytics only. No Profiles, Calendar, Co-pilot, or tailor credits.",
  },
  application_support: {
    label: "Job Application Support",
    description: "Kestrova apply and shared Profiles. No Calendar, Co-pilot, own profiles, or job delete.",
  },
};

export const GROUP_ROLES = Object.keys(ROLE_TEXTS) as GroupRole[];

const ACCESS_FEATURE_LABELS = {
  profiles: "Profiles",
  kestrova: "Kestrova (jobs)",
  calendar: "Calendar (interviews)",
  copilot: "Co-pilot (recordings)",
  projects: "Projects (context + chat)",
  chat: "Team chat",
  analytics: "Analytics",
  groups: "Group admin",
} as const;
export type AccessFeature = keyof typeof ACCESS_FEATURE_LABELS;
const ACCESS_FEATURES = Object.keys(ACCESS_FEATURE_LABELS) as AccessFeature[];

export const ACCESS_ACTION_LABELS = {
  read: "Read",
  create: "Create",
  update: "Update",
  delete: "Delete",
} as const;
export type AccessAction = keyof typeof ACCESS_ACTION_LABELS;
export const ACCESS_ACTIONS = Object.keys(ACCESS_ACTION_LABELS) as AccessAction[];

type AccessActions = Record<AccessAction, boolean>;

function allow(...actions: AccessAction[]): AccessActions {
  const entries = ACCESS_ACTIONS.map((action) => [action, actions.includes(action)]);
  return Object.fromEntries(entries) as AccessActions;
}

const all = allow(...ACCESS_ACTIONS);
const none = allow();
const read = allow("read");
const work = allow("read", "create", "update");

/** What each role may do in each area of the workspace. The same for every group. */
export const groupRolePermissions: Readonly<Record<GroupRole, Record<AccessFeature, AccessActions>>> = {
  owner: {
    profiles: all,
    kestrova: all,
    calendar: all,
    copilot: all,
    projects: all,
    chat: all,
    analytics: read,
    groups: all,
  },
  profile_manager: {
    profiles: all,
    kestrova: all,
    calendar: all,
    copilot: all,
    projects: all,
    chat: work,
    analytics: read,
    groups: read,
  },
  job_search_specialist: {
    profiles: none,
    kestrova: all,
    calendar: none,
    copilot: none,
    projects: none,
    chat: read,
    analytics: read,
    groups: read,
  },
  application_support: {
    profiles: read,
    kestrova: work,
    calendar: none,
    copilot: none,
    projects: none,
    chat: read,
    analytics: read,
    groups: read,
  },
};

/** Names that groups gave these roles before. */
const formerRoleNames: Readonly<Record<string, GroupRole>> = {
  manager: "profile_manager",
  member: "application_support",
};

/** Roles arrive as free text; whatever we do not know gets the least rights. */
export function normalizeGroupRole(role: unknown): GroupRole {
  const name = trimmedText(role).toLowerCase();
  const known = GROUP_ROLES.find((candidate) => candidate === name);
  return known ?? ownEntry(formerRoleNames, name) ?? "application_support";
}

export function roleAllows(role: unknown, feature: AccessFeature, action: AccessAction): boolean {
  const actions = ownEntry<AccessActions>(groupRolePermissions[normalizeGroupRole(role)], feature);
  return ownEntry(actions, action) ?? false;
}

const roleCheck = (feature: AccessFeature, action: AccessAction) => (role: unknown) =>
  roleAllows(role, feature, action);

export const roleCanReadProfiles = roleCheck("profiles", "read");
export const roleCanCreateProfiles = roleCheck("profiles", "create");
export const roleCanDeleteJobs = roleCheck("kestrova", "delete");
export const roleCanReadCalendar = roleCheck("calendar", "read");
export const roleCanCreateCalendar = roleCheck("calendar", "create");
export const roleCanReadCopilot = roleCheck("copilot", "read");
export const roleCanReadProjects = roleCheck("projects", "read");
export const roleCanReadChat = roleCheck("chat", "read");

export function roleCanUseTailorCredits(role: unknown): boolean {
  return normalizeGroupRole(role) !== "job_search_specialist";
}

export function roleFeatureMatrix(
  role: unknown,
): { feature: AccessFeature; label: string; actions: AccessActions }[] {
  const permissions = groupRolePermissions[normalizeGroupRole(role)];
  return ACCESS_FEATURES.map((feature) => ({
    feature,
    label: ACCESS_FEATURE_LABELS[feature],
    actions: { ...permissions[feature] },
  }));
}

// How roles are named and given

type AssignableGroupRole = Exclude<GroupRole, "owner">;

export const GROUP_ROLE_CHOICES = GROUP_ROLES.filter(
  (role): role is AssignableGroupRole => role !== "owner",
).map((value) => ({ value, ...ROLE_TEXTS[value] }));

export const GROUP_ROLE_OPTIONS = GROUP_ROLE_CHOICES.map(({ value, label }) => ({ value, label }));

export function groupRoleLabel(role: unknown): string {
  return ROLE_TEXTS[normalizeGroupRole(role)].label;
}

export function groupRoleDescription(role: unknown): string {
  return ROLE_TEXTS[normalizeGroupRole(role)].description;
}

/** What a member's role selector shows. */
export function assignableGroupRole(role: unknown): AssignableGroupRole {
  const normalized = normalizeGroupRole(role);
  return normalized === "owner" ? "application_support" : normalized;
}

function isGroupManager(clientId: string | null | undefined, managerClientId: string | null | undefined) {
  const id = trimmedText(clientId);
  return id !== "" && id === trimmedText(managerClientId);
}

/** The group's manager is its owner, whatever role the server names. */
export function isGroupOwner(
  role: unknown,
  ids: { clientId?: string | null; managerClientId?: string | null } = {},
): boolean {
  return isGroupManager(ids.clientId, ids.managerClientId) || normalizeGroupRole(role) === "owner";
}

export function memberRoleLabel(
  role: unknown,
  clientId: string | null | undefined,
  managerClientId: string | null | undefined,
): string {
  return isGroupManager(clientId, managerClientId) ? ROLE_TEXTS.owner.label : groupRoleLabel(role);
}
