/** The unread mail of one account, page by page. */
import { userFacingError } from "#lib/backend/errors";
import type { GmailThread, GmailUnreadCount } from "#lib/records/google";
import { type KeyValueStorage, readStoredText, writeStoredText } from "#lib/storage";
import { createStore, patchStore } from "#lib/store";
import { fetchGmailThreads, fetchGmailUnreadCount, markGmailThreadRead, trashGmailThread } from "./client";

export const PAGE_SIZES = [5, 10, 20];
const DEFAULT_PAGE_SIZE = 10;
const PAGE_SIZE_KEY = "kestrova.gmail-inbox-page-size.v1";
const COUNT_REFRESH_MS = 120_000;

interface InboxState extends GmailUnreadCount {
  threads: readonly GmailThread[];
  pageIndex: number;
  pageSize: number;
  nextPageToken: string;
  isLoading: boolean;
  busyThreadId: string | null;
  error: string | null;
}

export type Inbox = ReturnType<typeof createInbox>;

export function createInbox(serverUrl: string, integrationId: string, storage: KeyValueStorage | null) {
  const storedSize = Number(readStoredText(PAGE_SIZE_KEY, storage));
  const state = createStore<InboxState>({
    threadsUnread: 0,
    messagesUnread: 0,
    threads: [],
    pageIndex: 0,
    pageSize: PAGE_SIZES.includes(storedSize) ? storedSize : DEFAULT_PAGE_SIZE,
    nextPageToken: "",
    isLoading: false,
    busyThreadId: null,
    error: null,
  });
  /** By the index of the page that each leads to. */
  const pageTokens = [""];
  let latestLoad = {};

  /** Answers whether they came. If not, the last ones stay. */
  async function refreshCounts(): Promise<boolean> {
    const counts = await fetchGmailUnreadCount(serverUrl, integrationId).catch(() => null);
    if (counts) patchStore(state, counts);
    return counts !== null;
  }

  async function loadPage(pageIndex: number): Promise<void> {
    const load = {};
    latestLoad = load;
    patchStore(state, { isLoading: true, error: null });
    const wanted = {
      maxResults: state.get().pageSize,
      pageToken: pageTokens[pageIndex],
      labelId: "UNREAD",
      integrationId,
    };
    try {
      const [page, hasCounts] = await Promise.all([fetchGmailThreads(serverUrl, wanted), refreshCounts()]);
      if (latestLoad !== load) return;
      const { threads, nextPageToken, unreadThreadsTotal, unreadMessagesTotal } = page;
      if (threads.length === 0 && pageIndex > 0) return await loadPage(pageIndex - 1);
      if (!hasCounts && pageIndex === 0 && unreadThreadsTotal + unreadMessagesTotal > 0) {
        patchStore(state, {
          threadsUnread: unreadThreadsTotal,
          messagesUnread: unreadMessagesTotal || unreadThreadsTotal,
        });
      }
      pageTokens[pageIndex + 1] = nextPageToken;
      patchStore(state, { threads, pageIndex, nextPageToken, isLoading: false });
    } catch (error) {
      if (latestLoad !== load) return;
      patchStore(state, {
        threads: [],
        isLoading: false,
        error: userFacingError(error, "Could not load unread mail."),
      });
    }
  }

  async function takeAway(
    threadId: string,
    request: typeof trashGmailThread,
    failure: string,
  ): Promise<void> {
    patchStore(state, { busyThreadId: threadId, error: null });
    try {
      await request(serverUrl, threadId, integrationId);
      patchStore(state, { threads: state.get().threads.filter(({ id }) => id !== threadId) });
      await refreshCounts();
      // The page is done, and the inbox may not be.
      if (state.get().threads.length === 0 && state.get().threadsUnread > 0) await loadPage(0);
    } catch (error) {
      patchStore(state, { error: userFacingError(error, failure) });
    }
    if (state.get().busyThreadId === threadId) patchStore(state, { busyThreadId: null });
  }

  return {
    state,
    loadPage,
    setPageSize(pageSize: number) {
      if (pageSize === state.get().pageSize) return;
      writeStoredText(PAGE_SIZE_KEY, String(pageSize), storage);
      patchStore(state, { pageSize, pageIndex: 0 });
      void loadPage(0);
    },
    markRead: (threadId: string) =>
      takeAway(threadId, markGmailThreadRead, "Could not mark message as read."),
    trash: (threadId: string) => takeAway(threadId, trashGmailThread, "Could not delete message."),
    followCounts(): () => void {
      void refreshCounts();
      const timer = setInterval(refreshCounts, COUNT_REFRESH_MS);
      return () => clearInterval(timer);
    },
  };
}
