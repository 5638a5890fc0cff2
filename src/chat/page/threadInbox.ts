import { dataIn } from "../../client/chat/envelope";
import { latest } from "../../client/latest";
import { CHAT_PAGE_SIZE, type ChatChannel, type ChatMessage } from "../../lib/records/chat";
import { createStore, derive, onChange, patchStore, together } from "../../lib/store";
import type { PageState } from "./chatPageState";
import { isWholePage } from "./conversation";

export interface ThreadInboxItem {
  channel: ChatChannel;
  message: ChatMessage;
}

const lastActivity = ({ message }: ThreadInboxItem) => message.threadLastReplyAt ?? message.createdAt;

/** The threads among the newest messages of all channels, looked for while their view is open; on request, a page further. */
export function createThreadInbox({ sync, view }: PageState) {
  const threadInbox = createStore({
    items: [] as readonly ThreadInboxItem[],
    isBusy: false,
    /** Some channel goes on before what was looked through. */
    hasOlder: false,
  });
  const searched = derive([sync.directory, view], ({ channels }, { sidebarView }) =>
    sidebarView === "threads" ? channels : null,
  );
  const newestSearch = latest();
  /** How far back each channel was looked through; 0 is its beginning. */
  let reached: ReadonlyMap<string, number> = new Map();

  async function search(channels: readonly ChatChannel[] | null, isFurther: boolean): Promise<void> {
    const signal = newestSearch.begin();
    if (!channels) return;
    patchStore(threadInbox, { isBusy: true });
    const known = threadInbox.get().items;
    const found: ThreadInboxItem[] = [];
    const reaches = new Map<string, number>();
    try {
      for (const channel of channels) {
        const { id } = channel;
        const end = isFurther ? (reached.get(id) ?? 0) : Number.POSITIVE_INFINITY;
        const query = { limit: CHAT_PAGE_SIZE, before: isFurther ? end : undefined };
        const address = "GET /api/chat/channels/:id/messages";
        const { messages = [] } = end > 0 ? await dataIn(sync.ask(address, { id, query })) : {};
        if (signal.aborted) return;
        const start = isWholePage(messages) ? messages[0]!.createdAt : 0;
        reaches.set(id, Math.min(start, reached.get(id) ?? start));
        const isOutside = ({ createdAt }: ChatMessage) => createdAt < start || createdAt >= end;
        found.push(
          ...messages.filter((message) => message.threadReplyCount).map((message) => ({ channel, message })),
          ...known.filter((item) => item.channel.id === id && isOutside(item.message)),
        );
      }
    } catch {
      // Some of the threads would pass for all of them.
      if (!signal.aborted) patchStore(threadInbox, { items: isFurther ? known : [], isBusy: false });
      return;
    }
    reached = reaches;
    threadInbox.set({
      items: found.sort((a, b) => lastActivity(b) - lastActivity(a)),
      isBusy: false,
      hasOlder: [...reaches.values()].some((start) => start > 0),
    });
  }

  return {
    threadInbox,
    searchOlderThreads: () => search(searched.get(), true),
    follow: () =>
      together(
        onChange(searched, (channels) => search(channels, false)),
        () => void search(null, false),
      ),
  };
}
