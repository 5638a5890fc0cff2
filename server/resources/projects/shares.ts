/*
 * Lets the owner of a project see, add and remove its collaborators and search for teammates to
 * add. Every route goes through ownProject first, so a collaborator cannot pass access on. Access
 * itself is just the list of ids on the project record; people are looked up only for the reply.
 */
import type { ProjectShareApi } from "#lib/api/projects";
import { memberDisplayName } from "#lib/people/displayNames";
import { roleCanReadProjects } from "#lib/people/groupRoles";
import { trimmedText } from "#lib/values";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { findPerson, isFoundBy } from "../accounts/people";
import { announceProject, answer, hasAccess, ownProject } from "./projectRecords";

export function projectShareRoutes(server: Server): void {
  const { routes, data } = server;
  const shareOf = (id: string) => ({ collaboratorClientId: id, collaborator: findPerson(server, id) });

  routes.member<ProjectShareApi>({
    "GET /api/projects/:projectId/shares": (call) =>
      answer({ shares: ownProject(data, call).collaboratorIds.map(shareOf) }),

    "GET /api/projects/:projectId/shareable-users": (call) => {
      const project = ownProject(data, call);
      // The role and access filters run on the member records, before people are looked up. A
      // member for whom no person is found becomes an empty list and drops out.
      const users = data.members
        .list({ orgId: project.orgId })
        .filter(({ clientId, role }) => roleCanReadProjects(role) && !hasAccess(project, clientId))
        .flatMap(({ clientId }) => findPerson(server, clientId) ?? [])
        .filter(isFoundBy(call.query.search))
        .sort((a, b) => memberDisplayName(a).localeCompare(memberDisplayName(b)));
      return answer({ users });
    },

    "POST /api/projects/:projectId/shares": (call) => {
      const project = ownProject(data, call);
      const clientId = trimmedText(call.body.collaboratorClientId);
      const teammate = data.members.find({ orgId: project.orgId, clientId });
      if (!teammate || clientId === project.ownerClientId)
        throw refuse(400, "Choose a teammate to share with.");
      if (!roleCanReadProjects(teammate.role)) throw refuse(400, "This teammate's role cannot use projects.");
      // The set keeps one of each id, so sharing twice changes nothing but the order: adding b to
      // a, b gives b, a.
      const collaboratorIds = [...new Set([clientId, ...project.collaboratorIds])];
      announceProject(server, data.projects.put({ ...project, collaboratorIds }), call);
      return answer({ share: shareOf(clientId) });
    },

    "DELETE /api/projects/:projectId/shares/:clientId": (call) => {
      const project = ownProject(data, call);
      const collaboratorIds = project.collaboratorIds.filter((id) => id !== call.params.clientId);
      // An id that is not on the list leaves it as it was and is no error. The announcement below
      // gets the record from before the change, which still names the person removed.
      data.projects.put({ ...project, collaboratorIds });
      announceProject(server, project, call);
      return answer({});
    },
  });
}
