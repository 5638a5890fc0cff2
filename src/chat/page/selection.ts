/** Which conversation is on the screen: the one that the person chose, the one a notice leads to, or the first. */

import {
  clearPendingOpenChannel,
  getPendingOpenChannel,
  getPendingOpenMessage,
  setActiveChatChannel,
  subscribeChatStore,
} from "#client/chat/liveState";
import { apiErrorMessage } from "#lib/backend/errors";
import type { ChatMessage } from "#lib/records/chat";
import { derive, onChange, patchStore, together } from "#lib/store";
import type { Browsing } from "./browsing";
import type { ChatSidebarView, PageState } from "./chatPageState";
import type { OpenConversation } from "./conversation";
import { unsent, writtenAt } from "./written";

export const CONVERSATION_GONE = "That conversation is no longer there.";
/** Time for the channel to be drawn. */
const JUMP_DELAY_MS = 250;

export type Selection = ReturnType<typeof createSelection>;

export function createSelection(
  { sync, written, view, selectedChannelId }: PageState,
  conversation: OpenConversation,
  { jumpToMessage }: Browsing,
) {
  const { orgId, directory } = sync;
  const isListed = (channelId: string | null) => directory.get().channels.some(({ id }) => id === channelId);
  // Until a list has loaded, a channel that isn't in it can't be taken for gone.
  let hasLoaded = false;
  /** The asked-for channel that was missing, and has had its one load. */
  let searchedFor: string | null = null;
  let jumping: ReturnType<typeof setTimeout> | undefined;

  function selectChatChannel(channelId: string): void {
    if (channelId === selectedChannelId.get()) {
      void conversation.showEnd();
      // Whatever was not seen there: a press on the channel takes its mark away.
      sync.markRead(channelId);
    }
    const opened = { selectedChannelId: channelId, isSubstitute: false };
    patchStore(view, { ...opened, sidebarView: "channels", showMembers: false });
    // Also for the channel already shown: choosing it closes its thread. Whoever wants a thread
    // open must show it after this call.
    conversation.showThread(null);
  }

  /** While another channel is awaited, none is opened by itself: that would mark it as read. */
  function keepSelectionListed(): void {
    const lost = selectedChannelId.get();
    // With nothing selected yet, `lost` is null and counts as not listed, so the first load gets
    // past here and opens the first channel, with `isSubstitute` false.
    if (!hasLoaded || isListed(lost)) return;
    const first = getPendingOpenChannel(orgId) ? undefined : directory.get().channels[0];
    const isDraftLeft = unsent(writtenAt(written.get(), lost)).text.trim() !== "";
    patchStore(view, {
      selectedChannelId: first?.id ?? null,
      isSubstitute: lost !== null,
      showMembers: false,
      error: isDraftLeft ? `${CONVERSATION_GONE} What you were writing is under Drafts.` : null,
    });
  }

  async function loadTeamChat(): Promise<void> {
    patchStore(view, { isLoading: true });
    try {
      await sync.resync();
      hasLoaded = true;
      const missing = getPendingOpenChannel(orgId);
      const isGone = missing !== null && !isListed(missing);
      // Given up before `keepSelectionListed` runs, which would otherwise go on waiting for it and
      // select nothing.
      if (isGone) clearPendingOpenChannel(orgId);
      keepSelectionListed();
      patchStore(view, { isLoading: false, error: isGone ? CONVERSATION_GONE : null });
    } catch (failure) {
      patchStore(view, { isLoading: false, error: apiErrorMessage(failure, "Could not load team chat.") });
    }
  }

  function openPendingChannel(): void {
    const channelId = getPendingOpenChannel(orgId);
    const isNewRequest = channelId !== searchedFor;
    // A missing channel gets one load: the first call remembers its id and loads, and the
    // directory change that follows finds the same id and doesn't load again. Once nothing is
    // pending this becomes null, so a later request for that channel may load anew.
    searchedFor = channelId;
    if (!channelId) return;
    if (!isListed(channelId)) {
      if (isNewRequest && !view.get().isLoading) void loadTeamChat();
      return;
    }
    const message = getPendingOpenMessage(orgId);
    clearPendingOpenChannel(orgId);
    selectChatChannel(channelId);
    // The pending message may be absent or belong to another channel; then opening the channel is
    // all there is to do.
    if (message?.channelId !== channelId) return;
    clearTimeout(jumping);
    jumping = setTimeout(async () => {
      await conversation.whenMessagesAreRead();
      // The person may have chosen another channel during the delay or the reading, and is not
      // pulled back.
      if (selectedChannelId.get() !== channelId) return;
      const found = await jumpToMessage(message.messageId);
      if (found && message.withThread) conversation.showThread(found);
    }, JUMP_DELAY_MS);
  }

  // Null in the other sidebar views, so a channel that is selected but not on screen isn't marked
  // as read.
  const readChannelId = derive([view], (state) =>
    state.sidebarView === "channels" ? state.selectedChannelId : null,
  );

  function markReading(channelId: string | null): void {
    setActiveChatChannel(orgId, channelId);
    if (channelId) sync.markRead(channelId);
  }

  return {
    selectChatChannel,
    loadTeamChat,
    showSidebarView: (sidebarView: ChatSidebarView) => patchStore(view, { sidebarView }),
    toggleMembersDrawer: () => patchStore(view, { showMembers: !view.get().showMembers }),
    viewPeerProfile: (clientId: string) =>
      patchStore(view, { highlightedClientId: clientId, sidebarView: "directories" }),

    openThreadFromInbox(message: ChatMessage): void {
      // This order matters: selecting the channel closes any open thread.
      selectChatChannel(message.channelId);
      conversation.showThread(message);
    },

    follow() {
      const stop = together(
        sync.hydrate(),
        subscribeChatStore(openPendingChannel),
        onChange(directory, () => {
          // Also a list that comes by itself, after the page's own load has failed.
          hasLoaded ||= !view.get().isLoading;
          // Goes first: a pending channel that has just arrived is selected here, and
          // `keepSelectionListed` then finds a listed one and leaves it.
          openPendingChannel();
          keepSelectionListed();
        }),
        onChange(readChannelId, markReading),
        () => clearTimeout(jumping),
        () => setActiveChatChannel(orgId, null),
      );
      // Reports what is shown already; the listener above takes the later changes.
      markReading(readChannelId.get());
      // Sets `isLoading` before its first wait, so that the call below doesn't start a second load
      // for a missing channel.
      void loadTeamChat();
      openPendingChannel();
      return stop;
    },
  };
}
