import {
  createProjectChatSession,
  deleteProjectChatSession,
  downloadProjectChatAttachment,
  PROJECT_CHAT_MAX_MESSAGE_CHARS,
  renameProjectChatSession,
  sendProjectChat,
} from "../../../lib/backend/requests/projects";
import type { ProjectChatMessage } from "../../../lib/records/projects";
import { createStore, derive, patchStore } from "../../../lib/store";
import { ownEntry } from "../../../lib/values";
import { isReadyAttachment, type PendingProjectAttachment, revokeAttachmentPreviews } from "../model/files";
import type { Composer } from "./composer";
import type { ProjectsState } from "./state";

/** A message whose answer is awaited. */
interface Asked {
  message: ProjectChatMessage;
  /** The messages of its chat when it was sent. */
  earlierIds: ReadonlySet<string>;
}

function localMessage(
  sessionId: string,
  content: string,
  files: readonly PendingProjectAttachment[],
): ProjectChatMessage {
  const createdAt = Date.now();
  const attachments = files.map(({ fileName, mimeType, size, previewUrl }, position) => ({
    id: `local-att-${createdAt}-${position}`,
    assetId: "",
    fileName,
    mimeType,
    byteSize: size,
    previewUrl,
  }));
  return {
    id: `local-${createdAt}`,
    sessionId,
    role: "user",
    content,
    createdAt,
    ...(files.length > 0 && { attachments }),
  };
}

export function createChats(state: ProjectsState, composer: Composer) {
  const { target, known, place, runProjectAction, loadProjectSessions } = state;
  const asked = createStore<Asked | null>(null);
  /** The one title field that is open, and the list that shows it. */
  const retitling = createStore<{ chatId: string; list: string; text: string } | null>(null);

  /** The awaited message stays through every load that does not bring the server's own. */
  const threads = derive([known, asked], ({ messagesBySessionId }, awaited) => {
    if (!awaited) return messagesBySessionId;
    const { message, earlierIds } = awaited;
    const stored = ownEntry(messagesBySessionId, message.sessionId) ?? [];
    const hasArrived = stored.some(
      ({ id, role, content }) => role === "user" && content === message.content && !earlierIds.has(id),
    );
    return hasArrived
      ? messagesBySessionId
      : { ...messagesBySessionId, [message.sessionId]: [...stored, message] };
  });

  async function beginChat(projectId: string): Promise<string> {
    const { id } = await createProjectChatSession(...target, projectId, undefined);
    const here = place.get();
    if (here.projectId === projectId && !here.chatId) patchStore(place, { chatId: id });
    // The list is loaded again with the answer.
    loadProjectSessions(projectId).catch(() => {});
    return id;
  }

  async function sendProjectChatMessage(): Promise<void> {
    let { projectId, chatId } = place.get();
    const { text, attachments } = composer.draft.get();
    const [message, files] = [text.trim(), attachments.filter(isReadyAttachment)];
    if (
      !projectId ||
      attachments.some(({ status }) => status === "loading") ||
      (!message && files.length === 0)
    )
      return;
    if (message.length > PROJECT_CHAT_MAX_MESSAGE_CHARS) {
      throw new Error(`Message must be at most ${PROJECT_CHAT_MAX_MESSAGE_CHARS} characters.`);
    }
    const draft = composer.take();
    try {
      chatId ||= await beginChat(projectId);
      const earlierIds = new Set(ownEntry(known.get().messagesBySessionId, chatId)?.map(({ id }) => id));
      asked.set({ message: localMessage(chatId, message, files), earlierIds });
      const uploads = files.map(({ fileName, mimeType, dataBase64 }) => ({ fileName, mimeType, dataBase64 }));
      await sendProjectChat(...target, projectId, { message, sessionId: chatId, attachments: uploads });
    } catch (error) {
      asked.set(null);
      composer.giveBack(chatId || projectId, draft);
      throw error;
    }
    try {
      await Promise.all([loadProjectSessions(projectId), state.loadSessionMessages(projectId, chatId)]);
    } finally {
      asked.set(null);
      revokeAttachmentPreviews(draft.attachments);
    }
  }

  return {
    threads,
    retitling,
    thinking: derive([asked, place], (awaited, { chatId }) => awaited?.message.sessionId === chatId),

    async send(): Promise<void> {
      await runProjectAction(sendProjectChatMessage);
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
