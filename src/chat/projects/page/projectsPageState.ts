/** Every list is kept under the id of what it belongs to, so an answer that comes late can't stand under another project. */

import { dataIn } from "#client/chat/envelope";
import { hasDraft, openDraft } from "#client/drafts";
import { userFacingError } from "#lib/backend/errors";
import type { Project } from "#lib/records/projects";
import { createStore, derive, patchStore } from "#lib/store";
import type { ProjectsInputs } from "../../chatInputs";
import {
  emptyProjectsSnapshot,
  loadProjectsSnapshot,
  type ProjectsSnapshot,
  type SnapshotChange,
  updateProjectsSnapshot,
  withProjectChatMessages,
  withProjectChatSessions,
  withProjectMaterials,
  withProjects,
} from "../model/snapshot";

/** What is written in a project. */
const DRAFTS = ["project-chat", "project-entry", "project-instructions"] as const;

export type ProjectsState = ReturnType<typeof createProjectsState>;

export function createProjectsState(inputs: ProjectsInputs) {
  const { clientId, serverUrl, orgId } = inputs.workspace.get();
  const { ask } = inputs;
  const isConnected = Boolean(clientId.trim() && serverUrl.trim());
  const canLoad = isConnected && orgId.trim() !== "";

  const known = createStore(loadProjectsSnapshot(clientId, orgId) ?? emptyProjectsSnapshot(clientId, orgId));
  // Whoever has asked something and comes back wants to see the answer.
  const asked = inputs.questions.get().at(-1);
  const place = createStore({
    projectId: asked?.projectId ?? known.get().projects[0]?.id ?? "",
    /** Without one, the chats view is the portal. */
    chatId: asked?.chatId ?? "",
    view: "chats" as "chats" | "sources",
  });
  const status = createStore({ runningActions: 0, error: "", isErrorKept: false, isListAwaited: canLoad });
  /** Taken away by others while something was written in it: that can still be copied, until another one is opened. */
  const lost = createStore<Project | undefined>(undefined);
  const project = derive([known, lost, place], ({ projects }, gone, { projectId }) =>
    [...projects, gone].find((one) => one?.id === projectId),
  );

  const newestLoads = new Map<string, Promise<void>>();

  /** Of several loads of one list the last begun counts, and the others wait for it. */
  function load<List>(
    name: string,
    fetchList: () => Promise<List>,
    withList: (snapshot: ProjectsSnapshot, list: List) => ProjectsSnapshot,
  ): Promise<void> {
    if (!canLoad) return Promise.resolve();
    const newer = () => (newestLoads.get(name) === loading ? undefined : newestLoads.get(name));
    const keep = (change: SnapshotChange) => {
      known.set(change);
      updateProjectsSnapshot(clientId, orgId, change);
    };
    const loading: Promise<void> = fetchList().then(
      (list) => newer() ?? keep((snapshot) => withList(snapshot, list)),
      (error) => newer() ?? Promise.reject(error),
    );
    newestLoads.set(name, loading);
    return loading;
  }

  const showError = (error: string, isErrorKept = false) => patchStore(status, { error, isErrorKept });

  return {
    inputs,
    clientId,
    serverUrl,
    orgId,
    ask,
    isConnected,
    known,
    lost,
    place,
    status,
    project,
    busy: derive(
      [status, inputs.questions],
      ({ runningActions }, questions) => runningActions > 0 || questions.some(({ end }) => !end),
    ),
    showError,

    /** The draft of the selected project: each has its own. `present` is what the form shows by itself. */
    draftHere: <Fields extends object>(
      name: (typeof DRAFTS)[number],
      present: (project?: Project) => Fields,
    ) => derive([project], (selected) => openDraft(`${name} ${selected?.id}`, present(selected))),
    isWrittenIn: ({ id }: Project) => DRAFTS.some((name) => hasDraft(`${name} ${id}`)),

    /** With the words for a `failure` that nothing else tells of. These stay when the server can be reached again. */
    async runProjectAction(action: () => Promise<unknown>, failure = ""): Promise<void> {
      patchStore(status, { runningActions: status.get().runningActions + 1, error: "" });
      try {
        await action();
      } catch (error) {
        const reason = userFacingError(error, "Something went wrong.");
        showError(reason ? `${failure} ${reason}`.trim() : "", failure !== "");
      }
      patchStore(status, { runningActions: status.get().runningActions - 1 });
    },

    removeChat: (projectId: string, sessionId: string) =>
      ask("DELETE /api/projects/:projectId/chat/sessions/:sessionId", { projectId, sessionId }),

    loadProjects: () =>
      load(
        "projects",
        () => dataIn(ask("GET /api/projects")),
        (snapshot, { projects = [] }) => withProjects(snapshot, projects),
      ),
    /** Without their texts, which may be long, and are asked for when one is edited. */
    loadProjectMaterials: (projectId: string) =>
      load(
        `materials ${projectId}`,
        () =>
          dataIn(ask("GET /api/projects/:projectId/materials", { projectId, query: { content: "none" } })),
        (snapshot, { materials = [] }) => withProjectMaterials(snapshot, projectId, materials),
      ),
    loadProjectSessions: (projectId: string) =>
      load(
        `chats ${projectId}`,
        () => dataIn(ask("GET /api/projects/:projectId/chat/sessions", { projectId })),
        (snapshot, { sessions = [] }) => withProjectChatSessions(snapshot, projectId, sessions),
      ),
    loadSessionMessages: (projectId: string, chatId: string) =>
      load(
        `messages ${chatId}`,
        () =>
          dataIn(
            ask("GET /api/projects/:projectId/chat/sessions/:sessionId/messages", {
              projectId,
              sessionId: chatId,
            }),
          ),
        (snapshot, { messages = [] }) => withProjectChatMessages(snapshot, chatId, messages),
      ),
  };
}
