/*
 * Collects messages that have replies into one list, latest activity first, while the sidebar
 * shows threads. A change of the channels or the view starts a search, which asks for one page per
 * channel, one after the other. Each search takes a new signal, and one whose signal is aborted
 * stops without publishing anything.
 */
import { dataIn } from "#client/chat/envelope";
import { latest } from "#client/latest";
import { CHAT_PAGE_SIZE, type ChatChannel, type ChatMessage } from "#lib/records/chat";
import { createStore, derive, onChange, patchStore, together } from "#lib/store";
import type { PageState } from "./chatPageState";

export interface ThreadInboxItem {
  channel: ChatChannel;
  message: ChatMessage;
}

const lastActivity = ({ message }: ThreadInboxItem) => message.threadLastReplyAt ?? message.createdAt;

/** The threads among the newest messages of all channels, looked for while their view is open. */
export function createThreadInbox({ sync, view }: PageState) {
  const threadInbox = createStore<{ items: readonly ThreadInboxItem[]; isBusy: boolean }>({
    items: [],
    isBusy: false,
  });
  const searched = derive([sync.directory, view], ({ channels }, { sidebarView }) =>
    sidebarView === "threads" ? channels : null,
  );
  const newestSearch = latest();

  async function search(channels: readonly ChatChannel[] | null): Promise<void> {
    // Comes before the null check, so that leaving the view, or stopping, also ends a search under
    // way.
    const signal = newestSearch.begin();
    if (!channels) return;
    patchStore(threadInbox, { isBusy: true });
    // Gathered aside, so the earlier list stays visible until the new one is complete.
    let items: ThreadInboxItem[] = [];
    try {
      for (const channel of channels) {
        const address = "GET /api/chat/channels/:id/messages";
        const page = { id: channel.id, query: { limit: CHAT_PAGE_SIZE } };
        const { messages = [] } = await dataIn(sync.ask(address, page));
        if (signal.aborted) return;
        items.push(
          ...messages.filter((message) => message.threadReplyCount).map((message) => ({ channel, message })),
        );
      }
    } catch {
      // Some of the threads would pass for all of them.
      items = [];
    }
    // A message from 100 with its last reply at 500 stands before one whose last activity was at
    // 300.
    items.sort((a, b) => lastActivity(b) - lastActivity(a));
    // Checked again because a failed request also leads here, and an outdated search must not
    // empty the newer one's list.
    if (!signal.aborted) threadInbox.set({ items, isBusy: false });
  }

  return { threadInbox, follow: () => together(onChange(searched, search), () => void search(null)) };
}
