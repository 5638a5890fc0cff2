import type { ProjectChatApi } from "#lib/api/projects";
import { SLOW_MODEL_TIMEOUT_MS } from "#lib/backend/timeLimits";
import { createId } from "#lib/ids";
import { PROJECT_CHAT_MAX_ATTACHMENTS, PROJECT_CHAT_MAX_MESSAGE_CHARS } from "#lib/projects";
import { asRecord, singleSpaced, trimmedText } from "#lib/values";
import { whileAsked } from "../../ai/ai";
import { type ProjectAnswer, type ProjectQuestion, projectAnswerTask } from "../../ai/projects/answer";
import type { Source } from "../../ai/projects/passages";
import type { Data } from "../../data";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { eachOf } from "../../frame/entries";
import { sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { readAttachments } from "../chat/attachments";
import { readFileText } from "./fileText";
import { readableMessages } from "./hiringPath";
import {
  announceProject,
  answer,
  MADE_TITLE_CHARS,
  type ProjectCall,
  readTitle,
  requireProject,
  shortened,
} from "./projectRecords";
import {
  projectFileId,
  type StoredProject,
  type StoredProjectChat,
  type StoredProjectMessage,
} from "./projectTables";
import { canonicalSources, findPictures, findSources, newestSources, sharesOf } from "./sources";

/** A little less than the window waits. */
const ANSWER_WITHIN_MS = SLOW_MODEL_TIMEOUT_MS - 5000;
const MOST_REMEMBERED_MESSAGES = 12;

export function removeChat({ data, files }: Server, { projectId, id }: StoredProjectChat): void {
  for (const { attachments = [] } of data.projectMessages.list({ projectId, sessionId: id })) {
    for (const { assetId } of attachments) files.remove(projectFileId(projectId, assetId));
  }
  data.projectMessages.remove({ projectId, sessionId: id });
  data.projectChats.remove({ projectId, id });
}

/** A question is kept with its answer or not at all. The first one names a chat that has no title. */
export function addExchange(
  data: Data,
  chat: StoredProjectChat,
  asked: StoredProjectMessage,
  { reply, citations }: ProjectAnswer,
  answeredAt: number,
): void {
  const { projectId, id: sessionId } = chat;
  const createdAt = Math.max(answeredAt, asked.createdAt);
  data.projectMessages.put(asked);
  data.projectMessages.put({
    projectId,
    sessionId,
    id: createId(),
    role: "assistant",
    content: reply,
    citations,
    createdAt,
  });
  const subject = singleSpaced(asked.content || (asked.attachments?.[0]?.fileName ?? ""));
  data.projectChats.put({
    ...chat,
    title: chat.title || shortened(subject, MADE_TITLE_CHARS),
    updatedAt: createdAt,
  });
}

function filesOf(
  { attachments = [], attachmentTexts = [] }: StoredProjectMessage,
  kind: Source["kind"],
): Source[] {
  return attachments.map(({ assetId, fileName }, index) => ({
    id: assetId,
    title: fileName,
    kind,
    text: attachmentTexts[index] ?? "",
  }));
}

const titleReader: Readers<Pick<StoredProjectChat, "title">> = { title: readTitle };

export function projectChatRoutes(server: Server): void {
  const { routes, data, files, ai, write, now } = server;
  const describeChat = ({ projectId, ...chat }: StoredProjectChat) => chat;

  const findChat = (call: ProjectCall, id: string) => {
    const chat = data.projectChats.find({ projectId: requireProject(data, call).id, id });
    if (!chat) throw refuse(404, "This chat is no longer there.");
    return chat;
  };

  async function questionOf(asked: StoredProjectMessage, project: StoredProject): Promise<ProjectQuestion> {
    const { projectId, sessionId, content: question } = asked;
    const { instructions } = project;
    const newest = { descending: true, limit: MOST_REMEMBERED_MESSAGES };
    const history = data.projectMessages
      .list({ projectId, sessionId }, newest)
      .reverse()
      .map(readableMessages(data, project));
    // "And when is that?" is about what was asked before.
    const before = ai.hasModel ? history.findLast(({ role }) => role === "user")?.content : "";
    const canonical = await sharesOf(question, canonicalSources(data, projectId));
    const found = [...canonical, ...findSources(data, projectId, question)];
    const foundBefore = findSources(data, projectId, before ?? "").filter(
      ({ text }) => !found.some((source) => source.text === text),
    );
    const attached = filesOf(asked, "attached");
    const attachedBefore = history.flatMap((message) => filesOf(message, "source"));
    const sources = [
      ...(await sharesOf(question, attached)),
      ...found,
      ...(await sharesOf(question, attachedBefore)),
      ...foundBefore.slice(0, 4),
      ...(ai.hasModel ? await newestSources(data, projectId, question, [...found, ...foundBefore]) : []),
    ];
    const pictured = ai.hasModel ? findPictures(data, projectId, question, PROJECT_CHAT_MAX_ATTACHMENTS) : [];
    const sourcePictures = pictured.flatMap(({ id, title, materialRole: kind }) => {
      const file = files.find(projectFileId(projectId, id));
      return file ? { id, title, kind, file } : [];
    });
    return { question, instructions, history, sources, unreadFiles: [], pictures: [], sourcePictures };
  }

  routes.member<ProjectChatApi>(
    {
      "GET /api/projects/:projectId/chat/sessions": (call) => {
        const chats = data.projectChats.list(
          { projectId: requireProject(data, call).id },
          { descending: true },
        );
        return answer({ sessions: chats.sort((a, b) => b.updatedAt - a.updatedAt).map(describeChat) });
      },

      "POST /api/projects/:projectId/chat/sessions": (call) => {
        const projectId = requireProject(data, call).id;
        const chat = { projectId, id: createId(), title: readTitle(call.body.title), updatedAt: now() };
        return answer({ session: describeChat(data.projectChats.put(chat)) });
      },

      "PATCH /api/projects/:projectId/chat/sessions/:sessionId": (call) => {
        const chat = findChat(call, call.params.sessionId);
        const { base, replace, ...sent } = call.body;
        const seen = withSent(chat, titleReader, asRecord(base));
        const changed = settleEdits({ base: seen, edited: withSent(seen, titleReader, sent) }, chat, replace);
        if (!trimmedText(sent.title)) throw refuse(400, "Enter a title for the chat.");
        announceProject(server, requireProject(data, call), call);
        return answer({ session: describeChat(data.projectChats.put(changed)) });
      },

      "DELETE /api/projects/:projectId/chat/sessions/:sessionId": (call) => {
        removeChat(server, findChat(call, call.params.sessionId));
        announceProject(server, requireProject(data, call), call);
        return answer({});
      },

      "GET /api/projects/:projectId/chat/sessions/:sessionId/messages": (call) => {
        const { projectId, id: sessionId } = findChat(call, call.params.sessionId);
        const stored = data.projectMessages.each({ projectId, sessionId });
        const readable = eachOf(stored, readableMessages(data, requireProject(data, call)));
        return answer({
          messages: eachOf(readable, ({ projectId, attachmentTexts, ...message }) => message),
        });
      },

      "GET /api/projects/:projectId/chat/attachments/:assetId": (call) =>
        sendFile(call.reply, files.open(projectFileId(requireProject(data, call).id, call.params.assetId))),

      "POST /api/projects/:projectId/chat": async (call) => {
        const { projectId, id: sessionId } = findChat(call, trimmedText(call.body.sessionId));
        const content = trimmedText(call.body.message);
        const uploads = readAttachments(call.body.attachments);
        if (!content && uploads.length === 0) throw refuse(400, "Write a message first.");
        if (content.length > PROJECT_CHAT_MAX_MESSAGE_CHARS) {
          throw refuse(400, `Message must be at most ${PROJECT_CHAT_MAX_MESSAGE_CHARS} characters.`);
        }
        const asking = whileAsked(call, ANSWER_WITHIN_MS);
        const attachments = uploads.map(({ name, type, bytes }) => {
          const id = createId();
          return { id, assetId: id, fileName: name, mimeType: type, byteSize: bytes.length };
        });
        const texts = await Promise.all(
          uploads.map(async (file) => ({ name: file.name, ...(await readFileText(file, call)) })),
        );
        const asked: StoredProjectMessage = {
          projectId,
          sessionId,
          id: createId(),
          role: "user",
          content,
          createdAt: now(),
          ...(uploads.length > 0 && {
            attachments,
            attachmentTexts: texts.map(({ text }) => text),
          }),
        };
        const pictures = uploads.filter(({ type }) => type.startsWith("image/"));
        const question = {
          ...(await questionOf(asked, requireProject(data, call))),
          unreadFiles: texts.filter(({ text }) => !text),
          pictures: ai.hasModel ? pictures : [],
        };
        const written = await ai.run(projectAnswerTask, question, asking).catch((error) => {
          throw asking.signal.aborted ? refuse("AI_BUSY_TIMEOUT") : error;
        });
        write(() => {
          addExchange(data, findChat(call, sessionId), asked, written, now());
          for (const [index, { assetId }] of attachments.entries())
            files.put(projectFileId(projectId, assetId), uploads[index]!);
        });
        announceProject(server, requireProject(data, call), call);
        return answer({ sessionId, ...written });
      },
    },
    {
      "GET /api/projects/:projectId/chat/sessions/:sessionId/messages": { inTurn: true },
      // A window asks one at a time, and a person may have several.
      "POST /api/projects/:projectId/chat": { large: true, waits: true, atOnce: 4 },
    },
  );
}
