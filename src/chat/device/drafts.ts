import { scopedStorageKey } from "../../lib/storage";
import { asList, asText, hasTexts } from "../../lib/values";
import { readLocalJson, writeLocalJson } from "./localJson";

const MOST_DRAFTS = 40;

export interface ChatDraft {
  channelId: string;
  body: string;
  /** Of the message that was tried with this very text, and may have arrived. */
  key?: string;
  updatedAt: number;
}

/** Drafts are one person's: the next who signs in on this device does not see them. */
interface Writer {
  clientId: string;
  orgId: string;
}

const draftsKey = ({ clientId, orgId }: Writer) => scopedStorageKey("chat-drafts", clientId, orgId);

/** Newest first. */
export function loadChatDrafts(writer: Writer): ChatDraft[] {
  return asList(readLocalJson(draftsKey(writer), [])).flatMap((draft) =>
    hasTexts(draft, "channelId", "body") && draft.channelId
      ? {
          channelId: draft.channelId,
          body: draft.body,
          key: asText(draft.key) || undefined,
          updatedAt: Number(draft.updatedAt) || 0,
        }
      : [],
  );
}

/** One without text takes the channel's draft away. */
export function saveChatDraft(writer: Writer, { channelId, body, key, updatedAt }: ChatDraft): ChatDraft[] {
  const others = loadChatDrafts(writer).filter((draft) => draft.channelId !== channelId);
  const saved = body.trim()
    ? [{ channelId, body: body.trim(), key, updatedAt: updatedAt || Date.now() }]
    : [];
  const drafts = [...saved, ...others].slice(0, MOST_DRAFTS);
  writeLocalJson(draftsKey(writer), drafts);
  return drafts;
}

export function removeChatDraft(writer: Writer, channelId: string): ChatDraft[] {
  return saveChatDraft(writer, { channelId, body: "", updatedAt: 0 });
}
