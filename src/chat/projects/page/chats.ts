import { downloadFile } from "#client/backend/callServer";
import { createStore, patchStore } from "#lib/store";
import type { Composer } from "./composer";
import type { ProjectsState } from "./projectsPageState";
import { createQuestions } from "./questions";

export function createChats(state: ProjectsState, composer: Composer) {
  const { ask, place, runProjectAction, loadProjectSessions } = state;
  const questions = createQuestions(state, composer);
  /** The one title field that is open, and the list that shows it. */
  const retitling = createStore<{ chatId: string; list: string; before: string; text: string } | null>(null);

  return {
    threads: questions.threads,
    isAwaited: questions.isAwaited,
    thinking: questions.thinking,
    follow: questions.follow,
    retitling,

    async send(): Promise<void> {
      await runProjectAction(questions.ask);
      // The field lost the focus when it was disabled. Whoever has put it elsewhere since keeps it there.
      if (document.activeElement?.matches("body, [role=log]")) composer.focusSoon();
    },

    saveTitle: (projectId: string) =>
      runProjectAction(async () => {
        const field = retitling.get();
        if (!field?.text.trim()) return;
        const { chatId: sessionId, before } = field;
        // The server gives a title to a chat that has none.
        const edited = { title: field.text.trim(), base: before ? { title: before } : undefined };
        await state.inputs.sendEdit((replace) =>
          ask("PATCH /api/projects/:projectId/chat/sessions/:sessionId", {
            projectId,
            sessionId,
            body: { ...edited, replace },
          }),
        );
        retitling.set((open) => (open?.chatId === field.chatId ? null : open));
        await loadProjectSessions(projectId);
      }),

    deleteChat: (projectId: string, chatId: string) =>
      runProjectAction(async () => {
        await state.removeChat(projectId, chatId);
        if (place.get().chatId === chatId) {
          patchStore(place, { chatId: "" });
          composer.focusSoon();
        }
        await loadProjectSessions(projectId);
      }),

    async fetchAsset(assetId: string): Promise<Blob> {
      const { projectId } = place.get();
      if (!state.isConnected || !projectId) throw new Error("Project chat is not ready.");
      const address = "GET /api/projects/:projectId/chat/attachments/:assetId";
      const { arrayBuffer, mimeType } = await downloadFile(state.inputs.workspace.get(), address, {
        projectId,
        assetId,
      });
      return new Blob([arrayBuffer], { type: mimeType });
    },
  };
}
