import {
  deleteProjectChatSession,
  downloadProjectChatAttachment,
  renameProjectChatSession,
} from "../../../lib/backend/requests/projects";
import { createStore, patchStore } from "../../../lib/store";
import type { Composer } from "./composer";
import { createQuestions } from "./questions";
import type { ProjectsState } from "./state";

export function createChats(state: ProjectsState, composer: Composer) {
  const { target, place, runProjectAction, loadProjectSessions } = state;
  const questions = createQuestions(state, composer);
  /** The one title field that is open, and the list that shows it. */
  const retitling = createStore<{ chatId: string; list: string; text: string } | null>(null);

  return {
    threads: questions.threads,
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
        await renameProjectChatSession(...target, projectId, field.chatId, field.text.trim());
        retitling.set((open) => (open?.chatId === field.chatId ? null : open));
        await loadProjectSessions(projectId);
      }),

    deleteChat: (projectId: string, chatId: string) =>
      runProjectAction(async () => {
        await deleteProjectChatSession(...target, projectId, chatId);
        if (place.get().chatId === chatId) {
          patchStore(place, { chatId: "" });
          composer.focusSoon();
        }
        await loadProjectSessions(projectId);
      }),

    async fetchAsset(assetId: string): Promise<Blob> {
      const { projectId } = place.get();
      if (!state.isConnected || !projectId) throw new Error("Project chat is not ready.");
      return downloadProjectChatAttachment(...target, projectId, assetId);
    },
  };
}
