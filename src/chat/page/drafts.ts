/** The device keeps the text of each channel's composer, for the next start. */
import { onWindowEvent } from "../../client/backend/environment";
import { createStore, derive, onChange, together } from "../../lib/store";
import { type ChatDraft, loadChatDrafts, removeChatDraft, saveChatDraft } from "../device/drafts";
import type { PageState } from "./chatPageState";
import { changeWritten, unsent, writtenAt } from "./written";

const DRAFT_DELAY_MS = 400;

export function createDrafts({ sync, written, selectedChannelId, showError }: PageState) {
  const drafts = createStore<readonly ChatDraft[]>(loadChatDrafts(sync));
  const text = derive([written, selectedChannelId], (all, channelId) => writtenAt(all, channelId).text);
  let saving: ReturnType<typeof setTimeout> | undefined;

  const draftOf = (channelId: string) => loadChatDrafts(sync).find((draft) => draft.channelId === channelId);

  function saveDraft(channelId = selectedChannelId.get()): void {
    if (!channelId) return;
    const { text: body, key, first } = unsent(writtenAt(written.get(), channelId));
    try {
      if (body.trim())
        drafts.set(saveChatDraft(sync, { channelId, body, key, first, updatedAt: Date.now() }));
      else if (draftOf(channelId)) drafts.set(removeChatDraft(sync, channelId));
    } catch {
      showError("The draft could not be saved: this device's storage is full.");
    }
  }

  function restore(channelId: string | null): void {
    const draft = channelId && !Object.hasOwn(written.get(), channelId) && draftOf(channelId);
    if (draft)
      changeWritten(written, draft.channelId, () => ({
        text: draft.body,
        key: draft.key,
        first: draft.first,
      }));
  }

  return {
    drafts,
    saveDraft,
    removeDraft(channelId: string): void {
      changeWritten(written, channelId, () => ({ text: "" }));
      saveDraft(channelId);
    },
    follow: () =>
      together(
        onChange(selectedChannelId, (channelId, previous) => {
          saveDraft(previous);
          restore(channelId);
        }),
        onChange(text, () => {
          clearTimeout(saving);
          saving = setTimeout(() => {
            saving = undefined;
            saveDraft();
          }, DRAFT_DELAY_MS);
        }),
        // Whoever turns away from the window may be about to quit, and a busy one is not waited for.
        onWindowEvent("blur", () => saving && saveDraft()),
        onWindowEvent("pagehide", () => saveDraft()),
        () => clearTimeout(saving),
        () => saveDraft(),
      ),
  };
}
