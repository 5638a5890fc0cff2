/*
 * The box in which chat messages are written, both for new ones and, when onCancel is given, for
 * editing an old one. The text belongs to the parent: each way of changing it, whether typing,
 * formatting, emoji or mentions, ends in change, which reports the new text and waits for it to
 * come back as value. Changes made by buttons also put the focus, and where needed the selection,
 * back in the text area. Keys go to the mention list first and only then to sending.
 */
import { AtSign, Paperclip, SendHorizontal, Smile, X } from "lucide-react";
import { type KeyboardEvent, type SyntheticEvent, useRef, useState } from "react";
import { Button, classNames, FileChooser, IconButton } from "#kit";
import { CHAT_MAX_MESSAGE_CHARS, type MentionCandidate, type PendingChatAttachment } from "#lib/records/chat";
import { filesFromDataTransfer } from "../attachments/files";
import { PendingAttachmentPreview } from "../attachments/previews";
import { keepFocus, TypingDots } from "../pieces";
import { EmojiPalette } from "./EmojiPicker";
import {
  applyComposerFormat,
  type ComposerFormat,
  type Edit,
  insertAtSelection,
  withinLimit,
} from "./editing";
import { FormattingToolbar, ToolbarButton } from "./FormattingToolbar";
import { MentionMenu, useMentionCompletion } from "./MentionMenu";
import { useFocusWhenOpened } from "./useFocusWhenOpened";

interface ComposerFiles {
  /**
   * Files have no id; a position in this list is how one is named for removal.
   */
  pending: readonly PendingChatAttachment[];
  attach(files: File[]): void;
  remove(position: number): void;
}

interface ChatComposerProps {
  value: string;
  onChange(text: string): void;
  onSend(): void;
  placeholder: string;
  disabled: boolean;
  /** What is written is being saved. */
  busy?: boolean;
  /** Without the person themselves. */
  mentionCandidates: readonly MentionCandidate[];
  /**
   * Left out, there is no button for files, and pasted or dropped ones are not taken.
   */
  files?: ComposerFiles;
  /**
   * In pixels, and held to 40% of the window's height. The editing form ignores it and starts
   * three lines high.
   */
  inputMinHeight?: number;
  /** Makes it the form that edits a message: Enter is a new line there, and "Save" sends. */
  onCancel?(): void;
  /**
   * Called for a change that leaves some text, and not while the box is locked, so clearing the
   * field does not count as typing.
   */
  onTypingActivity?(): void;
  typingLabel?: string;
  sendingLabel?: string;
  /** What somebody is typing was meant for another place then, and must not be written here. */
  opensByItself?: boolean;
}

