import { Paperclip, SendHorizontal, X } from "lucide-react";
import type { KeyboardEvent, SyntheticEvent } from "react";
import { FileChooser, IconButton, isEnter, useStore } from "#kit";
import { PROJECT_CHAT_MAX_ATTACHMENTS, PROJECT_CHAT_MAX_MESSAGE_CHARS } from "#lib/projects";
import { filesFromDataTransfer } from "../../attachments/files";
import { ACCEPTED_FILES, isReadyAttachment } from "../model/files";
import { useProjectsPage } from "../page/projectsPage";
import { ProjectComposerAttachment } from "./attachments";

type ProjectComposerVariant = "thread" | "landing";

export function ProjectChatComposer({
  variant,
  placeholder,
}: {
  variant: ProjectComposerVariant;
  placeholder: string;
}) {
  const { composer, chats, busy } = useProjectsPage();
  const draft = useStore(useStore(composer.draft));
  const attachments = useStore(composer.attachments);
  const text = useStore(chats.isAwaited) ? "" : draft.text;
  const disabled = useStore(busy);
  const isFree = !disabled && attachments.every(({ status }) => status !== "loading");
  const canAttach = isFree && attachments.length < PROJECT_CHAT_MAX_ATTACHMENTS;
  const canSend = isFree && (text.trim() !== "" || attachments.some(isReadyAttachment));
  const rows = variant === "landing" && attachments.length === 0 ? 1 : 2;

  function sendOnEnter(event: KeyboardEvent): void {
    if (!isEnter(event) || event.shiftKey) return;
    event.preventDefault();
    if (canSend) void chats.send();
  }

  function takeFiles(event: SyntheticEvent, data: DataTransfer): void {
    const files = canAttach ? filesFromDataTransfer(data) : [];
    if (files.length === 0) return;
    event.preventDefault();
    void composer.attach(files);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping is a short way to the button for files
    <div
      onDragOver={(event) =>
        canAttach && event.dataTransfer.types.includes("Files") && event.preventDefault()
      }
      onDrop={(event) => takeFiles(event, event.dataTransfer)}
      className="rounded-[12px] border border-edge bg-surface/50 transition-colors duration-150 has-[textarea:focus]:border-accent-strong"
    >
      {attachments.length > 0 && (
        <ul className="flex flex-wrap items-start gap-2 px-3 pt-3">
          {attachments.map((attachment, position) => (
            <li key={attachment.id} className="relative">
              <ProjectComposerAttachment attachment={attachment} />
              <IconButton
                size="s"
                label={`Remove ${attachment.fileName}`}
                icon={<X className="size-4!" />}
                disabled={attachment.status === "loading"}
                onClick={() => composer.removeAttachment(position)}
                className="absolute top-0.75 right-0.75"
              />
            </li>
          ))}
        </ul>
      )}
      <textarea
        ref={composer.field}
        value={text}
        placeholder={placeholder}
        aria-label={placeholder}
        rows={rows}
        maxLength={PROJECT_CHAT_MAX_MESSAGE_CHARS}
        disabled={disabled}
        style={{ minHeight: `calc(${rows}lh + 16px)` }}
        onChange={(event) => composer.write(event.target.value)}
        onKeyDown={sendOnEnter}
        onPaste={(event) => takeFiles(event, event.clipboardData)}
        className="field-sizing-content block max-h-[40vh] w-full resize-none px-3.5 pt-3 pb-1 text-[15px]! outline-none placeholder:text-faint disabled:cursor-not-allowed"
      />
      <div className="flex justify-between px-1.5 pb-1.5">
        <FileChooser accept={ACCEPTED_FILES} multiple onChoose={composer.attach}>
          {(open) => (
            <IconButton
              size="s"
              label="Attach file"
              icon={<Paperclip />}
              disabled={!canAttach}
              onClick={open}
            />
          )}
        </FileChooser>
        <IconButton
          size="s"
          label="Send message"
          icon={<SendHorizontal />}
          kind={canSend ? "primary" : "quiet"}
          disabled={!canSend}
          onClick={chats.send}
        />
      </div>
    </div>
  );
}
