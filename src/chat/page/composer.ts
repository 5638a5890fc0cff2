/** What stands in one of the page's two composers. A store of its own: a key redraws nothing else. */
import { readFileAsBase64 } from "../../client/base64";
import { createId } from "../../lib/ids";
import {
  CHAT_ATTACHMENT_MAX_BYTES,
  CHAT_MAX_ATTACHMENTS,
  type NewChatMessage,
  type PendingChatAttachment,
} from "../../lib/records/chat";
import { derive, type Readable } from "../../lib/store";
import { namePastedFile, UNKNOWN_FILE_TYPE } from "../attachments/files";
import type { PageState } from "./chatPageState";
import { type Composed, changeWritten, writtenAt } from "./written";

/** What was typed while the message was on its way is the start of the next one. */
export function withoutSentText(text: string, sent: string): string {
  const [now, then] = [text.trimStart(), sent.trim()];
  return now.startsWith(then) ? now.slice(then.length).trimStart() : text;
}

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
  ) => change(at, ({ attachments }) => ({ attachments: changed(attachments), key: undefined }));

  async function attachChatFiles(chosen: readonly File[]): Promise<void> {
    const at = place.get();
    const pending = () => writtenAt(written.get(), at).attachments.length;
    const first = pending();
    const files = chosen
      .slice(0, CHAT_MAX_ATTACHMENTS - first)
      .map((file, index) => namePastedFile(file, first + index))
      .filter(({ name, size }) => {
        if (size > CHAT_ATTACHMENT_MAX_BYTES) showError(`"${name}" exceeds the upload limit.`);
        return size <= CHAT_ATTACHMENT_MAX_BYTES;
      });
    try {
      const contents = await Promise.all(files.map(readFileAsBase64));
      // Other files may have come while these were read.
      const added = files.slice(0, CHAT_MAX_ATTACHMENTS - pending()).map((file, index) => ({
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
      change(place.get(), ({ text: before, key }) => ({
        text,
        key: text.trim() === before.trim() ? key : undefined,
      }));
      showError(null);
    },

    /** Undefined while there is nothing to send. Tried again as it is, the message has the same key. */
    toMessage(): NewChatMessage | undefined {
      const { text, attachments, key = createId() } = content.get();
      const body = text.trim();
      if (!body && attachments.length === 0) return undefined;
      change(place.get(), () => ({ key }));
      return {
        body,
        attachments: attachments.map(({ previewUrl: _, ...file }) => file),
        idempotencyKey: key,
      };
    },

    clearSent: (at: string, sent: Composed) =>
      change(at, ({ text, attachments }) => ({
        text: withoutSentText(text, sent.text),
        attachments: attachments.filter((file) => !sent.attachments.includes(file)),
        key: undefined,
      })),
  };
}
