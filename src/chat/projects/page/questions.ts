/**
 * Asking in a project's chat. The server keeps a question only with its answer, so until then the workspace does: whoever
 * looks at another view meanwhile finds the question again, its answer, or their text and files.
 */

import { dataIn, returned } from "../../../client/chat/envelope";
import { apiErrorMessage, isLostConnection } from "../../../lib/backend/errors";
import { PROJECT_CHAT_MAX_MESSAGE_CHARS } from "../../../lib/projects";
import type { ProjectChatMessage } from "../../../lib/records/projects";
import { derive, onChange, patchStore, together } from "../../../lib/store";
import { ownEntry } from "../../../lib/values";
import { isReadyAttachment, type PendingProjectAttachment, revokeAttachmentPreviews } from "../model/files";
import type { Composer, Draft } from "./composer";
import type { ProjectsState } from "./projectsPageState";

export interface ProjectQuestion {
  projectId: string;
  /** Empty until its chat has been made. */
  chatId: string;
  /** Stands in the chat until the server's own is there. */
  message: ProjectChatMessage;
  /** What was written in the chat before. */
  earlierIds: readonly string[];
  /** What the composer held. No two questions share it. */
  draft: Draft;
  /** How it ended, for the page that is there by then. A chat that was made for it alone is gone after a failure. */
  end?: { failure?: string; removedChatId?: string };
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

/** Whether these messages hold the server's own of it. */
const hasArrived = ({ message, earlierIds }: ProjectQuestion, messages: readonly ProjectChatMessage[]) =>
  messages.some(
    ({ id, role, content }) => role === "user" && content === message.content && !earlierIds.includes(id),
  );

export function createQuestions(state: ProjectsState, composer: Composer) {
  const { ask: askServer, known, place, showError, loadProjectSessions, loadSessionMessages } = state;
  const { questions } = state.inputs;

  /** None is left when the person has gone to another workspace. */
  const change = ({ draft }: ProjectQuestion, fields: Partial<ProjectQuestion>) =>
    questions.set((all) => all.map((one) => (one.draft === draft ? { ...one, ...fields } : one)));
  const forget = ({ draft }: ProjectQuestion) =>
    questions.set((all) => all.filter((one) => one.draft !== draft));

  /** The answer may have been lost on its way back. If not, no empty chat is left behind. */
  async function endAfter(error: unknown, question: ProjectQuestion, isFirst: boolean) {
    const { projectId, chatId } = question;
    const failure = apiErrorMessage(error, "Something went wrong.");
    try {
      if (isLostConnection(error)) {
        const address = "GET /api/projects/:projectId/chat/sessions/:sessionId/messages";
        const { messages = [] } = await dataIn(askServer(address, { projectId, sessionId: chatId }));
        if (hasArrived(question, messages)) return {};
      }
      if (!isFirst) return { failure };
      await state.removeChat(projectId, chatId);
      return { failure, removedChatId: chatId };
    } catch {
      // The chat stays, and the text waits in it.
      return { failure };
    }
  }

  async function send(question: ProjectQuestion): Promise<void> {
    const { projectId, draft } = question;
    let asked = question;
    try {
      if (!question.chatId) {
        const address = "POST /api/projects/:projectId/chat/sessions";
        const { session } = await dataIn(askServer(address, { projectId, body: {} }));
        const { id: chatId } = returned(
          session,
          "Create chat session succeeded but no session was returned.",
        );
        asked = { ...question, chatId, message: { ...question.message, sessionId: chatId } };
        change(question, asked);
      }
      const files = draft.attachments.filter(isReadyAttachment);
      const attachments = files.map(({ fileName, mimeType, dataBase64 }) => ({
        fileName,
        mimeType,
        dataBase64,
      }));
      const body = {
        message: asked.message.content,
        sessionId: asked.chatId,
        ...(attachments.length > 0 && { attachments }),
      };
      const { reply } = await dataIn(askServer("POST /api/projects/:projectId/chat", { projectId, body }));
      returned(reply, "Chat succeeded but the response was incomplete.");
      change(question, { end: {} });
    } catch (error) {
      const end = asked.chatId
        ? await endAfter(error, asked, !question.chatId)
        : { failure: apiErrorMessage(error, "Something went wrong.") };
      change(question, { end, ...(end.removedChatId && { chatId: "" }) });
    }
  }

  async function ask(): Promise<void> {
    const { projectId, chatId } = place.get();
    const { text, attachments } = composer.draft.get();
    const [content, files] = [text.trim(), attachments.filter(isReadyAttachment)];
    const isReading = attachments.some(({ status }) => status === "loading");
    if (!projectId || isReading || (!content && files.length === 0)) return;
    if (content.length > PROJECT_CHAT_MAX_MESSAGE_CHARS) {
      throw new Error(`Message must be at most ${PROJECT_CHAT_MAX_MESSAGE_CHARS} characters.`);
    }
    const question: ProjectQuestion = {
      projectId,
      chatId,
      message: localMessage(chatId, content, files),
      earlierIds: (ownEntry(known.get().messagesBySessionId, chatId) ?? []).map(({ id }) => id),
      draft: composer.take(),
    };
    questions.set((all) => [...all, question]);
    await send(question);
  }

  /** Text and files never come back into the composer of another chat: they wait until the person is there. */
  function giveBack(): void {
    const here = place.get();
    for (const question of questions.get()) {
      const { projectId, chatId, end, draft } = question;
      if (!end?.failure || projectId !== here.projectId || chatId !== here.chatId) continue;
      forget(question);
      composer.putBack(draft);
      showError(end.failure);
    }
  }

  const loading = new WeakSet<Draft>();
  let isShown = false;

  async function showAnswer(question: ProjectQuestion): Promise<void> {
    const { projectId, chatId, draft } = question;
    if (loading.has(draft)) return;
    loading.add(draft);
    const lists = [loadProjectSessions(projectId), loadSessionMessages(projectId, chatId)];
    await Promise.all(lists).catch((error) =>
      showError(apiErrorMessage(error, "Could not load the answer.")),
    );
    // Whoever has left by now has not seen it, and is led to it by the next page.
    if (!isShown) return;
    forget(question);
    revokeAttachmentPreviews(draft.attachments);
  }

  function follow(now: readonly ProjectQuestion[], before: readonly ProjectQuestion[] = []): void {
    for (const question of now) {
      const { projectId, chatId, end } = question;
      const earlier = before.find(({ draft }) => draft === question.draft);
      const here = place.get();
      const isHere = here.projectId === projectId;
      if (end && !end.failure) void showAnswer(question);
      if (chatId && earlier?.chatId === "") {
        if (isHere && !here.chatId) patchStore(place, { chatId });
        loadProjectSessions(projectId).catch(() => {});
      }
      if (end?.failure && !earlier?.end) {
        showError(end.failure);
        if (end.removedChatId) loadProjectSessions(projectId).catch(() => {});
        if (isHere && here.chatId === end.removedChatId) patchStore(place, { chatId: "" });
      }
    }
    giveBack();
  }

  return {
    ask,
    /**
     * With what is awaited: it stays through every load that does not bring the server's own. Under no id stands the first
     * question of a chat that is still being made.
     */
    threads: derive([known, questions], ({ messagesBySessionId }, all) => {
      const threads = { ...messagesBySessionId };
      for (const question of all) {
        const stored = ownEntry(messagesBySessionId, question.chatId) ?? [];
        if (!question.end?.failure && !hasArrived(question, stored))
          threads[question.chatId] = [...stored, question.message];
      }
      return threads;
    }),
    thinking: derive([questions, place], (all, here) =>
      all.some(
        ({ end, projectId, chatId }) =>
          !end?.failure && projectId === here.projectId && chatId === here.chatId,
      ),
    ),
    follow(): () => void {
      isShown = true;
      const stop = together(onChange(questions, follow), onChange(place, giveBack), () => {
        isShown = false;
      });
      follow(questions.get());
      return stop;
    },
  };
}
