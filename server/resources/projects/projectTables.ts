import type { Project, ProjectChatMessage, ProjectChatSession, ProjectMaterial } from "#lib/records/projects";
import type { Store } from "../../frame/store";
import { CUT_NOTE } from "./fileText";
import { shortened } from "./projectRecords";

export interface StoredProject
  extends Pick<
    Project,
    "id" | "name" | "icon" | "profileId" | "profileName" | "ownerClientId" | "instructions" | "chainRootId"
  > {
  orgId: string;
  collaboratorIds: string[];
  /** Material of the hiring path that somebody deleted. No sync brings it back. */
  deletedMaterialIds: string[];
}

/** What tells who may see it. */
export type LightProject = Omit<StoredProject, "instructions" | "deletedMaterialIds">;

export interface StoredMaterial extends Omit<ProjectMaterial, "content" | "contentPreview" | "isCut"> {
  projectId: string;
  content: string;
  /** Material of the hiring path whose text a person has written anew. No sync touches it. */
  isEdited?: true;
  /** A title that a person gave. A sync leaves it, and keeps the text up to date. */
  isRetitled?: true;
  /** An upload whose content only says that it could not be read. */
  isUnread?: true;
}

/** As the list shows it, with the beginning of its text. */
export type LightMaterial = Omit<ProjectMaterial, "content">;

const PREVIEW_CHARS = 400;

export function lightMaterial(material: StoredMaterial): LightMaterial {
  const { projectId, isEdited, isRetitled, isUnread, content, ...shown } = material;
  const isCut = content.endsWith(CUT_NOTE) || undefined;
  return { ...shown, isCut, contentPreview: shortened(content.trim(), PREVIEW_CHARS) };
}

export interface StoredProjectChat extends ProjectChatSession {
  projectId: string;
}

export interface StoredProjectMessage extends ProjectChatMessage {
  projectId: string;
  /** What could be read of each attachment, for the questions that follow. */
  attachmentTexts?: string[];
}

/** An upload, by the id of its material, or an attachment, by its asset id. */
export const projectFileId = (projectId: string, id: string) => `project:${projectId}:${id}`;

export function projectTables({ collection, searchIndex }: Store) {
  return {
    projects: collection<StoredProject, LightProject>("projects", {
      key: ["orgId", "id"],
      hold: ({ instructions, deletedMaterialIds, ...light }) => light,
    }),
    projectMaterials: collection<StoredMaterial, LightMaterial>("project_materials", {
      key: ["projectId", "id"],
      hold: lightMaterial,
      shelfVersion: 1,
      indexes: [
        ["projectId", "materialRole", "title"],
        ["projectId", "type"],
      ],
    }),
    projectPassages: searchIndex("project_passages"),
    projectChats: collection<StoredProjectChat>("project_chats", { key: ["projectId", "id"] }),
    projectMessages: collection<StoredProjectMessage>("project_messages", {
      key: ["projectId", "sessionId", "id"],
    }),
  };
}
