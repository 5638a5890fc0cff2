import { roleAllows } from "../../../src/lib/people/groupRoles";
import type { GroupProfileSummary } from "../../../src/lib/records/groups";
import type { StoredProfile } from "../../data";
import { requireRole, seenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { removeProfile } from "../profiles/records";

/** The profiles of all members, on the page of the group. */
export function groupProfileRoutes(server: Server): void {
  const { routes, data } = server;

  /** Everyone may look at the group's page. Who does not run the group finds there what they see elsewhere too. */
  routes.member("GET /api/groups/:orgId/profiles", ({ member }) => {
    const isManager = roleAllows(member.role, "groups", "update");
    const describe = ({ id, ownerId, content }: StoredProfile): GroupProfileSummary => {
      const { name, fullName, nationalityCode } = content;
      return { id, ownerId, name, fullName, nationalityCode };
    };
    const profiles = [...data.profiles.held(member.orgId).values()];
    return {
      profiles: profiles.filter((profile) => isManager || seenBy(data, member, profile)).map(describe),
    };
  });

  routes.member("DELETE /api/groups/:orgId/profiles/:id", ({ member, session, params }) => {
    requireRole(member, "groups", "update");
    const profile = data.profiles.find({ orgId: member.orgId, id: params.id });
    if (profile) removeProfile(server, profile, session.id);
  });
}
