/*
 * Sends the requests about projects: their material, chats and shares. `projectRoute` builds each
 * JSON call: `toRequest` places the arguments, `requestProjectData` unwraps the `data` envelope,
 * and a `read` function takes the wanted part from it or throws. Lists fall back to empty, whereas
 * a write that should return a record fails without one. These functions take the client id before
 * the server URL, the reverse of `route` and `downloadRoute`; both are strings, so the compiler
 * can't notice a swap.
 */
import type { Person } from "../../records/groups";
import type {
  CaptionGroup,
  HiringPathSyncResult,
  Project,
  ProjectChatMessage,
  ProjectChatReply,
  ProjectChatSession,
  ProjectCitation,
  ProjectMaterial,
  ProjectShare,
} from "../../records/projects";
import { asList, toCount } from "../../values";
import { type RequestOptions, requestJsonData, SLOW_MODEL_TIMEOUT_MS } from "../request";
import {
  type Address,
  type CallOptions,
  done,
  downloadRoute,
  listIn,
  type Route,
  recordIn,
  toRequest,
} from "./route";

/**
 * These limits are exported for callers; the requests below send what they are given.
 */
export const PROJECT_CHAT_MAX_MESSAGE_CHARS = 12_000;
export const PROJECT_CHAT_MAX_ATTACHMENTS = 4;
/**
 * 15,728,640 bytes. As base64, the form in which files travel here, that many bytes become
 * 20,971,520 characters.
 */
export const PROJECT_ATTACHMENT_MAX_BYTES = 15 * 1024 * 1024;

type Data = Record<string, unknown>;

/** Answers about projects come in an envelope. */
export async function requestProjectData(url: string, options: RequestOptions): Promise<Data> {
  const { data } = await requestJsonData<{ data: Data | null }>(url, options);
  // Catches null and a missing `data` alike. The `read` functions take fields from it at once and
  // would otherwise fail with a bare TypeError.
  if (data == null) throw new Error("Invalid API response from sync backend.");
  return data;
}

/** A request about projects as a function; `read` takes what is wanted from the answer. */
export function projectRoute<Args extends unknown[], Result>(
  address: Address,
  read: (data: Data) => Result,
  description: Route = {},
): (clientId: string, serverUrl: string, ...args: [...Args, options?: CallOptions]) => Promise<Result> {
  // The merge is shallow: `headers` given in a description or in a call's options replace this
  // object whole, content type included.
  const headers = { "Content-Type": "application/json" };
  return async (clientId, serverUrl, ...args) => {
    const request = toRequest(serverUrl, address, { headers, ...description }, { clientId }, args);
    // An error thrown by `read` rejects the promise, so callers see an incomplete answer the same
    // way as a failed request.
    return read(await requestProjectData(...request));
  };
}

// Projects

export const fetchProjects = projectRoute<[], Project[]>("GET /api/projects", listIn("projects"));
export const fetchProjectCaptionGroups = projectRoute<[], CaptionGroup[]>(
  "GET /api/projects/caption-groups",
  listIn("captionGroups"),
);
/**
 * No project is a valid answer here, so a missing one becomes null and `recordIn`, which would
 * throw, isn't used.
 */
const getLinkedProject = projectRoute<[], Project | null>(
  "GET /api/projects/linked",
  ({ project }) => (project ?? null) as Project | null,
);
/**
 * The path has no placeholder, so the interview is named in the query:
 * `?clientId=me&interviewId=i1`.
 */
export const fetchLinkedProject = (clientId: string, serverUrl: string, interviewId: string) =>
  getLinkedProject(clientId, serverUrl, { query: { interviewId } });

interface NewProject extends Pick<Project, "name" | "icon" | "profileId"> {
  /** When it starts from an interview's captions. */
  interviewId?: string;
  captionSessionId?: string;
  chainRootId?: string;
}
/**
 * "..." puts the project's fields next to the client id in the body, not under a `project` key.
 * Fields left undefined don't travel.
 */
export const createProject = projectRoute<[project: NewProject], Project>(
  "POST /api/projects",
  recordIn("project", "Create project succeeded but no project was returned."),
  { body: ["..."] },
);
export const updateProject = projectRoute<
  [projectId: string, changes: Partial<Pick<Project, "instructions" | "icon">>],
  Project
>(
  "PATCH /api/projects/:projectId",
  recordIn("project", "Update project succeeded but no project was returned."),
  { body: ["..."] },
);
/**
 * `done` ignores the data, but the envelope is still required: an answer whose `data` is null
 * makes the deletion reject. Having no `body`, the route sends the client id in the query.
 */
export const deleteProject = projectRoute<[projectId: string], void>("DELETE /api/projects/:projectId", done);

// Material

export const fetchProjectMaterials = projectRoute<[projectId: string], ProjectMaterial[]>(
  "GET /api/projects/:projectId/materials",
  listIn("materials"),
);

type NewMaterial = Pick<ProjectMaterial, "occurredAt" | "materialRole">;

const postMaterial = projectRoute<[projectId: string, material: object], ProjectMaterial>(
  "POST /api/projects/:projectId/materials",
  recordIn("material", "Add material succeeded but no material was returned."),
  { body: ["..."] },
);
/**
 * A blank title is left out of the body. Any other goes as it was typed, so " Notes " keeps its
 * spaces.
 */
export const addProjectMaterial = (
  clientId: string,
  serverUrl: string,
  projectId: string,
  material: NewMaterial & { type: string; title?: string; content: string },
) =>
  postMaterial(clientId, serverUrl, projectId, {
    ...material,
    title: material.title?.trim() ? material.title : undefined,
  });

/**
 * Used for uploaded material and for chat attachments; the content is already base64 when it gets
 * here.
 */
