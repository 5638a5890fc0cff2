/** Every list is kept under the id of what it belongs to, so an answer that comes late can't stand under another project. */
import { failureText } from "../../../lib/backend/errors";
import {
  fetchProjectChatMessages,
  fetchProjectChatSessions,
  fetchProjectMaterials,
  fetchProjects,
} from "../../../lib/backend/requests/projects";
import { createStore, derive, patchStore } from "../../../lib/store";
import type { ProjectsInputs } from "../../inputs";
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

export type ProjectsState = ReturnType<typeof createProjectsState>;

export function createProjectsState(inputs: ProjectsInputs) {
  const { clientId, serverUrl, orgId } = inputs.workspace.get();
  /** What every request begins with. */
  const target = [clientId, serverUrl] as const;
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
  const status = createStore({ runningActions: 0, error: "", isListAwaited: canLoad });
  const project = derive([known, place], ({ projects }, { projectId }) =>
    projects.find(({ id }) => id === projectId),
  );

  const newestLoads = new Map<string, Promise<void>>();

  /** Of several loads of one list the last begun counts, and the others wait for it. */
  function load<List>(
    name: string,
    fetchList: () => Promise<List>,
    withList: (snapshot: ProjectsSnapshot, list: List) => ProjectsSnapshot,
  ): Promise<void> {
    // An action can outlast its workspace, and would be answered with the lists of the next one.
    const open = inputs.workspace.get();
    if (!canLoad || open.orgId !== orgId || open.clientId !== clientId) return Promise.resolve();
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

  const showError = (error: string) => patchStore(status, { error });

  return {
    inputs,
    clientId,
    serverUrl,
    orgId,
    target,
    isConnected,
    known,
    place,
    status,
    project,
    busy: derive(
      [status, inputs.questions],
      ({ runningActions }, questions) => runningActions > 0 || questions.some(({ end }) => !end),
    ),
    showError,

    async runProjectAction(action: () => Promise<unknown>): Promise<void> {
      patchStore(status, { runningActions: status.get().runningActions + 1, error: "" });
      try {
        await action();
      } catch (error) {
        showError(failureText(error, "Something went wrong."));
      }
      patchStore(status, { runningActions: status.get().runningActions - 1 });
    },

    loadProjects: () => load("projects", () => fetchProjects(...target), withProjects),
    loadProjectMaterials: (projectId: string) =>
      load(
        `materials ${projectId}`,
        () => fetchProjectMaterials(...target, projectId),
        (snapshot, materials) => withProjectMaterials(snapshot, projectId, materials),
      ),
    loadProjectSessions: (projectId: string) =>
      load(
        `chats ${projectId}`,
        () => fetchProjectChatSessions(...target, projectId),
        (snapshot, chats) => withProjectChatSessions(snapshot, projectId, chats),
      ),
    loadSessionMessages: (projectId: string, chatId: string) =>
      load(
        `messages ${chatId}`,
        () => fetchProjectChatMessages(...target, projectId, chatId),
        (snapshot, messages) => withProjectChatMessages(snapshot, chatId, messages),
      ),
  };
}
