import { FileText } from "lucide-react";
import { memo, useCallback, useLayoutEffect, useRef } from "react";
import { Chip, SkeletonText, useStore } from "#kit";
import type { ProjectChatMessage } from "#lib/records/projects";
import { derive, onChange } from "#lib/store";
import { ownEntry } from "#lib/values";
import { CopilotMarkdown } from "../../../kit/markdown/CopilotMarkdown";
import { useFollowedEnd } from "../../messages/useFollowedEnd";
import { TypingDots } from "../../pieces";
import { projectMessageDisplayText } from "../model/labels";
import { useProjectsPage } from "../page/projectsPage";
import { ProjectMessageAttachments } from "./attachments";
import { ProjectChatComposer } from "./ProjectChatComposer";

export function ChatThread({ chatId }: { chatId: string }) {
  const { chats } = useProjectsPage();
  const messages = useStore(chats.threads, (threads) => ownEntry(threads, chatId));
  const thinking = useStore(chats.thinking);
  const isAwaited = useRef(false);
  if (thinking) isAwaited.current = true;
  const last = messages?.at(-1);
  const answer = isAwaited.current && !thinking && last?.role === "assistant" ? last : undefined;
  const scroller = useRef<HTMLDivElement>(null);
  const subscribeToNews = useCallback(
    (follow: () => void) =>
      onChange(
        derive([chats.threads, chats.thinking], (threads, isThinking) => [
          ownEntry(threads, chatId)?.length,
          isThinking,
        ]),
        follow,
      ),
    [chats, chatId],
  );
  useFollowedEnd(scroller, subscribeToNews);

  // The portal had the focus and is gone. It waits here, for the composer may be off until the answer has come.
  const log = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (document.activeElement === document.body) log.current?.focus({ preventScroll: true });
  }, []);

  return (
    <>
      <div
        ref={scroller}
        className="min-h-0 flex-1 overflow-y-auto [overflow-anchor:none] [scrollbar-gutter:stable_both-edges] scroll-smooth motion-reduce:scroll-auto"
      >
        <div
          ref={log}
          role="log"
          aria-live="off"
          aria-label="Conversation"
          tabIndex={-1}
          className="mx-auto flex max-w-200 flex-col gap-6 px-5 py-6 text-[15px] outline-none"
        >
          {!messages && <SkeletonText />}
          {messages?.length === 0 && (
            <p className="text-balance py-16 text-center text-muted">
              Ask questions about this hiring path. Answers use profile, application, captions, and journal
              entries.
            </p>
          )}
          {messages?.map((message) => message !== answer && <Message key={message.id} message={message} />)}
          {/* What was awaited is spoken once, when it is there; older messages are not. */}
          <div aria-live="polite" className="empty:sr-only">
            {thinking && (
              <p className="flex items-center gap-2 text-muted">
                Thinking
                <TypingDots variant="dots" />
              </p>
            )}
            {answer && <Message message={answer} />}
          </div>
        </div>
      </div>
      {/* The inbox's button stands in the window's corner: the composer keeps clear of it. */}
      <div className="mx-auto w-full max-w-200 shrink-0 px-5 pb-4 @max-[56rem]:pr-18">
        <ProjectChatComposer variant="thread" placeholder="Message this project…" />
      </div>
    </>
  );
}

const Message = memo(function Message({ message }: { message: ProjectChatMessage }) {
  const { role, content, attachments = [], citations = [] } = message;
  if (role === "user") {
    const text = projectMessageDisplayText(message);
    return (
      <article aria-label="Question" className="flex flex-col items-end gap-2">
        <ProjectMessageAttachments attachments={attachments} />
        {text && (
          <p className="wrap-anywhere max-w-[85%] whitespace-pre-wrap rounded-l bg-surface px-4 py-2.5">
            {text}
          </p>
        )}
      </article>
    );
  }
  return (
    <article aria-label="Answer">
      <CopilotMarkdown text={content} />
      {citations.length > 0 && (
        <ul aria-label="Cited sources" className="mt-3 flex flex-wrap gap-1.5">
          {citations.map(({ materialId, title }) => (
            <li key={materialId} className="flex max-w-full">
              <Chip icon={<FileText />}>{title}</Chip>
            </li>
          ))}
        </ul>
      )}
    </article>
  );
});