export function ChatComposer(props: ChatComposerProps) {
  const {
    value,
    placeholder,
    disabled,
    busy = false,
    mentionCandidates,
    files,
    inputMinHeight,
    onCancel,
    typingLabel,
    sendingLabel,
    opensByItself = false,
  } = props;
  const box = useRef<HTMLDivElement>(null);
  const area = useRef<HTMLTextAreaElement>(null);
  const [showsEmoji, setShowsEmoji] = useState(false);
  // The outer box can hold the focus but takes no text, so stray keys land there and write
  // nothing.
  useFocusWhenOpened(opensByItself ? box : area);
  const isEditing = onCancel !== undefined;
  const isLocked = disabled || busy;
  // Blank text alone cannot be sent, but blank text with one pending file can.
  const canSend = !isLocked && (value.trim() !== "" || Boolean(files?.pending.length));

  function change(text: string): void {
    // The old text goes along so that the limit can be applied to the change. Formatting and emoji
    // need this, since the field's maxLength holds back only what the person types or pastes.
    props.onChange(withinLimit(text, value));
    if (text && !isLocked) props.onTypingActivity?.();
  }

  /** Once the new text is drawn. */
  function focusSoon(selection?: Omit<Edit, "nextValue">): void {
    // The selection has to wait for the new value: the browser cuts an offset to the length of the
    // text it finds, so 4 set on an old text of two characters would end up as 2. By the next
    // frame the field may also be gone, hence the optional calls.
    requestAnimationFrame(() => {
      area.current?.focus();
      if (selection)
        area.current?.setSelectionRange(selection.nextSelectionStart, selection.nextSelectionEnd);
    });
  }

  function write(text: string): void {
    change(text);
    focusSoon();
  }

  /** A text area keeps its selection while the focus is elsewhere. */
  function editSelection(edit: (start: number, end: number) => Edit): void {
    if (!area.current) return;
    // The offsets come from the field and are applied to value, which works because the field
    // shows exactly that text.
    const edited = edit(area.current.selectionStart, area.current.selectionEnd);
    change(edited.nextValue);
    focusSoon(edited);
  }

  function applyToolbarFormat(format: ComposerFormat): void {
    // The toolbar is switched off by disabled alone, so a click while busy still arrives here and
    // has to be dropped.
    if (!isLocked) editSelection((start, end) => applyComposerFormat(value, start, end, format));
  }

  function insertEmoji(emoji: string): void {
    setShowsEmoji(false);
    editSelection((start, end) => insertAtSelection(value, start, end, emoji));
  }

  function beginMention(): void {
    // Adds to the end of the text, wherever the caret is, and puts a space before the sign where
    // there is none: an empty text becomes "@", and both "hi" and "hi " become "hi @".
    if (mentionCandidates.length > 0) write(value === "" || value.endsWith(" ") ? `${value}@` : `${value} @`);
  }

  function send(): void {
    // Enter, and the send button too, get here with nothing written; the button is disabled only
    // while the box is locked.
    if (!canSend) return;
    props.onSend();
    // Not when it has arrived: by then the person may be writing elsewhere.
    focusSoon();
  }

  const completion = useMentionCompletion(value, mentionCandidates, write);

  function handleComposerKeyDown(event: KeyboardEvent): void {
    // While an input method composes a word, the keys are its own.
    if (isEditing || event.nativeEvent.isComposing) return;
    // The list has to be asked before Enter is looked at, or choosing a person with Enter would
    // send the unfinished message. When it declines the key, as it does for Enter with no matching
    // people, sending goes ahead.
    if (completion.takeKey(event)) {
      event.preventDefault();
    } else if (event.key === "Enter" && !event.shiftKey) {
      // Keeps Enter from also adding a line break. With Shift held this branch is passed over and
      // the break goes in.
      event.preventDefault();
      send();
    }
  }

  function takeFiles(event: SyntheticEvent, data: DataTransfer): void {
    // No files, or a locked box, gives an empty list, and the event keeps its default action; that
    // is how pasted text still reaches the field.
    const brought = files && !isLocked ? filesFromDataTransfer(data) : [];
    if (brought.length === 0) return;
    event.preventDefault();
    files?.attach(brought);
  }

  // Outside the editing form a message being sent does not stop the next one from being written:
  // the field, the emoji and the mentions stay on while busy. In the editing form busy turns these
  // tools off.
  const toolsAreOff = isEditing ? isLocked : disabled;
  // Browsers refuse a drop unless dragover is cancelled, so that happens here, but only for files
  // the box would take. The mention attributes are left off the field while editing, since the
  // keys do not reach the list there.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping is a short way to the button for files
    <div
      ref={box}
      tabIndex={-1}
      className="relative outline-none"
      onDragOver={(event) =>
        files && !isLocked && event.dataTransfer.types.includes("Files") && event.preventDefault()
      }
      onDrop={(event) => takeFiles(event, event.dataTransfer)}
    >
      <MentionMenu completion={completion} floats={!isEditing} />
      {files && <PendingFiles {...files} />}
      <div
        className={classNames(
          "relative rounded-[12px] border bg-surface/50 transition-colors duration-150 has-[textarea:focus]:border-accent-strong",
          typingLabel ? "border-accent/45" : "border-edge",
        )}
      >
        <p aria-live="polite" className="pointer-events-none absolute -top-2.5 right-3 left-3 flex">
          {typingLabel && (
            <span className="flex h-5 min-w-0 items-center gap-2 rounded-full bg-panel px-2 text-accent-strong text-xs">
              <TypingDots />
              <span className="truncate">{typingLabel}</span>
            </span>
          )}
        </p>
        <FormattingToolbar disabled={disabled} onFormat={applyToolbarFormat} />
        <textarea
          ref={area}
          value={value}
          placeholder={placeholder}
          aria-label={placeholder}
          {...(!isEditing && completion.fieldProps)}
          rows={isEditing ? 3 : 1}
          disabled={disabled}
          // Keeps the caret where it is when a key finds no room.
          maxLength={CHAT_MAX_MESSAGE_CHARS}
          style={{ minHeight: isEditing ? "3lh" : `min(${inputMinHeight}px, 40vh)` }}
          onChange={(event) => change(event.target.value)}
          onKeyDown={handleComposerKeyDown}
          onPaste={(event) => takeFiles(event, event.clipboardData)}
          className="field-sizing-content block max-h-[40vh] w-full resize-none px-3.5 py-2 text-[15px]! outline-none placeholder:text-faint disabled:cursor-not-allowed"
        />
        <div className="relative flex items-center gap-0.5 px-1.5 pb-1.5">
          {files && (
            <FileChooser accept="image/*,.pdf,.txt,.md,.doc,.docx" multiple onChoose={files.attach}>
              {(open) => (
                <ToolbarButton
                  label="Attach a file"
                  icon={<Paperclip />}
                  disabled={isLocked}
                  onClick={open}
                />
              )}
            </FileChooser>
          )}
          <ToolbarButton
            label="Insert emoji"
            tooltip="Emoji"
            icon={<Smile />}
            aria-expanded={showsEmoji}
            disabled={toolsAreOff}
            onClick={() => setShowsEmoji(!showsEmoji)}
          />
          {showsEmoji && (
            <EmojiPalette onPick={insertEmoji} className="absolute bottom-full left-1.5 z-20 mb-1" />
          )}
          <ToolbarButton
            label="Mention someone"
            icon={<AtSign />}
            disabled={toolsAreOff}
            onClick={beginMention}
          />
          <p className="mr-1 ml-auto min-w-0 truncate pl-2 text-muted text-xs">
            {/* Over a good line it is there before anybody could read this. */}
            {sendingLabel && (
              <span className="animate-appear [animation-delay:600ms] [animation-fill-mode:backwards]">
                {sendingLabel}
              </span>
            )}
          </p>
          {isEditing ? (
            <>
              <Button kind="quiet" size="s" disabled={busy} onClick={onCancel}>
                Cancel
              </Button>
              <Button
                kind="primary"
                size="s"
                disabled={!canSend}
                onMouseDown={keepFocus}
                onClick={send}
                className="ml-1"
              >
                Save
              </Button>
            </>
          ) : (
            <ToolbarButton
              label="Send message"
              icon={<SendHorizontal />}
              kind={canSend ? "primary" : "quiet"}
              disabled={isLocked}
              onClick={send}
            />
          )}
        </div>
      </div>
    </div>
  );
}

function PendingFiles({ pending, remove }: ComposerFiles) {
  // Leaves no empty list, and no margin, above the field.
  if (pending.length === 0) return null;
  return (
    <ul className="mb-3 flex flex-wrap items-end gap-3">
      {pending.map((attachment, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two files may be alike in everything
        <li key={position} className="flex items-start gap-0.5">
          <PendingAttachmentPreview {...attachment} />
          <IconButton
            label={`Remove ${attachment.fileName}`}
            icon={<X />}
            size="s"
            onClick={() => remove(position)}
          />
        </li>
      ))}
    </ul>
  );
}
