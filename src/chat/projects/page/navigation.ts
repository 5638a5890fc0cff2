/** Where the person is on the page, and what is loaded when they go somewhere. */

import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import { subscribeChatRefresh } from "#client/chat/liveState";
import { apiErrorMessage } from "#lib/backend/errors";
import type { Project } from "#lib/records/projects";
import { createStore, onChange, patchStore, together } from "#lib/store";
import { ownEntry } from "#lib/values";
import { lostProjectNotice } from "../model/labels";
import { withProjectChatMessages, withProjectChatSessions, withProjectMaterials } from "../model/snapshot";
import type { Composer } from "./composer";
import type { ProjectsState } from "./projectsPageState";

export type Navigation = ReturnType<typeof createNavigation>;

export function createNavigation(state: ProjectsState, composer: Composer) {
  const { ask, known, place, status } = state;
  const expandedIds = createStore<readonly string[]>([]);
  const expand = (projectId: string) =>
    expandedIds.set((ids) => (ids.includes(projectId) ? ids : [...ids, projectId]));
  const chatsOf = (projectId: string) => ownEntry(known.get().sessionsByProjectId, projectId);

  function goTo(projectId: string, chatId: string): void {
    // What failed in the place before says nothing about this one.
    state.showError("");
    place.set({ projectId, chatId, view: "chats" });
    expand(projectId);
    if (!chatId) composer.focusSoon();
  }

  const syncHiringPath = (projectId: string) =>
    ask("POST /api/projects/:projectId/sync-hiring-path", { projectId, body: {} });

  async function refreshMaterials(): Promise<void> {
    const project = state.project.get();
    if (!project || !state.isConnected) return;
    // Without the sync, the materials are those of the last one.
    if (project.chainRootId) await syncHiringPath(project.id).catch(() => {});
    await state
      .loadProjectMaterials(project.id)
      .catch(() => known.set((lists) => withProjectMaterials(lists, project.id, [])));
  }

  async function reloadProjects(): Promise<void> {
    try {
      await state.loadProjects();
    } finally {
      patchStore(status, { isListAwaited: false });
    }
    if (state.project.get()) return void refreshMaterials();
    const projectId = known.get().projects[0]?.id ?? "";
    if (place.get().projectId === projectId) return;
    composer.dropFiles();
    patchStore(place, { projectId, chatId: "" });
  }

  function refreshList(): void {
    reloadProjects().catch((error) => state.showError(apiErrorMessage(error, "Could not load projects.")));
  }

  function loadChats(projectId: string): void {
    state
      .loadProjectSessions(projectId)
      .catch(() => known.set((lists) => withProjectChatSessions(lists, projectId, [])));
  }

  function loadPlace(before?: { projectId: string; chatId: string }): void {
    const { projectId, chatId } = place.get();
    const [isOtherProject, isOtherChat] = [projectId !== before?.projectId, chatId !== before?.chatId];
    if (isOtherProject || isOtherChat) refreshList();
    if (projectId && isOtherProject) {
      expand(projectId);
      loadChats(projectId);
    }
    if (chatId && isOtherChat) {
      state
        .loadSessionMessages(projectId, chatId)
        .catch(() => known.set((lists) => withProjectChatMessages(lists, chatId, [])));
    }
  }

  /** A teammate has deleted the open chat. */
  function leaveDeletedChat(previous: ReturnType<typeof known.get>): void {
    const { projectId, chatId } = place.get();
    const chats = chatsOf(projectId) ?? [];
    const wasListed = ownEntry(previous.sessionsByProjectId, projectId)?.some(({ id }) => id === chatId);
    if (wasListed && !chats.some(({ id }) => id === chatId))
      patchStore(place, { chatId: chats[0]?.id ?? "" });
  }

  /** A teammate has deleted the open project, or no longer shares it. */
  function keepWritten({ projects }: ReturnType<typeof known.get>): void {
    const isOpen = ({ id }: Project) => id === place.get().projectId;
    const open = projects.find(isOpen);
    if (open && !known.get().projects.some(isOpen))
      state.lost.set(state.isWrittenIn(open) ? open : undefined);
  }

  /** The projects and the sources of the open one. */
  async function reloadForOthers(): Promise<void> {
    const before = state.project.get();
    await reloadProjects();
    const inSight = [...known.get().projects, state.project.get()];
    if (before && !inSight.some((project) => project?.id === before.id))
      state.showError(lostProjectNotice(before));
  }

  /** What others change, and what the stream could not tell while it was away. What can't be had now stays as it was. */
  function followOthers(): void {
    const { projectId, chatId } = place.get();
    const loads = [
      reloadForOthers(),
      projectId && state.loadProjectSessions(projectId),
      chatId && state.loadSessionMessages(projectId, chatId),
    ];
    Promise.allSettled(loads);
  }

  return {
    expandedIds,
    reloadProjects,
    syncHiringPath,

    openChat(projectId: string, chatId: string): void {
      // Another project has other readers.
      if (projectId !== place.get().projectId) composer.dropFiles();
      goTo(projectId, chatId);
    },
    selectProject(projectId: string): void {
      composer.dropFiles();
      goTo(projectId, "");
    },
    openPortal(): void {
      goTo(place.get().projectId, "");
    },
    openSources(): void {
      patchStore(place, { view: "sources" });
      expand(place.get().projectId);
    },
    toggleExpanded(projectId: string): void {
      const wasExpanded = expandedIds.get().includes(projectId);
      expandedIds.set((ids) => (wasExpanded ? ids.filter((id) => id !== projectId) : [...ids, projectId]));
      if (!wasExpanded && !chatsOf(projectId)?.length) loadChats(projectId);
    },
    follow(): () => void {
      const stop = together(
        onChange(place, (_, before) => loadPlace(before)),
        onChange(known, (_, before) => {
          keepWritten(before);
          leaveDeletedChat(before);
        }),
        subscribeWorkspaceSync((change) => {
          if (change.op === "projects.changed" && change.orgId === state.orgId) followOthers();
        }),
        subscribeChatRefresh(() => {
          // The server can be reached again, whatever the line says.
          if (!status.get().isErrorKept) state.showError("");
          followOthers();
        }),
      );
      loadPlace();
      return stop;
    },
  };
}
