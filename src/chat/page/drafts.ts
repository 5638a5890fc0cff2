/** The channel's composer and the drafts on the device, kept in step. */
import { createStore, derive, onChange, patchStore, together } from "../../lib/store";
import { type ChatDraft, loadChatDrafts, removeChatDraft, saveChatDraft } from "../device/drafts";
import { type Composer, withoutSentText } from "./composer";
import type { PageState } from "./state";

const DRAFT_DELAY_MS = 400;

export function createDrafts({ sync, selectedChannelId, showError }: PageState, { content }: Composer) {
  const drafts = createStore<readonly ChatDraft[]>(loadChatDrafts(sync));
  const text = derive([content], (composed) => composed.text);
  let saving: ReturnType<typeof setTimeout> | undefined;

  const draftOf = (channelId: string | null) =>
    loadChatDrafts(sync).find((draft) => draft.channelId === channelId)?.body ?? "";

  function save(channelId: string, body: string): void {
    try {
      if (body.trim()) drafts.set(saveChatDraft(sync, { channelId, body, updatedAt: Date.now() }));
      else if (draftOf(channelId)) drafts.set(removeChatDraft(sync, channelId));
    } catch {
      showError("The draft could not be saved: this device's storage is full.");
    }
  }

  function saveDraftNow(channelId = selectedChannelId.get()): void {
    clearTimeout(saving);
    if (channelId) save(channelId, text.get());
  }

  return {
    drafts,
    saveDraftNow,
    /** For a message that arrived after its channel was left. */
    forgetSent: (channelId: string, sent: string) =>
      save(channelId, withoutSentText(draftOf(channelId), sent)),

    follow: () =>
      together(
        onChange(selectedChannelId, (channelId, previous) => {
          saveDraftNow(previous);
          patchStore(content, { text: draftOf(channelId) });
        }),
        onChange(text, () => {
          clearTimeout(saving);
          saving = setTimeout(() => saveDraftNow(), DRAFT_DELAY_MS);
        }),
        () => saveDraftNow(),
      ),
  };
}
