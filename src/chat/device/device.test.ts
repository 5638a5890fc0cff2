/*
 * Checks what the chat keeps on a device: the snapshot with its sync, drafts, stars and composer
 * heights. Tests that touch the storage open a test window first, and then save and load through
 * the real functions.
 */
import { expect, test } from "vitest";
import { openTestWindow } from "#client/backend/testWindow";
import type { ChatChannel, ChatMessage, ChatSyncResult } from "#lib/records/chat";
import { mergeChatSyncIntoSnapshot } from "../sync/delta";
import { loadComposerHeight, saveComposerHeight } from "./composerHeight";
import { loadChatDrafts, saveChatDraft } from "./drafts";
import { chatSnapshotKey, emptyChatSnapshot, loadChatSnapshot, saveChatSnapshot } from "./snapshot";
import { moveStarredChannel, starChannel, toggleStarredChannel } from "./stars";

const DAY_MS = 24 * 60 * 60 * 1000;
/**
 * Times count back from now, because the retention limit is measured against the current clock.
 */
const message = (id: string, daysAgo: number, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  channelId: "a",
  authorClientId: "ann",
  body: id,
  createdAt: Date.now() - daysAgo * DAY_MS,
  ...more,
});
const delta = (changes: Partial<ChatSyncResult>): ChatSyncResult => ({
  serverTime: 5,
  since: 0,
  channels: [{ id: "a" }, { id: "b" }] as ChatChannel[],
  members: [],
  canDirectMessage: true,
  messages: [],
  deletedMessageIds: [],
  deletedChannelIds: [],
  ...changes,
});

test("the copy keeps what was written or edited within thirty days, and is only its owner's", () => {
  const { storage } = openTestWindow();
  const messagesByChannelId = {
    a: [message("new", 1), message("old", 31), message("edited", 40, { updatedAt: Date.now() })],
    b: [message("old", 31)],
  };
  const snapshot = { ...emptyChatSnapshot("ann", "org"), messagesByChannelId };
  saveChatSnapshot(snapshot);
  // "edited" was created 40 days ago but changed today, so it stays and, sorted by creation, comes
  // first. Channel b has nothing recent left and loses its entry. The padded id is trimmed before
  // it is compared.
  expect(loadChatSnapshot(" ann ", "org")?.messagesByChannelId).toEqual({
    a: [messagesByChannelId.a[2], messagesByChannelId.a[0]],
  });
  // Another version, another organisation or a channel list that is no array: each makes the whole
  // copy unusable.
  for (const foreign of [{ version: 2 }, { orgId: "other" }, { channels: null }]) {
    storage.setItem(chatSnapshotKey("ann", "org"), JSON.stringify({ ...snapshot, ...foreign }));
    expect(loadChatSnapshot("ann", "org")).toBeNull();
  }
});

test("a sync replaces, removes, and leaves at most the newest 80 of a channel", () => {
  // Index 0 is a day old and index 99 about a quarter of an hour, so the array is already oldest
  // first.
  const many = Array.from({ length: 100 }, (_, index) => message(`${index}`, 1 - index / 100));
  const first = mergeChatSyncIntoSnapshot(
    emptyChatSnapshot("ann", "org"),
    delta({ messages: [...many, message("x", 0, { channelId: "b" })] }),
  );
  // Of 100 messages the first 20 are the oldest, and 80 remain.
  expect(first.messagesByChannelId.a).toEqual(many.slice(20));

  const edited = { ...many[21], body: "edited" };
  const second = mergeChatSyncIntoSnapshot(
    first,
    delta({ messages: [edited], deletedMessageIds: ["20"], deletedChannelIds: ["b"] }),
  );
  // Message 20 is deleted, 21 is replaced in its place by id, and the list of the deleted channel
  // b goes with it.
  expect(second.messagesByChannelId).toEqual({ a: [edited, ...many.slice(22)] });
  expect(second).toMatchObject({ lastSyncAt: 5, channels: [{ id: "a" }] });
});

test("a person has one draft for a channel, forty at most, and the next person sees none of them", () => {
  openTestWindow();
  const ann = { clientId: "ann", orgId: "org" };
  // This saves 41 drafts, so the oldest, "0", falls off the end.
  for (let index = 0; index <= 40; index++)
    saveChatDraft(ann, { channelId: `${index}`, body: " text ", updatedAt: 1 });
  // A blank body removes draft 40, which leaves 39.
  saveChatDraft(ann, { channelId: "40", body: " ", updatedAt: 1 });
  // Saving "7" again replaces it and moves it to the front, so the count stays at 39 and "1" is
  // last.
  const drafts = saveChatDraft(ann, { channelId: "7", body: "again ", updatedAt: 2 });
  expect(drafts).toHaveLength(39);
  expect([drafts[0].body, drafts[1].channelId, drafts[38].channelId]).toEqual(["again", "39", "1"]);
  expect(loadChatDrafts({ ...ann, clientId: "bo" })).toEqual([]);
});

test("stars keep the order that they are given, and a composer its height within bounds", () => {
  openTestWindow();
  // Each new star goes to the front and the second "a" changes nothing: c, b, a.
  for (const id of ["a", "b", "c", "a"]) starChannel("org", id);
  expect(moveStarredChannel("org", "c", "a")).toEqual(["b", "c", "a"]);
  // A channel moved before itself is not found among the others, and so goes to the front.
  expect(moveStarredChannel("org", "a", "a")).toEqual(["a", "b", "c"]);
  expect(toggleStarredChannel("org", "b")).toEqual(["a", "c"]);

  saveComposerHeight("tall", 500);
  saveComposerHeight("flat", 10);
  // A height without an entry is the default; 500 and 10 come back as the nearest bound.
  expect(["none", "tall", "flat"].map(loadComposerHeight)).toEqual([132, 320, 96]);
});
