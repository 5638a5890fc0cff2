/** What stands in one of the page's two composers. A store of its own: a key redraws nothing else. */
import { readFileAsBase64 } from "../../lib/base64";
import { createId } from "../../lib/ids";
import {
  CHAT_ATTACHMENT_MAX_BYTES,
  CHAT_MAX_ATTACHMENTS,
  type NewChatMessage,
  type PendingChatAttachment,
} from "../../lib/records/chat";
import { createStore, patchStore, sameShallow } from "../../lib/store";
import { namePastedFile, UNKNOWN_FILE_TYPE } from "../attachments/files";
import type { PageState } from "./state";

export interface Composed {
  text: string;
  attachments: readonly PendingChatAttachment[];
}

/** What was typed while the message was on its way is the start of the next one. */
export function withoutSentText(text: string, sent: string): string {
  const [now, then] = [text.trimStart(), sent.trim()];
  return now.startsWith(then) ? now.slice(then.length).trimStart() : text;
}

export type Composer = ReturnType<typeof createComposer>;

export function createComposer({ showError, showFailure }: PageState) {
  const content = createStore<Composed>({ text: "", attachments: [] });
  let lastTry: { of: unknown[]; key: string } | undefined;

  function dropAttachments(dropped = content.get().attachments): void {
    for (const { previewUrl } of dropped) if (previewUrl) URL.revokeObjectURL(previewUrl);
    patchStore(content, { attachments: content.get().attachments.filter((kept) => !dropped.includes(kept)) });
  }

  async function attachChatFiles(chosen: readonly File[]): Promise<void> {
    const room = () => CHAT_MAX_ATTACHMENTS - content.get().attachments.length;
    const pending = content.get().attachments.length;
    const files = chosen
      .slice(0, room())
      .map((file, index) => namePastedFile(file, pending + index))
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
        dataBase64: contents[index],
        previewUrl: file.type.startsWith("image/") ? URL.createObjectURL(file) : undefined,
      }));
      patchStore(content, { attachments: [...content.get().attachments, ...added] });
    } catch (failure) {
      showFailure(failure);
    }
  }

  return {
    content,
    attachChatFiles,
    dropAttachments,
    removePendingAttachment: (position: number) =>
      dropAttachments(content.get().attachments.slice(position, position + 1)),

    changeText(text: string): void {
      patchStore(content, { text });
      showError(null);
    },

    /** Undefined while there is nothing to send. Tried again as it is, the message has the same key. */
    toMessage(destination: string): NewChatMessage | undefined {
      const { text, attachments } = content.get();
      const body = text.trim();
      if (!body && attachments.length === 0) return undefined;
      const of = [destination, body, ...attachments];
      if (!lastTry || !sameShallow(lastTry.of, of)) lastTry = { of, key: createId() };
      return {
        body,
        attachments: attachments.map(({ previewUrl: _, ...file }) => file),
        idempotencyKey: lastTry.key,
      };
    },

    /** The text is left alone when the composer shows another conversation by now. */
    clearSent(sent: Composed, isStillThere: boolean): void {
      lastTry = undefined;
      dropAttachments(sent.attachments);
      if (isStillThere) patchStore(content, { text: withoutSentText(content.get().text, sent.text) });
    },
  };
}
