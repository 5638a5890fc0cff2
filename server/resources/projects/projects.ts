/*
 * Creates, lists, edits and deletes projects, and hooks up the routes for their materials, chats
 * and shares. A project starts from an interview or a profile that its owner can see, is stored,
 * and is then filled by syncHiringPath. The routes find a project through requireProject where
 * collaborators may act and through ownProject where only the owner may. Edits and deletions are
 * written first and announced afterwards.
 */
import type { Unchecked } from "#lib/api/kinds";
import type { NewProject, ProjectRecordApi } from "#lib/api/projects";
import { createId } from "#lib/ids";
import {
  buildCaptionGroupsFromInterviews,
  chainRootOf,
  isProjectIconId,
  normalizeProjectIconId,
  PROJECT_MAX_INSTRUCTIONS_CHARS,
} from "#lib/projects";
import { asRecord, firstText, trimmedText } from "#lib/values";
import type { Member } from "../../data";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { eachOf } from "../../frame/entries";
import { refuse } from "../../frame/refusals";
import { requireRole, visibleProfile } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { projectChatRoutes, removeChat } from "./chats";
import { interviewsSeenBy, syncHiringPath } from "./hiringPath";
import { materialRoutes, removeMaterial } from "./materials";
import {
  announceProject,
  answer,
  describeProject,
  ownProject,
  projectsOf,
  readTitle,
  requireProject,
} from "./projectRecords";
import type { LightProject, StoredProject } from "./projectTables";
import { projectShareRoutes } from "./shares";

export function addProject(server: Server, owner: Member, given: Unchecked<NewProject>): StoredProject {
  const { data } = server;
  const name = readTitle(given.name);
  if (!name) throw refuse(400, "Enter a project name first.");
  const anchorId = firstText(given.interviewId, given.chainRootId);
  // The search covers only interviews this owner can see, so one that is hidden from them is
  // refused in the same way as one that does not exist.
  const anchor = interviewsSeenBy(data, owner).find(({ id }) => id === anchorId);
  if (anchorId && !anchor) throw refuse("INTERVIEW_NOT_FOUND");
  // The interview's profile wins over a profile sent along, so a project cannot mix the rounds of
  // one profile with the text of another.
  const profileId = anchor?.profileId ?? trimmedText(given.profileId);
  if (!profileId) throw refuse(400, "Select a profile for this project.");
  const profile = visibleProfile(data, owner, profileId);
  // The record is stored before the sync, which works on the stored project. The chain root is
  // kept rather than the chosen interview: a project opened from round 2 gets the root of that
  // chain and so belongs to all its rounds. A project made from a profile alone has an empty root.
  const project = data.projects.put({
    orgId: owner.orgId,
    id: createId(),
    name,
    icon: normalizeProjectIconId(given.icon),
    profileId,
    profileName: firstText(profile.fullName, profile.name),
    ownerClientId: owner.clientId,
    instructions: "",
    chainRootId: anchor ? chainRootOf(anchor) : "",
    collaboratorIds: [],
    deletedMaterialIds: [],
  });
  syncHiringPath(server, project);
  return project;
}

/**
 * A text that is too long is refused, not cut, and one of exactly the maximum length passes. The
 * text is returned untrimmed, so spaces around it are kept.
 */
const instructionReader: Readers<Pick<StoredProject, "instructions">> = {
  instructions(sent) {
    if (typeof sent === "string" && sent.length <= PROJECT_MAX_INSTRUCTIONS_CHARS) return sent;
    throw refuse(400, `Instructions are a text of at most ${PROJECT_MAX_INSTRUCTIONS_CHARS} characters.`);
  },
};

export function projectRoutes(server: Server): void {
  const { routes, data } = server;
  const describe = (project: StoredProject, { clientId }: Member) =>
    describeProject(server, project, clientId);
  // The list holds light records, so the whole one is fetched by its key. The result is undefined
  // if the project is gone.
  const describeWhole = ({ orgId, id }: LightProject, member: Member) => {
    const project = data.projects.find({ orgId, id });
    return project && describe(project, member);
  };

  routes.member<ProjectRecordApi>(
    {
      "GET /api/projects": ({ member }) =>
        answer({ projects: eachOf(projectsOf(data, member), (project) => describeWhole(project, member)) }),

      "GET /api/projects/caption-groups": ({ member }) => {
        requireRole(member, "projects", "read");
        return answer({ captionGroups: buildCaptionGroupsFromInterviews(interviewsSeenBy(data, member)) });
      },

      "GET /api/projects/linked": ({ member, query }) => {
        const interview = data.interviews.held(member.orgId).get(trimmedText(query.interviewId));
        const project = projectsOf(data, member).find(
          ({ chainRootId }) => interview && chainRootId === chainRootOf(interview),
        );
        return answer({ project: project && describeWhole(project, member) });
      },

      "POST /api/projects": ({ member, body }) => {
        requireRole(member, "projects", "create");
        return answer({ project: describe(addProject(server, member, body), member) });
      },

      "PATCH /api/projects/:projectId": (call) => {
        const { icon, base, replace, ...sent } = call.body;
        // The mere presence of an icon calls for the owner, even if instructions come with it.
        // Without one a collaborator may edit too.
        const project = icon === undefined ? requireProject(data, call) : ownProject(data, call);
        if (icon !== undefined && !isProjectIconId(icon))
          throw refuse(400, "Choose one of the project icons.");
        // Three states meet here: what the sender last saw, what they made of it, and what is
        // stored now. If they saw A and wrote B while somebody else stored C, settleEdits gets A
        // as base, B as edited and C as the project, and can tell their change from the other one.
        const seen = withSent(project, instructionReader, asRecord(base));
        const edited = { ...withSent(seen, instructionReader, sent), icon: icon ?? project.icon };
        const changed = data.projects.put(settleEdits({ base: seen, edited }, project, replace));
        announceProject(server, changed, call);
        return answer({ project: describe(changed, call.member) });
      },

      "DELETE /api/projects/:projectId": (call) => {
        const project = ownProject(data, call);
        const { orgId, id: projectId } = project;
        // The materials are copied into an array first, because removeMaterial changes the
        // collection being walked. The project's own record goes last, after everything filed
        // under its id.
        for (const material of [...data.projectMaterials.held(projectId).values()])
          removeMaterial(server, { projectId, id: material.id });
        for (const chat of data.projectChats.list({ projectId })) removeChat(server, chat);
        data.projects.remove({ orgId, id: projectId });
        announceProject(server, project, call);
        return answer({});
      },

      "POST /api/projects/:projectId/sync-hiring-path": (call) =>
        answer(syncHiringPath(server, requireProject(data, call))),
    },
    { "GET /api/projects": { inTurn: true } },
  );

  materialRoutes(server);
  projectChatRoutes(server);
  projectShareRoutes(server);
}
