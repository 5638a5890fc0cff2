/*
 * Declares the addresses under /api/projects as rows of query, body and reply, for the project
 * records, their materials, their chats and their shares. Field types are picked from the record
 * types, so renaming a field there stops this from compiling until it follows. Answers come inside
 * `data`, except for a chat attachment, which arrives as a file. The four tables are joined at the
 * end into one.
 */
import type { Person } from "../records/groups";
import type {
  CaptionGroup,
  HiringPathSyncResult,
  Project,
  ProjectChatMessage,
  ProjectChatReply,
  ProjectChatSession,
  ProjectMaterial,
  ProjectShare,
} from "../records/projects";
import type { Based, Data, FileReply, Nothing } from "./kinds";

/** A file travels as text. */
export interface FileUpload {
  fileName: string;
  mimeType: string;
  dataBase64: string;
}

export interface NewProject extends Pick<Project, "name" | "icon" | "profileId"> {
  /** When it starts from an interview's captions. */
  interviewId?: string;
  captionSessionId?: string;
  chainRootId?: string;
}

/** What is said of a source when it is put on file. */
export type Filing = Pick<ProjectMaterial, "occurredAt" | "materialRole">;

/**
 * `Required` takes away any optional marks, so whoever holds this has all three fields. The PATCH
 * below loosens that again for its body, though not for its `base`.
 */
export type MaterialText = Required<Pick<ProjectMaterial, "title" | "content" | "materialRole">>;

type OneMaterial = Data<{ material: ProjectMaterial }>;
type OneChat = Data<{ session: ProjectChatSession }>;

export interface ProjectRecordApi {
  "GET /api/projects": { reply: Data<{ projects: Project[] }> };
  "GET /api/projects/caption-groups": { reply: Data<{ captionGroups: CaptionGroup[] }> };
  /** The one that follows the hiring path of an interview. */
  "GET /api/projects/linked": { query: { interviewId: string }; reply: Data<{ project?: Project }> };
  "POST /api/projects": { body: NewProject; reply: Data<{ project: Project }> };
  "PATCH /api/projects/:projectId": {
    /**
     * An icon may be changed here, but `base` has room for the instructions alone: `{ icon,
     * instructions, base: { instructions } }`.
     */
    body: Partial<Pick<Project, "icon" | "instructions">> & Based<Partial<Pick<Project, "instructions">>>;
    reply: Data<{ project: Project }>;
  };
  "DELETE /api/projects/:projectId": { reply: Data };
  "POST /api/projects/:projectId/sync-hiring-path": {
    body: Nothing;
    reply: Data<HiringPathSyncResult>;
  };
}

export interface ProjectMaterialApi {
  /** With their texts, unless these are not wanted. */
  "GET /api/projects/:projectId/materials": {
    /**
     * The reply has the same type either way, so the compiler does not warn a caller who asked for
     * "none" and then reads the texts.
     */
    query: { content?: "none" };
    reply: Data<{ materials: ProjectMaterial[] }>;
  };
  "GET /api/projects/:projectId/materials/:materialId": { reply: OneMaterial };
  "POST /api/projects/:projectId/materials": {
    /**
     * `type` is any string to the compiler, so a handler cannot count on a known kind. The text
     * must be given, while the title may be missing.
     */
    body: Filing & { type: string; title?: string; content: string };
    reply: OneMaterial;
  };
  "POST /api/projects/:projectId/materials/upload": { body: Filing & FileUpload; reply: OneMaterial };
  "PATCH /api/projects/:projectId/materials/:materialId": {
    /**
     * One changed field is enough, but a `base` that is sent must hold title, content and role
     * together.
     */
    body: Partial<MaterialText> & Based<MaterialText>;
    reply: OneMaterial;
  };
  "DELETE /api/projects/:projectId/materials/:materialId": { reply: Data };
}

export interface ProjectChatApi {
  "GET /api/projects/:projectId/chat/sessions": { reply: Data<{ sessions: ProjectChatSession[] }> };
  "POST /api/projects/:projectId/chat/sessions": { body: { title?: string }; reply: OneChat };
  "PATCH /api/projects/:projectId/chat/sessions/:sessionId": {
    body: { title: string } & Based<{ title: string }>;
    reply: OneChat;
  };
  "DELETE /api/projects/:projectId/chat/sessions/:sessionId": { reply: Data };
  "GET /api/projects/:projectId/chat/sessions/:sessionId/messages": {
    reply: Data<{ messages: ProjectChatMessage[] }>;
  };
  /** Answers once the answer is there, and stored. */
  "POST /api/projects/:projectId/chat": {
    /**
     * The session is named in the body and not in the address, so a caller needs the id of one
     * before the first message.
     */
    body: { message: string; sessionId: string; attachments?: FileUpload[] };
    reply: Data<ProjectChatReply>;
  };
  "GET /api/projects/:projectId/chat/attachments/:assetId": { reply: FileReply };
}

export interface ProjectShareApi {
  "GET /api/projects/:projectId/shares": { reply: Data<{ shares: ProjectShare[] }> };
  "GET /api/projects/:projectId/shareable-users": {
    query: { search?: string };
    reply: Data<{ users: Person[] }>;
  };
  "POST /api/projects/:projectId/shares": {
    body: { collaboratorClientId: string };
    reply: Data<{ share: ProjectShare }>;
  };
  "DELETE /api/projects/:projectId/shares/:clientId": { reply: Data };
}

/**
 * The tables can be joined because no address stands in two of them with different rows; the
 * compiler refuses such a clash.
 */
export interface ProjectApi extends ProjectRecordApi, ProjectMaterialApi, ProjectChatApi, ProjectShareApi {}
