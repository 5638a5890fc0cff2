/** The people of a conversation that has its own: a private channel, or a direct message. */
import { dataIn } from "#client/chat/envelope";
import type { ChatMember } from "#lib/records/chat";
import { createStore, onChange, together } from "#lib/store";
import { ownEntry } from "#lib/values";
import { withChannelMembers } from "../device/snapshot";
import { hasOwnMembers } from "../people";
import type { PageState } from "./chatPageState";

export type ChannelMembers = ReturnType<typeof createMembers>;

export function createMembers({ sync, selectedChannelId, selectedChannel }: PageState) {
  const channelMembers = createStore<readonly ChatMember[]>([]);
  // An answer may come after the person has moved on; it must not replace the people of the
  // conversation now shown.
  const showIn = (channelId: string | null, members: readonly ChatMember[]) =>
    selectedChannelId.get() === channelId && channelMembers.set(members);

  function showMembers(channelId: string, members: readonly ChatMember[]): void {
    // Kept for its channel even when another is shown by now, so `showStored` has it at the next
    // visit.
    sync.keep(channelId, (snapshot) => withChannelMembers(snapshot, channelId, members));
    showIn(channelId, members);
  }

  function showStored(channelId: string | null): void {
    // Fills the time until the server answers. Without a stored list it shows none, rather than
    // the people of the channel before.
    showIn(channelId, ownEntry(sync.chatSnapshot().membersByChannelId, channelId ?? "") ?? []);
  }

  async function readMembers(): Promise<void> {
    // Taken before the request, so that the answer is filed under the channel it was asked for.
    const channel = selectedChannel.get();
    if (!channel || !hasOwnMembers(channel)) return;
    try {
      const address = "GET /api/chat/channels/:id/members";
      const { members = [] } = await dataIn(sync.ask(address, { id: channel.id }));
      showMembers(channel.id, members);
    } catch {
      // The conversation can be read without them.
      showIn(channel.id, []);
    }
  }

  return {
    channelMembers,
    showMembers,
    follow: () => together(onChange(selectedChannelId, showStored), onChange(selectedChannel, readMembers)),
  };
}
