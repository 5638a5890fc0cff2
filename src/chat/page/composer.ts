/** What stands in one of the page's two composers. A store of its own: a key redraws nothing else. */
import { readFileAsBase64 } from "#client/base64";
import { createId } from "#lib/ids";
import {
  CHAT_ATTACHMENT_MAX_BYTES,
  CHAT_MAX_ATTACHMENTS,
  type PendingChatAttachment,
} from "#lib/records/chat";
import { derive, type Readable } from "#lib/store";
import { namePastedFile, UNKNOWN_FILE_TYPE } from "../attachments/files";
import type { PageState } from "./chatPageState";
import { type Composed, changeWritten, messagesIn, writtenAt } from "./written";

export type Composer = ReturnType<typeof createComposer>;

/** `place` is the conversation or the thread that is shown. What is begun in one ends there, whatever is shown by then. */
export function createComposer(
  { written, showError, showFailure }: PageState,
  place: Readable<string | null>,
) {
  const content = derive([written, place], writtenAt);
  const change = (at: string | null, fields: (composed: Composed) => Partial<Composed>) => {
    if (at) changeWritten(written, at, fields);
  };
  const changeAttachments = (
    at: string | null,
    changed: (attachments: Composed["attachments"]) => readonly PendingChatAttachment[],
  ) =>
    change(at, ({ attachments: before, missingFiles }) => {
      const attachments = changed(before);
      const isThere = (name: string) => attachments.some(({ fileName }) => fileName === name);
      return {
        attachments,
        missingFiles: missingFiles?.filter((name) => !isThere(name)),
        key: undefined,
        first: undefined,
      };
    });

  async function attachChatFiles(chosen: readonly File[]): Promise<void> {
    const at = place.get();
    const pending = () => writtenAt(written.get(), at).attachments.length;
    // Of several failed messages there may be more than one takes.
    const room = () => Math.max(0, CHAT_MAX_ATTACHMENTS - pending());
    const first = pending();
    const files = chosen
      .slice(0, room())
      .map((file, index) => namePastedFile(file, first + index))
      .filter(({ name, size }) => {
        if (size > CHAT_ATTACHMENT_MAX_BYTES) showError(`"${name}" exceeds the upload limit.`);
        return size <= CHAT_ATTACHMENT_MAX_BYTES;
      });
    try {
      const contents = await Promise.all(files.map(readFileAsBase64));
      // Other files may have come while these were read.
      const added = files.slice(0, room()).map((file, index) => ({
        fileName: file.name,
        mimeType: file.type || UNKNOWN_FILE_TYPE,
        dataBase64: contents[index]!,
        previewUrl: file.type.startsWith("image/") ? URL.createObjectURL(file) : undefined,
      }));
      changeAttachments(at, (attachments) => [...attachments, ...added]);
    } catch (failure) {
      showFailure(failure);
    }
  }

  return {
    content,
    attachChatFiles,
    removePendingAttachment: (position: number) =>
      changeAttachments(place.get(), (attachments) => attachments.toSpliced(position, 1)),

    changeText(text: string): void {
      change(place.get(), ({ text: before, missingFiles }) => ({
        text,
        ...(text.trim() !== before.trim() && { key: undefined, first: undefined }),
        // Whoever takes all of the text away gives the message up, and what went with it.
        missingFiles: text.trim() ? missingFiles : [],
      }));
      showError(null);
    },

    /** Makes room for the next message. Answers how many went: none where nothing was written. */
    letGo(isCopied = false): number {
      const messages = messagesIn(content.get());
      if (messages.length === 0) return 0;
      change(place.get(), ({ outgoing }) => ({
        text: "",
        attachments: [],
        missingFiles: [],
        key: undefined,
        first: undefined,
        outgoing: [
          ...outgoing,
          ...messages.map(({ key = createId(), ...message }) => ({ ...message, key, isCopied })),
        ],
      }));
      return messages.length;
    },
  };
}
