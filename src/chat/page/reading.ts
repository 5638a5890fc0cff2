/** Tells the rest of the window how the open conversation stands before the person: what they don't see is news. */
import { onWindowEvent } from "#client/backend/environment";
import { setChatLists } from "#client/chat/liveState";
import { createStore, derive, onChange, patchStore, together } from "#lib/store";
import type { PageState } from "./chatPageState";
import type { OpenConversation } from "./conversation";

/** In a narrow window the thread lies over its channel, as `ChatThreadPanel` is drawn. */
const isNarrowWindow = () => globalThis.window?.matchMedia("(width < 900px)").matches ?? false;

export function createReading({ sync }: PageState, { openThreadId }: OpenConversation) {
  const atEnd = createStore({ channel: true, thread: true });
  const isNarrow = createStore(isNarrowWindow());
  const lists = derive([openThreadId, atEnd, isNarrow], (openThread, { channel, thread }, narrow) => ({
    openThread,
    isChannelAtEnd: channel && !(narrow && openThread),
    isThreadAtEnd: thread,
  }));
  return {
    /** Whether a list shows the last that there is, and goes on with it. */
    followsEnd: (place: "channel" | "thread", isFollowing: boolean) =>
      patchStore(atEnd, { [place]: isFollowing }),

    follow() {
      const tell = () => setChatLists(sync.orgId, lists.get());
      tell();
      return together(
        onChange(lists, tell),
        onWindowEvent("resize", () => isNarrow.set(isNarrowWindow())),
      );
    },
  };
}
