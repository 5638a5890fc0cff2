/**
 * Asking in a project's chat. The server keeps a question only with its answer, so until then the workspace does: whoever
 * looks at another view meanwhile finds the question again, its answer, or their files. Its text stays the project's draft
 * until the answer is there.
 */

import { dataIn, returned } from "#client/chat/envelope";
import { apiErrorMessage, isLostConnection } from "#lib/backend/errors";
import { PROJECT_CHAT_MAX_MESSAGE_CHARS } from "#lib/projects";
import type { ProjectChatMessage } from "#lib/records/projects";
import { derive, onChange, patchStore, together } from "#lib/store";
import { ownEntry } from "#lib/values";
import { isReadyAttachment, type PendingProjectAttachment, revokeAttachmentPreviews } from "../model/files";
import type { Composer } from "./composer";
import type { ProjectsState } from "./projectsPageState";

export interface ProjectQuestion {
  projectId: string;
  /** Empty until its chat has been made. */
  chatId: string;
  /** Stands in the chat until the server's own is there. */
  message: ProjectChatMessage;
  /** What was written in the chat before. */
  earlierIds: readonly string[];
  /** All that the composer held. */
  files: readonly PendingProjectAttachment[];
  /** How it ended, for the page that is there by then. */
  end?: QuestionEnd;
}

interface QuestionEnd {
  failure?: string;
  /** A chat that was made for it alone is gone after a failure. */
  removedChatId?: string;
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

/** Each waits for the one before, so no two have the same time in their id. */
const isSameQuestion = (one: ProjectQuestion, other: ProjectQuestion) => one.message.id === other.message.id;

export function createQuestions(state: ProjectsState, composer: Composer) {
  const { ask: askServer, known, place, showError, loadProjectSessions, loadSessionMessages } = state;
  const { questions } = state.inputs;

  /** None is left when the person has gone to another workspace. */
  const change = (question: ProjectQuestion, fields: Partial<ProjectQuestion>) =>
    questions.set((all) => all.map((one) => (isSameQuestion(one, question) ? { ...one, ...fields } : one)));
  const forget = (question: ProjectQuestion) =>
    questions.set((all) => all.filter((one) => !isSameQuestion(one, question)));

  /** The answer may have been lost on its way back. If not, no empty chat is left behind. */
  async function endAfter(error: unknown, question: ProjectQuestion, isFirst: boolean): Promise<QuestionEnd> {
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
      // The chat stays.
      return { failure };
    }
  }

  async function send(question: ProjectQuestion): Promise<QuestionEnd> {
    const { projectId } = question;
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
      const attachments = question.files
        .filter(isReadyAttachment)
        .map(({ fileName, mimeType, dataBase64 }) => ({ fileName, mimeType, dataBase64 }));
      const body = {
        message: asked.message.content,
        sessionId: asked.chatId,
        ...(attachments.length > 0 && { attachments }),
      };
      const { reply } = await dataIn(askServer("POST /api/projects/:projectId/chat", { projectId, body }));
      returned(reply, "Chat succeeded but the response was incomplete.");
      return {};
    } catch (error) {
      if (asked.chatId) return endAfter(error, asked, !question.chatId);
      return { failure: apiErrorMessage(error, "Something went wrong.") };
    }
  }

  async function ask(): Promise<void> {
    const { projectId, chatId } = place.get();
    const draft = composer.draft.get();
    const written = draft.get();
    const attachments = composer.attachments.get();
    const [content, files] = [written.text.trim(), attachments.filter(isReadyAttachment)];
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
      files: composer.takeFiles(),
    };
    questions.set((all) => [...all, question]);
    const end = await send(question);
    // Whoever has come back from another group meanwhile may have written on.
    if (!end.failure && draft.get() === written) draft.end();
    change(question, { end, ...(end.removedChatId && { chatId: "" }) });
  }

  /** Files never come back into the composer of another project: they wait until the person is there. */
  function giveBack(): void {
    for (const question of questions.get()) {
      const { projectId, end, files } = question;
      if (!end?.failure || projectId !== place.get().projectId) continue;
      forget(question);
      composer.putBackFiles(files);
      showError(end.failure);
    }
  }

  const loading = new Set<string>();
  let isShown = false;

  async function showAnswer(question: ProjectQuestion): Promise<void> {
    const { projectId, chatId, message, files } = question;
    if (loading.has(message.id)) return;
    loading.add(message.id);
    const lists = [loadProjectSessions(projectId), loadSessionMessages(projectId, chatId)];
    await Promise.all(lists).catch((error) =>
      showError(apiErrorMessage(error, "Could not load the answer.")),
    );
    // Whoever has left by now has not seen it, and is led to it by the next page.
    if (!isShown) return;
    forget(question);
    revokeAttachmentPreviews(files);
  }

  function follow(now: readonly ProjectQuestion[], before: readonly ProjectQuestion[] = []): void {
    for (const question of now) {
      const { projectId, chatId, end } = question;
      const earlier = before.find((one) => isSameQuestion(one, question));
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
    /** Its text is shown as a message now, and no longer in the composer. */
    isAwaited: derive([questions, place], (all, here) =>
      all.some(({ end, projectId }) => !end && projectId === here.projectId),
    ),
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
