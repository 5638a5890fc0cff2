/*
 * Carries out what a person does with channels: starring them, creating and deleting them, opening
 * direct messages and changing who belongs to them. Requests go through the shared sync, and their
 * answers are written to the directory or handed to showMembers, so the views follow from the
 * stores. Failures land on the page's error line, except those of creating a channel, which stay
 * with the form. Stars are kept on the device and mirrored in a store.
 */
import { isDirectMessageChannel } from "#client/chat/channels";
import { dataIn, returned } from "#client/chat/envelope";
import { apiErrorMessage } from "#lib/backend/errors";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatChannel, ChatChannelVisibility, ChatMember } from "#lib/records/chat";
import { createStore, derive, patchStore } from "#lib/store";
import { loadStarredChannels, moveStarredChannel, starChannel, toggleStarredChannel } from "../device/stars";
import { removeById } from "./changes";
import type { PageState } from "./chatPageState";
import type { ChannelMembers } from "./members";
import type { Selection } from "./selection";

/** What was entered stays when the dialog is closed. */
interface NewChannelForm {
  isOpen: boolean;
  name: string;
  description: string;
  visibility: ChatChannelVisibility;
  /**
   * Kept whatever the visibility is, but sent only for a restricted channel.
   */
  invitees: string[];
  /**
   * Shown with the form, apart from the page's own error line.
   */
  error: string | null;
}

/**
 * Set as a whole after a channel was created, which empties the form and closes the dialog in one
 * step.
 */
const BLANK_FORM: NewChannelForm = {
  isOpen: false,
  name: "",
  description: "",
  visibility: "global",
  invitees: [],
  error: null,
};

export function createChannelActions(
  state: PageState,
  { showMembers }: ChannelMembers,
  { selectChatChannel }: Selection,
) {
  const { sync, view, selectedChannel, rights, askPerson, showError, attempt, attemptBusy } = state;
  const { ask, clientId, orgId, directory } = sync;
  const newChannel = createStore(BLANK_FORM);
  const starredChannelIds = createStore(loadStarredChannels(orgId));
  // Follows the directory, so a direct message opened a moment ago is found here the next time. Of
  // two channels with the same peer, the later in the list wins.
  const dmChannelByPeerId = derive(
    [directory],
    ({ channels }) =>
      new Map(channels.filter(isDirectMessageChannel).map((channel) => [channel.dmPeerClientId, channel])),
  );

  function openFirst(channel: ChatChannel): void {
    // The channel may already be in the list, so it is taken out before it is put in front. This
    // comes before the selection because selectedChannel looks the id up in the directory.
    sync.changeChannels((channels) => [channel, ...removeById(channels, channel.id)]);
    selectChatChannel(channel.id);
  }

  // The store is set only once the change has returned its list. If it throws, the stars on the
  // page stay as they were.
  function changeStars(change: () => string[]): void {
    try {
      starredChannelIds.set(change());
    } catch {
      showError("The star could not be saved: this device's storage is full.");
    }
  }

  return {
    newChannel,
    starredChannelIds,
    dmChannelByPeerId,
    openCreateDialog: () => patchStore(newChannel, { isOpen: true, error: null }),
    toggleStar: (channelId: string) => changeStars(() => toggleStarredChannel(orgId, channelId)),

    /** Before another starred one, else at the front. */
    placeStar(channelId: string, beforeId?: string): void {
      changeStars(() => {
        // It may not be starred yet, and has to be before it can be given a place among the stars.
        starChannel(orgId, channelId);
        return moveStarredChannel(orgId, channelId, beforeId);
      });
    },

    async createChannel(): Promise<void> {
      const { name, description, visibility, invitees } = newChannel.get();
      // A second click while the first request is running ends here, so it doesn't create a second
      // channel.
      if (!name.trim() || view.get().isBusy) return;
      // Whoever picks invitees and then goes back to "global" sends none of them.
      const memberClientIds = visibility === "restricted" ? invitees : undefined;
      const channel = { name: name.trim(), description: description.trim(), visibility, memberClientIds };
      showError(null);
      patchStore(newChannel, { error: null });
      try {
        // Not attemptBusy: that would catch the failure itself and put it on the page's line, and
        // the form would be emptied as if all had gone well.
        const created = await state.whileBusy(() =>
          dataIn(ask("POST /api/chat/channels", { body: channel })),
        );
        openFirst(returned(created.channel, "Channel was not returned by the server."));
        newChannel.set(BLANK_FORM);
      } catch (failure) {
        patchStore(newChannel, { error: apiErrorMessage(failure, "Could not create the channel.") });
      }
    },

    async openDirectMessageWith(person: ChatMember): Promise<void> {
      if (!person.clientId || person.clientId === clientId) return;
      // The directory has to allow it, while the person only has to not forbid it: an undefined
      // canDirectMessage passes.
      if (!directory.get().canDirectMessage || person.canDirectMessage === false) {
        showError("Direct messages are not enabled for this member.");
        return;
      }
      patchStore(view, { error: null, highlightedClientId: person.clientId });
      // An existing conversation is opened without asking the server.
      const known = dmChannelByPeerId.get().get(person.clientId);
      if (known) selectChatChannel(known.id);
      else
        await attemptBusy(async () => {
          const body = { peerClientId: person.clientId };
          const opened = await dataIn(ask("POST /api/chat/dms", { body }));
          openFirst(returned(opened.channel, "Direct message channel was not returned by the server."));
        });
    },

    async addChannelMember(memberClientId: string): Promise<void> {
      // Taken once, before the request. The answer is shown under this channel's id, even if
      // another is selected by then.
      const channel = selectedChannel.get();
      if (!channel || !rights.get().canUpdate) return;
      await attempt(async () => {
        const body = { memberClientIds: [memberClientId] };
        const address = "POST /api/chat/channels/:id/members";
        const { members = [] } = await dataIn(ask(address, { id: channel.id, body }));
        showMembers(channel.id, members);
      });
    },

    async removeChannelMember(member: ChatMember): Promise<void> {
      const channel = selectedChannel.get();
      // Where the channel isn't restricted, nobody can be taken out. With no channel selected the
      // test fails in the same way.
      if (channel?.visibility !== "restricted" || !rights.get().canUpdate) return;
      if (member.clientId === clientId) {
        showError("You cannot remove yourself from the channel.");
        return;
      }
      const isSure = await askPerson({
        title: `Remove ${chatDisplayName(member)} from this channel?`,
        text: "They can no longer read it or write in it.",
        confirmLabel: "Remove",
        danger: true,
      });
      if (!isSure) return;
      await attemptBusy(async () => {
        const address = "DELETE /api/chat/channels/:id/members/:memberId";
        const { members = [] } = await dataIn(ask(address, { id: channel.id, memberId: member.clientId }));
        showMembers(channel.id, members);
      });
    },

    async deleteSelectedChannel(): Promise<void> {
      // Held through the question, so the channel that is deleted is the one named there, whatever
      // is selected when the person confirms.
      const channel = selectedChannel.get();
      if (!channel) return;
      const isSure = await askPerson({
        title: "Delete this channel for everyone?",
        text: `#${channel.name} is deleted with all its messages and files.`,
        confirmLabel: "Delete",
        danger: true,
      });
      if (!isSure) return;
      await attempt(async () => {
        await ask("DELETE /api/chat/channels/:id", { id: channel.id });
        // Only after the server has agreed. If the request fails, attempt reports it and the
        // channel stays in the list.
        sync.changeChannels((channels) => removeById(channels, channel.id));
      });
    },
  };
}
