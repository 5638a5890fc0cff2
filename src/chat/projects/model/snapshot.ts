/** The lists as they were last loaded, which the page shows until the server has answered. */
import type { Project, ProjectChatMessage, ProjectChatSession, ProjectMaterial } from "#lib/records/projects";
import { deviceStorage, readStoredJson, scopedStorageKey, writeStoredJson } from "#lib/storage";
import { asList, asRecord, hasTexts, isRecord } from "#lib/values";

const PROJECTS_SNAPSHOT_VERSION = 1;
const PROJECT_MESSAGE_RETENTION_MS = 720 * 60 * 60 * 1000;

export interface ProjectsSnapshot {
  version: typeof PROJECTS_SNAPSHOT_VERSION;
  clientId: string;
  orgId: string;
  lastSyncAt: number;
  projects: Project[];
  materialsByProjectId: Record<string, ProjectMaterial[]>;
  sessionsByProjectId: Record<string, ProjectChatSession[]>;
  messagesBySessionId: Record<string, ProjectChatMessage[]>;
}

export const projectsSnapshotKey = (clientId: string, orgId: string) =>
  scopedStorageKey("kestrova.projects.snapshot.v1", clientId, orgId);

export function emptyProjectsSnapshot(clientId: string, orgId: string): ProjectsSnapshot {
  return {
    version: PROJECTS_SNAPSHOT_VERSION,
    clientId: clientId.trim(),
    orgId: orgId.trim(),
    lastSyncAt: 0,
    projects: [],
    materialsByProjectId: {},
    sessionsByProjectId: {},
    messagesBySessionId: {},
  };
}

function isProjectsSnapshot(value: unknown): value is ProjectsSnapshot {
  return (
    hasTexts(value, "clientId", "orgId") &&
    value.version === PROJECTS_SNAPSHOT_VERSION &&
    typeof value.lastSyncAt === "number" &&
    Array.isArray(value.projects)
  );
}

function pruneProjectMessages(messages: unknown, now: number): ProjectChatMessage[] {
  const timeOf = ({ createdAt }: ProjectChatMessage) => Number(createdAt) || 0;
  return (asList(messages).filter(isRecord) as unknown as ProjectChatMessage[])
    .filter((message) => timeOf(message) >= now - PROJECT_MESSAGE_RETENTION_MS)
    .sort((a, b) => timeOf(a) - timeOf(b));
}

function withRecentMessages(snapshot: ProjectsSnapshot): ProjectsSnapshot {
  const chats = Object.entries(asRecord(snapshot.messagesBySessionId))
    .map(([id, messages]) => [id, pruneProjectMessages(messages, Date.now())] as const)
    .filter(([, messages]) => messages.length > 0);
  return { ...snapshot, messagesBySessionId: Object.fromEntries(chats) };
}

export function loadProjectsSnapshot(clientId: string, orgId: string): ProjectsSnapshot | undefined {
  const empty = emptyProjectsSnapshot(clientId, orgId);
  if (!empty.clientId || !empty.orgId) return undefined;
  const stored = readStoredJson(projectsSnapshotKey(clientId, orgId), deviceStorage());
  const isOwn =
    isProjectsSnapshot(stored) && stored.clientId === empty.clientId && stored.orgId === empty.orgId;
  return isOwn ? withRecentMessages({ ...empty, ...stored }) : undefined;
}

/** A write that fails leaves what was stored before. */
function saveProjectsSnapshot(snapshot: ProjectsSnapshot): void {
  const { clientId, orgId } = snapshot;
  if (clientId && orgId)
    writeStoredJson(projectsSnapshotKey(clientId, orgId), withRecentMessages(snapshot), deviceStorage());
}

export type SnapshotChange = (snapshot: ProjectsSnapshot) => ProjectsSnapshot;

export function updateProjectsSnapshot(clientId: string, orgId: string, change: SnapshotChange): void {
  saveProjectsSnapshot(
    change(loadProjectsSnapshot(clientId, orgId) ?? emptyProjectsSnapshot(clientId, orgId)),
  );
}

/** What belonged to a project that is no longer listed goes with it. */
export function withProjects(snapshot: ProjectsSnapshot, projects: Project[]): ProjectsSnapshot {
  const isListed = ([projectId]: [string, unknown]) => projects.some(({ id }) => id === projectId);
  const ofListed = <List>(lists: Record<string, List>) =>
    Object.fromEntries(Object.entries(lists).filter(isListed));
  const lost = Object.entries(snapshot.sessionsByProjectId).filter((entry) => !isListed(entry));
  const lostChatIds = lost.flatMap(([, chats]) => chats.map(({ id }) => id));
  const messages = Object.entries(snapshot.messagesBySessionId);
  return {
    ...snapshot,
    lastSyncAt: Date.now(),
    projects,
    materialsByProjectId: ofListed(snapshot.materialsByProjectId),
    sessionsByProjectId: ofListed(snapshot.sessionsByProjectId),
    messagesBySessionId: Object.fromEntries(messages.filter(([chatId]) => !lostChatIds.includes(chatId))),
  };
}

const withEntryOf =
  <Field extends "materialsByProjectId" | "sessionsByProjectId" | "messagesBySessionId">(field: Field) =>
  (snapshot: ProjectsSnapshot, id: string, list: ProjectsSnapshot[Field][string]): ProjectsSnapshot =>
    id ? { ...snapshot, [field]: { ...snapshot[field], [id]: list } } : snapshot;

/** Without their texts: these would fill the storage, which also holds what nobody else has. */
export const withProjectMaterials = (snapshot: ProjectsSnapshot, id: string, materials: ProjectMaterial[]) =>
  withEntryOf("materialsByProjectId")(
    snapshot,
    id,
    materials.map(({ content: _, ...shown }) => shown),
  );
export const withProjectChatSessions = withEntryOf("sessionsByProjectId");
export const withProjectChatMessages = withEntryOf("messagesBySessionId");
