import { PROJECT_MAX_TITLE_CHARS } from "#lib/projects";
import type { Project } from "#lib/records/projects";
import { asText, firstText, singleSpaced } from "#lib/values";
import type { Data, Member } from "../../data";
import { change } from "../../frame/live";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { AccountCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { findPerson } from "../accounts/people";
import type { LightProject, StoredProject } from "./projectTables";

/** Answers about projects travel in an envelope, also those with nothing to say. */
export const answer = <Data extends object>(data: Data) => ({ data });

/** What is looked at to find a project, whatever is asked about it. */
export interface ProjectCall {
  member: Member;
  params: { projectId: string };
}

export function hasAccess({ ownerClientId, collaboratorIds }: LightProject, clientId: string): boolean {
  return ownerClientId === clientId || collaboratorIds.includes(clientId);
}

/** The newest first. */
export function projectsOf(data: Data, member: Member): LightProject[] {
  requireRole(member, "projects", "read");
  const projects = [...data.projects.held(member.orgId).values()].reverse();
  return projects.filter((project) => hasAccess(project, member.clientId));
}

/** The one guard of all that a project holds. It asks the data anew, so it also serves after a handler has waited. */
export function requireProject(
  data: Data,
  { member: { orgId, clientId }, params }: ProjectCall,
): StoredProject {
  const member = data.members.find({ orgId, clientId });
  if (member) requireRole(member, "projects", "read");
  const project = member && data.projects.find({ orgId, id: params.projectId });
  if (!project || !hasAccess(project, clientId)) throw refuse(404, "Project not found.");
  return project;
}

export function ownProject(data: Data, call: ProjectCall): StoredProject {
  const project = requireProject(data, call);
  if (project.ownerClientId === call.member.clientId) return project;
  throw refuse(403, "Only the project's owner can do that.");
}

export function describeProject(server: Server, project: StoredProject, readerId: string): Project {
  const { orgId, collaboratorIds, deletedMaterialIds, ...shown } = project;
  const owner = findPerson(server, project.ownerClientId);
  const profile = server.data.profiles.held(orgId).get(project.profileId)?.content;
  return {
    ...shown,
    profileName: firstText(profile?.fullName, profile?.name, project.profileName),
    ownerUsername: owner?.username ?? "",
    ownerEmail: owner?.email ?? "",
    ownerFullName: owner?.fullName ?? "",
    isShared: project.ownerClientId !== readerId,
  };
}

/** For the others who see it, or did until now: it, its sources or its chats are not what they were. */
export function announceProject(
  { live }: Server,
  project: StoredProject,
  { session }: Partial<Pick<AccountCall, "session">>,
): void {
  const { orgId } = project;
  live.tell((reader) =>
    reader.orgId === orgId && reader.sessionId !== session?.id && hasAccess(project, reader.clientId)
      ? change("projects.changed", { orgId })
      : undefined,
  );
}

/** Of a project, a material or a chat; "" when none was given. */
export function readTitle(value: unknown): string {
  const title = singleSpaced(asText(value));
  if (title.length <= PROJECT_MAX_TITLE_CHARS) return title;
  throw refuse(400, `A name takes at most ${PROJECT_MAX_TITLE_CHARS} characters.`);
}

/** Of a title that nobody typed. */
export const MADE_TITLE_CHARS = 60;

/** The beginning of a text, ending with a whole word where it has one. */
export function shortened(text: string, length: number): string {
  if (text.length <= length) return text;
  return `${text.slice(0, length).replace(/\s+\S*$|\p{Cs}$/u, "")}…`;
}

/** What a removed member owned goes to the heir, and what was shared with them is so no longer. Answers which they were. */
export function leaveProjects({ data }: Server, orgId: string, clientId: string, heirId: string): string[] {
  const left = data.projects.list({ orgId }).filter((project) => hasAccess(project, clientId));
  for (const project of left) {
    const ownerClientId = project.ownerClientId === clientId ? heirId : project.ownerClientId;
    const collaboratorIds = project.collaboratorIds.filter((id) => id !== clientId && id !== ownerClientId);
    data.projects.put({ ...project, ownerClientId, collaboratorIds });
  }
  return left.map(({ id }) => id);
}
