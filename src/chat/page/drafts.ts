/** The device keeps what stands in the composers of channels and threads, for the next start. */
import { onWindowEvent } from "#client/backend/environment";
import { createStore, derive, onChange, type Readable, together } from "#lib/store";
import { type ChatDraft, loadChatDrafts, removeChatDraft, saveChatDraft } from "../device/drafts";
import type { PageState } from "./chatPageState";
import { changeWritten, fileNamesOf, unsent, writtenAt } from "./written";

/**
 * Each change starts this wait anew, so steady typing is stored only once it pauses this long.
 */
const DRAFT_DELAY_MS = 400;

/** `place` is the channel that is shown, or the thread. */
export function createDrafts(
  { sync, written, showError }: PageState,
  place: Readable<string | null>,
  { inThreads = false } = {},
) {
  const writer = { clientId: sync.clientId, orgId: sync.orgId, inThreads };
  const drafts = createStore<readonly ChatDraft[]>(loadChatDrafts(writer));
  // Text and file names joined into one value to watch: "Hi" with a.png gives "Hi", a line break,
  // "a.png".
  const content = derive([written, place], (all, channelId) => {
    const composed = writtenAt(all, channelId);
    return [composed.text, ...fileNamesOf(composed)].join("\n");
  });
  let saving: ReturnType<typeof setTimeout> | undefined;

  const draftOf = (channelId: string) =>
    loadChatDrafts(writer).find((draft) => draft.channelId === channelId);

  // Stores what `unsent` gathers, so messages that have left the composer without arriving count
  // as draft too.
  function saveDraft(channelId = place.get()): void {
    if (!channelId) return;
    const composed = writtenAt(written.get(), channelId);
    const { text: body, key, first } = unsent(composed);
    const files = fileNamesOf(composed);
    try {
      // Blanks alone, without a file, count as nothing; the stored draft is then removed, if there
      // is one.
      if (body.trim() || files.length > 0)
        drafts.set(saveChatDraft(writer, { channelId, body, files, key, first, updatedAt: Date.now() }));
      else if (draftOf(channelId)) drafts.set(removeChatDraft(writer, channelId));
    } catch {
      showError("The draft could not be saved: this device's storage is full.");
    }
  }

  function restore(channelId: string | null): void {
    // An entry in the window wins over the device, even an empty one, so a removed draft doesn't
    // come back on return.
    const draft = channelId && !Object.hasOwn(written.get(), channelId) && draftOf(channelId);
    if (draft)
      changeWritten(written, draft.channelId, () => ({
        text: draft.body,
        missingFiles: draft.files,
        key: draft.key,
        first: draft.first,
      }));
  }

  return {
    drafts,
    saveDraft,
    // Emptying comes first, so that `saveDraft` finds nothing to keep. `outgoing` is left alone,
    // and is still saved as a draft.
    removeDraft(channelId: string): void {
      changeWritten(written, channelId, () => ({ text: "", attachments: [], missingFiles: [] }));
      saveDraft(channelId);
    },
    follow: () =>
      together(
        onChange(place, (channelId, previous) => {
          // The place just left is saved at once, because the timer saves whichever place is shown
          // when it fires.
          saveDraft(previous);
          restore(channelId);
        }),
        onChange(content, () => {
          clearTimeout(saving);
          saving = setTimeout(() => {
            // Tells the blur listener that no change is waiting to be saved.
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
