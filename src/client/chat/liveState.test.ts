import { beforeEach, expect, it, vi } from "vitest";
import type { ChatChannel } from "#lib/records/chat";
import * as chat from "./liveState";

const ORG = "org-1";
const heard = vi.fn();
const channel = (id: string, unreadCount: number) =>
  ({ id, unreadCount, unreadMentionCount: 0 }) as ChatChannel;

beforeEach(() => {
  chat.resetChatStores(ORG);
  heard.mockReset();
  return chat.subscribeChatStore(heard);
});

it.each<[what: string, first: () => void, again: () => void, isNews: boolean]>([
  [
    "the same counts",
    () => chat.setChannelUnreadCounts(ORG, [channel("a", 2), channel("b", 0)]),
    () => chat.setChannelUnreadCounts(ORG, [channel("b", -1), channel("a", 2)]),
    false,
  ],
  [
    "one channel fewer",
    () => chat.setChannelUnreadCounts(ORG, [channel("a", 2), channel("b", 0)]),
    () => chat.setChannelUnreadCounts(ORG, [channel("a", 2)]),
    true,
  ],
  [
    "a channel that was read already",
    () => chat.setChannelUnreadCounts(ORG, [channel("a", 0)]),
    () => chat.clearChannelUnread(ORG, "a"),
    false,
  ],
  [
    "the same people",
    () => chat.setOnlineClientIds(ORG, ["b", "a"]),
    () => chat.setOnlineClientIds(ORG, ["a", "b", "", "a"]),
    false,
  ],
  [
    "nobody typing where nobody typed",
    () => chat.setChannelTypists(ORG, "b", ["x"]),
    () => chat.setChannelTypists(ORG, "a", [""]),
    false,
  ],
  [
    "the same channel asked for once more",
    () => chat.requestOpenChatChannel(ORG, "a"),
    () => chat.requestOpenChatChannel(ORG, "a"),
    true,
  ],
])("%s", (_, first, again, isNews) => {
  first();
  heard.mockReset();
  again();
  expect(heard).toHaveBeenCalledTimes(isNews ? 1 : 0);
});

it("counts what comes in, also in a channel that it has never seen", () => {
  chat.bumpChannelUnread(ORG, "new", true);
  chat.bumpChannelUnread(ORG, "new", false);
  chat.bumpChannelUnread("org-2", "new", false);
  expect(chat.getChannelUnreadCounts(ORG)).toEqual({ new: { unreadCount: 2, unreadMentionCount: 1 } });
  expect(chat.getTotalUnread(ORG)).toBe(2);
});

it("forgets the message with the channel that was asked for", () => {
  chat.requestOpenChatChannel(` ${ORG}`, "a", "m");
  expect(chat.getPendingOpenMessage(ORG)).toEqual({
    channelId: "a",
    messageId: "m",
    withThread: false,
  });
  chat.requestOpenChatChannel(ORG, "b", " ");
  expect([chat.getPendingOpenChannel(ORG), chat.getPendingOpenMessage(ORG)]).toEqual(["b", null]);
});

it.each([
  [[], ""],
  [["Ann"], "Ann is typing…"],
  [["Ann", " ", "Bo"], "Ann and Bo are typing…"],
  [["Ann", "Bo", "Cy", "Di"], "Ann and 3 other people are typing…"],
])("%j", (names, text) => {
  expect(chat.typingIndicatorText(names)).toBe(text);
});
