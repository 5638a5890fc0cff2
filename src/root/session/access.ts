import {
  roleAllows,
  roleCanCreateProfiles,
  roleCanDeleteJobs,
  roleCanReadCalendar,
  roleCanReadChat,
  roleCanReadCopilot,
  roleCanReadProfiles,
  roleCanReadProjects,
  roleCanUseTailorCredits,
} from "#lib/people/groupRoles";
import { derive } from "#lib/store";
import { sessionGroup } from "./session";

/** What the role in the open group allows. A role that is missing or unknown gets the least rights. */
export function accessOfRole(role: string | undefined, { hasGroup = true } = {}) {
  return {
    canAccessProfiles: roleCanReadProfiles(role),
    canAccessInterviews: roleCanReadCalendar(role),
    canAccessCopilot: roleCanReadCopilot(role),
    canAccessProjects: roleCanReadProjects(role),
    canAccessChat: hasGroup && roleCanReadChat(role),
    canDeleteJobRows: roleCanDeleteJobs(role),
    canUseTailorCredits: roleCanUseTailorCredits(role),
    canCreateProfilesByRole: roleCanCreateProfiles(role),
    canEditProfiles: roleAllows(role, "profiles", "update"),
  };
}
export type Access = ReturnType<typeof accessOfRole>;

export const access = derive([sessionGroup], (group) =>
  accessOfRole(group?.role, { hasGroup: group !== undefined }),
);