interface FileUpload {
  fileName: string;
  mimeType: string;
  dataBase64: string;
}

export const uploadProjectMaterial = projectRoute<
  [projectId: string, upload: NewMaterial & FileUpload],
  ProjectMaterial
>(
  "POST /api/projects/:projectId/materials/upload",
  recordIn("material", "Upload succeeded but no material was returned."),
  { body: ["..."] },
);
export const updateProjectMaterial = projectRoute<
  [
    projectId: string,
    materialId: string,
    changes: Pick<ProjectMaterial, "title" | "content" | "materialRole">,
  ],
  ProjectMaterial
>(
  "PATCH /api/projects/:projectId/materials/:materialId",
  recordIn("material", "Update material succeeded but no material was returned."),
  { body: ["..."] },
);
export const deleteProjectMaterial = projectRoute<[projectId: string, materialId: string], void>(
  "DELETE /api/projects/:projectId/materials/:materialId",
  done,
);

/**
 * Counts are read leniently, with a missing one as 0, because the sync has been answered by then
 * and a gap in its figures is no failure.
 */
export const syncProjectHiringPath = projectRoute<[projectId: string], HiringPathSyncResult>(
  "POST /api/projects/:projectId/sync-hiring-path",
  ({ synced, captions, scheduled, interviews }) => ({
    synced: toCount(synced),
    captions: toCount(captions),
    scheduled: toCount(scheduled),
    interviews: toCount(interviews),
  }),
  { body: [] },
);

// Chats

type OneChat = [projectId: string, sessionId: string];

export const fetchProjectChatSessions = projectRoute<[projectId: string], ProjectChatSession[]>(
  "GET /api/projects/:projectId/chat/sessions",
  listIn("sessions"),
);
/**
 * The title has to be passed even when undefined. It holds the first place after the id, and
 * options given there would be sent as the title.
 */
export const createProjectChatSession = projectRoute<
  [projectId: string, title: string | undefined],
  ProjectChatSession
>(
  "POST /api/projects/:projectId/chat/sessions",
  recordIn("session", "Create chat session succeeded but no session was returned."),
  { body: ["title"] },
);
export const renameProjectChatSession = projectRoute<[...OneChat, title: string], ProjectChatSession>(
  "PATCH /api/projects/:projectId/chat/sessions/:sessionId",
  recordIn("session", "Update chat session succeeded but no session was returned."),
  { body: ["title"] },
);
export const deleteProjectChatSession = projectRoute<OneChat, void>(
  "DELETE /api/projects/:projectId/chat/sessions/:sessionId",
  done,
);
export const fetchProjectChatMessages = projectRoute<OneChat, ProjectChatMessage[]>(
  "GET /api/projects/:projectId/chat/sessions/:sessionId/messages",
  listIn("messages"),
);

const postChat = projectRoute<[projectId: string, question: object], ProjectChatReply>(
  "POST /api/projects/:projectId/chat",
  ({ sessionId, reply, citations }) => {
    // Checks the type and not the content of `reply`, so an empty text passes, while an empty
    // session id is refused.
    if (!sessionId || typeof reply !== "string")
      throw new Error("Chat succeeded but the response was incomplete.");
    // Citations are optional in the answer; without them the list is empty.
    return { sessionId: String(sessionId), reply, citations: asList(citations) as ProjectCitation[] };
  },
  { body: ["..."], timeoutMs: SLOW_MODEL_TIMEOUT_MS },
);
/**
 * With no files the spread of `false` adds nothing, and the body has no `attachments` field at
 * all.
 */
export const sendProjectChat = (
  clientId: string,
  serverUrl: string,
  projectId: string,
  { attachments, ...question }: { message: string; sessionId: string; attachments: FileUpload[] },
) =>
  postChat(clientId, serverUrl, projectId, { ...question, ...(attachments.length > 0 && { attachments }) });

const getAttachment = downloadRoute<[projectId: string, assetId: string]>(
  "GET /api/projects/:projectId/chat/attachments/:assetId",
);
export async function downloadProjectChatAttachment(
  clientId: string,
  serverUrl: string,
  projectId: string,
  assetId: string,
): Promise<Blob> {
  // The server URL comes first here, unlike in the `projectRoute` calls. The answer is bytes with
  // their type, so no envelope is unwrapped.
  const { arrayBuffer, mimeType } = await getAttachment(serverUrl, clientId, projectId, assetId);
  return new Blob([arrayBuffer], { type: mimeType });
}

// People

export const fetchProjectShares = projectRoute<[projectId: string], ProjectShare[]>(
  "GET /api/projects/:projectId/shares",
  listIn("shares"),
);
const getShareableUsers = projectRoute<[projectId: string], Person[]>(
  "GET /api/projects/:projectId/shareable-users",
  listIn("users"),
);
/**
 * The search is trimmed, so " ann " asks for `search=ann`; a blank one is left out of the query.
 */
export const fetchProjectShareableUsers = (
  clientId: string,
  serverUrl: string,
  projectId: string,
  { search }: { search?: string } = {},
) => getShareableUsers(clientId, serverUrl, projectId, { query: { search: search?.trim() || undefined } });

export const grantProjectShare = projectRoute<
  [projectId: string, collaboratorClientId: string],
  ProjectShare
>(
  "POST /api/projects/:projectId/shares",
  recordIn("share", "Share grant succeeded but no share was returned."),
  { body: ["collaboratorClientId"] },
);
/**
 * The path names the person who loses access, and the body, empty but for the client id, names the
 * caller.
 */
export const revokeProjectShare = projectRoute<[projectId: string, collaboratorClientId: string], void>(
  "DELETE /api/projects/:projectId/shares/:collaboratorClientId",
  done,
  { body: [] },
);
