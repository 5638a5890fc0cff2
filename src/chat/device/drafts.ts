import { scopedStorageKey } from "#lib/storage";
import { asList, asText, hasTexts, toCount } from "#lib/values";
import type { FirstOfSeveral } from "../page/written";
import { readLocalJson, writeLocalJson } from "./localJson";

const MOST_DRAFTS = 40;

export interface ChatDraft {
  /** Of a reply, the message whose thread it is for. */
  channelId: string;
  body: string;
  /** The names of its files. They themselves are too large for this device's storage. */
  files?: readonly string[];
  /** Of the message that was tried with this very text, and may have arrived. */
  key?: string;
  /** Where the text is several messages, of which only the first was tried. */
  first?: FirstOfSeveral;
  updatedAt: number;
}

/** Drafts are one person's: the next who signs in on this device does not see them. */
interface Writer {
  clientId: string;
  orgId: string;
  /** Their replies are a list of its own. */
  inThreads?: boolean;
}

const draftsKey = ({ clientId, orgId, inThreads }: Writer) =>
  scopedStorageKey(inThreads ? "chat-thread-drafts" : "chat-drafts", clientId, orgId);

const readFirst = (first: unknown): FirstOfSeveral | undefined =>
  hasTexts(first, "key") ? { key: first.key, chars: toCount(first.chars), files: 0 } : undefined;

/** Newest first. */
export function loadChatDrafts(writer: Writer): ChatDraft[] {
  return asList(readLocalJson(draftsKey(writer), [])).flatMap((draft) =>
    hasTexts(draft, "channelId", "body") && draft.channelId
      ? {
          channelId: draft.channelId,
          body: draft.body,
          files: asList(draft.files).map((name) => asText(name)),
          key: asText(draft.key) || undefined,
          first: readFirst(draft.first),
          updatedAt: Number(draft.updatedAt) || 0,
        }
      : [],
  );
}

/** One without text and files takes the channel's draft away. */
export function saveChatDraft(
  writer: Writer,
  { channelId, body, files = [], key, first, updatedAt }: ChatDraft,
): ChatDraft[] {
  const others = loadChatDrafts(writer).filter((draft) => draft.channelId !== channelId);
  const isWritten = body.trim() !== "" || files.length > 0;
  const saved = isWritten
    ? [{ channelId, body: body.trim(), files, key, first, updatedAt: updatedAt || Date.now() }]
    : [];
  const drafts = [...saved, ...others].slice(0, MOST_DRAFTS);
  writeLocalJson(draftsKey(writer), drafts);
  return drafts;
}

export function removeChatDraft(writer: Writer, channelId: string): ChatDraft[] {
  return saveChatDraft(writer, { channelId, body: "", updatedAt: 0 });
}
