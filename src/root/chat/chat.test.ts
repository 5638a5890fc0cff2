/*
 * Tests the chat below its components: Mara's page model and badge run against a server, while
 * Theo acts through plain requests. The network helper holds, loses or cuts requests, which fixes
 * the order of events that each race needs. Drafts live in two places, the store writtenInChat and
 * the device's storage. Leaving a page and showing another therefore plays a reopened view, and
 * emptying writtenInChat in between plays a restart.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { windowEvents } from "#client/backend/environment";
import { getPendingOpenChannel, requestOpenChatChannel, signalChatRefresh } from "#client/chat/liveState";
import { CHAT_ATTACHMENT_MAX_BYTES, type ChatMessage } from "#lib/records/chat";
import { createStore } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import { joinGroup } from "../../../server/testing";
import { loadChatDrafts } from "../../chat/device/drafts";
import { loadChatSnapshot } from "../../chat/device/snapshot";
import { createChatPage } from "../../chat/page/chatPage";
import { feed } from "../notifications/feed";
import { notificationInbox } from "../notifications/inbox";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { chatBadge, chatSync, writtenInChat } from "./chat";

/** Mara has a window on her group, with the channels "one" and "two"; Theo writes from elsewhere. */
async function openChat() {
  // Stubbed once per openChat, so all pages of one test share the same device storage.
  vi.stubGlobal("localStorage", testStorage());
  const root = await openRoot();
  const [mara, theo] = await Promise.all([root.signUp("Mara Lind"), root.signUp("Theo Almeida")]);
  await joinGroup(mara, theo);
  const create = async (name: string): Promise<string> =>
    (await mara.ask("POST /api/chat/channels", { name, visibility: "global" })).data.channel.id;
  // The awaits run one after the other, so "two" is always the older channel.
  const [two, one] = [await create("two"), await create("one")];
  const say = async (channelId: string, body: string, more = {}) =>
    (await theo.ask(`POST /api/chat/channels/${channelId}/messages`, { body, ...more })).data.message;
  // Asks the server as Theo, so it tells what was really posted and not what Mara's page believes.
  const written = async (channelId: string, query = "") =>
    (await theo.ask(`GET /api/chat/channels/${channelId}/messages${query}`)).data.messages.map(
      ({ body }: { body: string }) => body,
    );

  async function signIn(): Promise<void> {
    root.signIn(mara);
    await until(feed, ({ load }) => load === "done");
  }

  async function showPage() {
    // A second page in the same test finds the sync running and does not sign in again.
    if (!chatSync.get()) await signIn();
    // The notices ask whether the person is looking.
    vi.stubGlobal("document", { hasFocus: () => true });
    const sync = chatSync.get()!;
    const group = createStore({ orgRole: "owner", managerClientId: mara.clientId, workspaceName: "" });
    const page = createChatPage({
      sync,
      written: writtenInChat,
      group,
      askPerson: async () => true,
      sendEdit: (send) => send(),
    });
    const leave = page.follow();
    // Tests that leave early make this run a second time, so leaving twice must do no harm.
    onTestFinished(leave);
    await until(page.view, ({ isLoading }) => !isLoading);
    // The end of isLoading does not cover the messages, which are waited for separately.
    await page.whenMessagesAreRead();
    const shown = () => page.conversation.get().messages.map(({ body }) => body);
    return {
      ...page,
      leave,
      shown,
      see: (body: string) => until(page.conversation, () => shown().includes(body)),
    };
  }
  return { ...root, mara, theo, one, two, say, written, signInMara: signIn, showPage };
}

const seeBadge = (label?: string) => until(chatBadge, (badge) => badge?.label === label);

// One message from before the sign-in gives 1, a live one makes 2, and its deletion leads back to
// 1. No chat page is opened here, and the counts of requests prove that the badge needs neither
// the sync nor the presence.
test("the badge counts what came before the start, what comes and what is deleted, without a sync", async () => {
  const { one, two, theo, say, signInMara, network, openElsewhere, signIn } = await openChat();
  await say(one, "Before");
  await signInMara();
  await seeBadge("1");
  const { id } = await say(two, "Now");
  await seeBadge("2");
  await theo.ask(`DELETE /api/chat/messages/${id}`);
  await seeBadge("1");
  expect(network.count("GET /api/chat/sync") + network.count("GET /api/chat/presence")).toBe(0);

  openElsewhere();
  signIn(theo);
  // Read without waiting: the former person's count must be gone as soon as somebody else is
  // signed in.
  expect(chatBadge.get()).toBeNull();
});

test("a message that overtakes the list of channels is counted once", async () => {
  const { one, say, signInMara, network } = await openChat();
  await signInMara();
  // Lets the first load finish, so that the request held next is the one that the signal causes.
  await chatSync.get()?.resync();
  const held = network.hold("GET /api/chat/channels");
  signalChatRefresh();
  // Resolves once the request has been caught, and gives the function that releases its answer.
  const letGo = await held;
  await say(one, "Meanwhile");
  await seeBadge("1");
  letGo();
  await chatSync.get()?.resync();
  // The late list must neither wipe out the live message, which would give 0, nor add it again,
  // which would give 2.
  expect(chatBadge.get()?.label).toBe("1");
});

test("what is read as it arrives stays read, on the server and on the device", async () => {
  const { mara, one, say, showPage } = await openChat();
  await say(one, "Waiting");
  const page = await showPage();
  windowEvents().dispatchEvent(new Event("blur"));
  // Nothing is awaited after the blur, so the snapshot has to be on the device by the time the
  // event has been dispatched.
  expect(loadChatSnapshot(mara.clientId, mara.orgId)?.channels[0]).toMatchObject({ id: one, unreadCount: 0 });
  await until(feed, ({ streamNotifications }) =>
    streamNotifications.some(({ body, readAt }) => body === "Waiting" && readAt),
  );
  // Collects every distinct unread count that the inbox passes through. A message counted for a
  // moment and then read would leave 0 and 1 in the set, a size of 2.
  const bell = new Set<number>();
  onTestFinished(notificationInbox.subscribe(() => bell.add(notificationInbox.get().unreadCount)));
  await say(one, "Live");
  await page.see("Live");
  await expect
    .poll(async () => (await mara.ask("GET /api/chat/channels")).data.channels[0].unreadCount)
    .toBe(0);
  await until(feed, ({ streamNotifications }) => streamNotifications.some(({ body }) => body === "Live"));
  expect(bell.size, "the bell does not blink").toBe(1);
  // With the drafts in view the conversation is out of sight, so the next message has to count.
  page.showSidebarView("drafts");
  await say(one, "Unseen");
  await seeBadge("1");
});

// Goes through the ways in which a message can escape the eye: the window has no focus, the
// channel is scrolled up, the thread is closed, or the thread is scrolled up. Each time the count
// must rise, and fall again once the person gets there.
test("what the person doesn't see is told and counted, until they do", async () => {
  const { mara, one, say, showPage } = await openChat();
  const parent = await say(one, "Question");
  const page = await showPage();
  const look = (isLooking: boolean) => {
    vi.stubGlobal("document", { hasFocus: () => isLooking });
    // Only the return is announced by an event. Looking away just changes what hasFocus answers
    // when the next message comes.
    if (isLooking) windowEvents().dispatchEvent(new Event("focus"));
  };
  /** On the server, for her other devices too. */
  const seeWaiting = (count: number) =>
    expect
      .poll(async () => (await mara.ask("GET /api/chat/channels")).data.channels[0].unreadCount)
      .toBe(count);
  const bell = (count: number) => until(notificationInbox, ({ unreadCount }) => unreadCount === count);
  await bell(0);

  look(false);
  await say(one, "To an empty chair");
  await bell(1);
  await seeWaiting(1);
  look(true);
  await seeWaiting(0);

  // The page no longer follows the end of the channel, so what arrives below does not count as
  // seen although the channel is open.
  page.followsEnd("channel", false);
  await say(one, "Further down");
  await seeBadge("1");
  page.followsEnd("channel", true);
  await seeWaiting(0);
  await bell(0);

  const reply = { threadParentId: parent.id };
  // A plain reply in a thread that is not open leaves the channel's count at 0.
  await say(one, "In a closed thread", reply);
  await seeWaiting(0);
  await say(one, "@Mara.Lind, and in the channel", { ...reply, alsoIn: one });
  // Her window marks the channel as read when it hears of it. What she asks for next comes after that.
  await until(page.conversation, ({ messages }) => messages.some((one) => one.threadReplyCount === 2));
  await mara.ask(`POST /api/chat/channels/${one}/typing`, { typing: false });
  await seeWaiting(0);
  // This mention stands in the thread alone, so seeing the channel does not show it, and it has to
  // wait until the thread is opened.
  await say(one, "@Mara.Lind?", reply);
  await bell(1);
  await say(one, "Other talk");
  await page.see("Other talk");
  // After a break the server alone knows of it.
  signalChatRefresh();
  await page.sync.resync();
  // "Other talk" was seen and the mention was not, so exactly 1 is left after the reload too.
  expect(chatBadge.get()?.label).toBe("1");
  page.showThread(parent);
  await seeWaiting(0);
  await bell(0);

  page.followsEnd("thread", false);
  await say(one, "Down in the thread", reply);
  await seeBadge("1");
  // The channel is already the open one, yet choosing it again must settle the reply that waits
  // further down in its thread.
  page.selectChatChannel(one);
  await seeWaiting(0);
});

// Two races of loading against switching: news that arrives during a load must survive its answer,
// and an answer for a channel that was left must not appear in the next one.
test("late answers neither show another channel's messages nor lose what came meanwhile", async () => {
  const { one, two, say, showPage, network } = await openChat();
  await say(two, "Old");
  const oldest = await say(one, "In one");
  const page = await showPage();
  const held = network.hold(`GET /api/chat/channels/${two}/messages`);
  page.selectChatChannel(two);
  const letGo = await held;
  // Posted after the held request was caught, so it reaches the page through the stream before the
  // list of messages does.
  await say(two, "Meanwhile");
  await page.see("Meanwhile");
  letGo();
  await page.whenMessagesAreRead();
  expect(page.shown()).toEqual(["Old", "Meanwhile"]);

  const heldAgain = network.hold(`GET /api/chat/channels/${one}/messages`);
  page.selectChatChannel(one);
  // Taken before the switch, so that it stands for the load of "one" and not for that of "two".
  const late = page.whenMessagesAreRead();
  const letGoAgain = await heldAgain;
  page.selectChatChannel(two);
  letGoAgain();
  await late;
  // The edit of a message that is not loaded.
  page.apply({ op: "chat.message.updated", channelId: two, message: { ...oldest, channelId: two } });
  // Neither the late answer for "one" nor the update of an unknown message may add a line; an
  // update changes only what is loaded.
  expect(page.shown()).toEqual(["Old", "Meanwhile"]);
});

// The held answer knows of Mara's reaction alone, a count of 1. Theo's then brings the page to 2,
// and the older answer must not set it back.
test("an answer that comes after newer news takes nothing of it back", async () => {
  const { theo, one, say, showPage, network } = await openChat();
  const message = await say(one, "Look");
  const page = await showPage();
  const reactions = `/api/chat/messages/${message.id}/reactions` as const;
  const held = network.hold(`POST ${reactions}`);
  const reacting = page.toggleReaction(message, "👀");
  const letGo = await held;
  await theo.ask(`POST ${reactions}`, { emoji: "👀" });
  const count = () => page.conversation.get().messages[0].reactions?.[0]?.count;
  await until(page.conversation, () => count() === 2);
  letGo();
  await reacting;
  expect(count()).toBe(2);
});

// Messages of one channel queue behind each other, while those of different channels go out
// independently. The held post of "Ok" keeps "Thanks" back but not "For two".
test("who writes quickly sends one message after the other, and no channel waits for another's", async () => {
  const { mara, one, two, showPage, written, network } = await openChat();
  const page = await showPage();
  const send = (text: string) => {
    page.channelComposer.changeText(text);
    return page.sendChannelMessage();
  };
  page.selectChatChannel(one);
  const held = network.hold(`POST /api/chat/channels/${one}/messages`);
  const sending = send("Ok");
  const letGo = await held;
  // This resolves while "Ok" is still held, so sending a queued message does not wait until it is
  // posted.
  await send("Thanks");
  page.selectChatChannel(two);
  await send("For two");
  expect([await written(one), await written(two)]).toEqual([["Ok"], ["For two"]]);
  page.channelComposer.changeText("More for two");
  letGo();
  // The first send ends only when the queue behind it is empty, which is why "Thanks" can be
  // expected right after it.
  await sending;
  expect(await written(one)).toEqual(["Ok", "Thanks"]);
  expect([page.shown(), page.channelComposer.content.get().text]).toEqual([["For two"], "More for two"]);

  page.selectChatChannel(one);
  network.fail((address) => (address.startsWith("POST") ? "cut" : undefined));
  await Promise.all([send("Are you"), send("there?")]);
  // Failed messages return to the composer in their order, joined by a blank line, and none is
  // left in outgoing.
  expect(page.channelComposer.content.get()).toMatchObject({ text: "Are you\n\nthere?", outgoing: [] });
  page.leave();
  expect(loadChatDrafts(mara)).toMatchObject([
    { channelId: one, body: "Are you\n\nthere?" },
    { channelId: two, body: "More for two" },
  ]);
});

// "Are you" reaches the server but its answer is lost, and every later post is cut, so all three
// texts return as one. The next send must still know that the first part was posted and send only
// the rest.
test("of quick messages that come back as one text, the first is not posted twice, even after a restart", async () => {
  const { one, showPage, written, network } = await openChat();
  const post = `POST /api/chat/channels/${one}/messages` as const;
  const first = await showPage();
  first.selectChatChannel(one);
  network.lose(post);
  // The first post is let through to be lost; from the second on, the automatic retry included,
  // all are cut.
  network.fail((address) => (address === post && network.count(post) > 1 ? "cut" : undefined));
  const sending = ["Are you", "there?", "Hello?"].map((text) => {
    first.channelComposer.changeText(text);
    return first.sendChannelMessage();
  });
  await Promise.all(sending);
  expect(first.channelComposer.content.get().text).toBe("Are you\n\nthere?\n\nHello?");
  first.leave();
  network.mend();
  // Empties the memory, so the second page has only the device's storage to go by.
  writtenInChat.set({});

  const second = await showPage();
  second.selectChatChannel(one);
  await second.sendChannelMessage();
  expect(await written(one)).toEqual(["Are you", "there?\n\nHello?"]);
});

// After the restart a file is known by its name alone, so the composer lists it as missing until
// it is attached again.
test("a message that comes back after a restart names the files that it had, until they are attached again or it is given up", async () => {
  const { one, two, showPage } = await openChat();
  const file = new File(["%PDF"], "offer.pdf", { type: "application/pdf" });
  const first = await showPage();
  for (const channelId of [two, one]) {
    first.selectChatChannel(channelId);
    first.channelComposer.changeText("Here it is.");
    await first.channelComposer.attachChatFiles([file]);
  }
  first.leave();
  writtenInChat.set({});

  const second = await showPage();
  const { content, attachChatFiles, changeText } = second.channelComposer;
  second.selectChatChannel(two);
  // Emptying the text gives the message up together with its missing file, so "two" no longer has
  // a draft.
  changeText("");
  second.selectChatChannel(one);
  expect(second.drafts.get().map(({ channelId }) => channelId)).toEqual([one]);
  expect(content.get()).toMatchObject({ text: "Here it is.", missingFiles: ["offer.pdf"] });
  await attachChatFiles([file]);
  expect(content.get()).toMatchObject({ attachments: [{ fileName: "offer.pdf" }], missingFiles: [] });
});

// Both messages are queued in "one". Once the first has arrived, the stored draft must hold the
// second alone, or a restart at this moment would offer the first again.
test("what has arrived is no draft any more while the next message is on its way", async () => {
  const { mara, one, two, showPage, network } = await openChat();
  const page = await showPage();
  page.selectChatChannel(one);
  const post = `POST /api/chat/channels/${one}/messages` as const;
  const firstHeld = network.hold(post);
  const sending = ["Arrived", "On its way"].map((text) => {
    page.channelComposer.changeText(text);
    return page.sendChannelMessage();
  });
  const letFirstGo = await firstHeld;
  page.selectChatChannel(two);
  // Set before the first answer is released, since the second post follows it at once.
  const secondHeld = network.hold(post);
  letFirstGo();
  const letSecondGo = await secondHeld;
  expect(loadChatDrafts(mara)).toMatchObject([{ channelId: one, body: "On its way" }]);
  letSecondGo();
  await Promise.all(sending);
  expect(loadChatDrafts(mara)).toEqual([]);
});

// Pages hold 80 messages: of 0 to 249 the newest are 170 to 249, and one older page starts at 90.
// A lookup loads up to 40 on each side, so message 20 comes with 0 to 60, and the next newer page
// reaches 140.
test("older messages come page by page, one that is looked up with what was said around it, and an own one leads back", async () => {
  const { one, say, showPage } = await openChat();
  const said: ChatMessage[] = [];
  for (let index = 0; index < 250; index++) said.push(await say(one, `${index}`));
  const page = await showPage();
  const texts = (from: number, to: number) => said.slice(from, to).map(({ body }) => body);
  expect(page.shown()).toEqual(texts(170, 250));
  await page.loadOlder();
  expect([page.shown(), page.conversation.get().hasOlder]).toEqual([texts(90, 250), true]);

  await page.jumpToMessage(said[20].id);
  expect([page.shown(), page.highlight.get()]).toEqual([texts(0, 61), { messageId: said[20].id }]);
  expect(page.conversation.get()).toMatchObject({ hasOlder: false, hasNewer: true });
  // The loaded part ends long before this message, so it must not be appended; that would hide the
  // gap.
  await say(one, "Meanwhile");
  await page.loadNewer();
  expect(page.shown()).toEqual(texts(0, 141));

  page.channelComposer.changeText("Mine");
  await page.sendChannelMessage();
  // Sending leaves the old place for the newest 80: the 78 messages from 172 to 249, then
  // "Meanwhile" and "Mine".
  expect(page.shown()).toEqual([...texts(172, 250), "Meanwhile", "Mine"]);
});

// All 120 messages are loaded before the break. Two missed ones still join up with them, so
// everything stays. Ninety are more than one page of 80 can bridge, so the newest 80 replace the
// list, but the open thread and its half-written reply remain.
test("a connection that returns takes nobody's place, nor the thread with the reply being written", async () => {
  const { one, say, showPage } = await openChat();
  const said: ChatMessage[] = [];
  for (let index = 0; index < 120; index++) said.push(await say(one, `${index}`));
  const page = await showPage();
  await page.loadOlder();
  const parent = page.conversation.get().messages[3];
  page.showThread(parent);
  page.threadComposer.changeText("Half a rep");
  const returnAfter = async (count: number) => {
    // What the stream would have told while it was away.
    page.sync.stop();
    const held = page.conversation.get();
    for (let index = 0; index < count; index++) await say(one, `Missed ${index}`);
    // Puts back the conversation from before the missed messages, so that the reload alone can
    // bring them.
    page.conversation.set(held);
    signalChatRefresh();
    await page.whenMessagesAreRead();
  };
  await returnAfter(2);
  expect(page.shown()).toEqual([...said.map(({ body }) => body), "Missed 0", "Missed 1"]);
  await returnAfter(90);
  expect(page.shown()).toHaveLength(80);
  expect(page.conversation.get()).toMatchObject({ hasOlder: true, threadParent: { id: parent.id } });
  expect(page.threadComposer.content.get().text).toBe("Half a rep");
});

// Here writtenInChat is not emptied, so the second page gets back the attached file itself and not
// just its name.
test("what is written waits where it was written, and is posted once though its answer was lost with the view", async () => {
  const { one, two, say, showPage, written, network } = await openChat();
  const parent = await say(one, "Question");
  const first = await showPage();
  first.selectChatChannel(one);
  await first.channelComposer.attachChatFiles([new File(["a"], "offer.txt")]);
  first.showThread(parent);
  first.threadComposer.changeText("Half a rep");
  first.selectChatChannel(two);
  // Each channel has its own composer content; the file attached in "one" must not follow to
  // "two".
  expect(first.channelComposer.content.get().attachments).toEqual([]);
  first.channelComposer.changeText("For two");
  const post = `POST /api/chat/channels/${two}/messages` as const;
  network.lose(post);
  network.fail((address) => (address === post && network.count(post) > 1 ? "cut" : undefined));
  // The post arrived but its answer was lost and the retry was cut, so the page has to take it as
  // not sent.
  expect(await first.sendChannelMessage()).toBe(false);
  first.leave();
  network.mend();

  const second = await showPage();
  second.selectChatChannel(two);
  expect(second.channelComposer.content.get().text).toBe("For two");
  expect(await second.sendChannelMessage()).toBe(true);
  // The second send repeats a post that the server already has, and it must be recognised and not
  // stored twice.
  expect(await written(two)).toEqual(["For two"]);
  second.selectChatChannel(one);
  second.showThread(parent);
  expect(second.channelComposer.content.get().attachments).toMatchObject([{ fileName: "offer.txt" }]);
  expect(second.threadComposer.content.get().text).toBe("Half a rep");
});

// The reply is kept on the device for its thread but is absent from the list of channel drafts.
// Once it is sent, a third start must find the thread's composer empty.
test("a reply waits in its thread for the next start, and is no channel's draft", async () => {
  const { mara, one, say, showPage, written } = await openChat();
  const parent = await say(one, "Question");
  const start = async () => {
    writtenInChat.set({});
    const page = await showPage();
    page.showThread(parent);
    return page;
  };
  const first = await start();
  first.threadComposer.changeText("Half a rep");
  first.leave();
  expect(loadChatDrafts(mara)).toEqual([]);

  const second = await start();
  expect(second.threadComposer.content.get().text).toBe("Half a rep");
  await second.sendThreadReply();
  expect(await written(one, `?threadParentId=${parent.id}`)).toEqual(["Half a rep"]);
  second.leave();
  expect((await start()).threadComposer.content.get().text).toBe("");
});

// The reply goes out as two posts, one for the thread and one for its copy in the channel. The
// first succeeds and the second is cut, so sending again must add the copy without a second reply.
test("a reply whose copy to the channel failed is posted and counted once when it is sent again", async () => {
  const { one, say, showPage, written, network } = await openChat();
  const parent = await say(one, "Question");
  const page = await showPage();
  page.showThread(parent);
  page.threadComposer.changeText("Answer");
  // Counts from here on, so the parent's own post does not matter.
  let posts = 0;
  network.fail((address) =>
    address === `POST /api/chat/channels/${one}/messages` && ++posts > 1 ? "cut" : undefined,
  );
  expect(await page.sendThreadReply()).toBe(false);
  expect(page.view.get().error).toBeTruthy();
  network.mend();
  // A line that breaks for a moment costs nothing.
  network.lose(`POST /api/chat/channels/${one}/messages`);
  expect(await page.sendThreadReply()).toBe(true);

  expect(await written(one, `?threadParentId=${parent.id}`)).toEqual(["Answer"]);
  // A reply posted twice would show here as a threadReplyCount of 2.
  expect(page.conversation.get().messages).toMatchObject([{ threadReplyCount: 1 }, { body: "Answer" }]);
  expect(page.threadComposer.content.get().text).toBe("");
});

// A failing sync must not keep the channels away or leave an error. A request for an unknown
// channel may load the list once more, then it has to give up, keep the selection and tell the
// person.
test("without the sync the channels still come; a channel that is asked for and missing costs one load", async () => {
  const { showPage, network } = await openChat();
  network.fail((address) =>
    address === "GET /api/chat/sync" ? new Response("", { status: 500 }) : undefined,
  );
  const page = await showPage();
  const { selectedChannelId, error } = page.view.get();
  expect([page.directory.get().channels.length, error]).toEqual([2, null]);

  const loads = vi.spyOn(page.sync, "resync");
  requestOpenChatChannel(page.orgId, "gone");
  await until(page.view, ({ isLoading }) => !isLoading);
  expect(loads).toHaveBeenCalledOnce();
  expect(page.selectedChannelId.get()).toBe(selectedChannelId);
  expect(page.view.get().error).toBe("That conversation is no longer there.");
  // The request is used up even though it failed, so it cannot come back with a later load.
  expect(getPendingOpenChannel(page.orgId)).toBeNull();
});

// Of five files three are attached: "big" is one byte over the limit and "e" is left out. The name
// "image.png" gives way to a generated one, and the file has no type, hence the ending "bin".
test("failures are told where the person is: in the dialog, on the error line, or in another view", async () => {
  const { one, showPage, network } = await openChat();
  const page = await showPage();
  const files = ["a", "big", "image.png", "d", "e"].map(
    (name) => new File([new Uint8Array(name === "big" ? CHAT_ATTACHMENT_MAX_BYTES + 1 : 1)], name),
  );
  await page.channelComposer.attachChatFiles(files);
  expect(page.channelComposer.content.get().attachments.map(({ fileName }) => fileName)).toEqual([
    "a",
    expect.stringMatching(/^pasted-\d+-3\.bin$/),
    "d",
  ]);
  expect(page.view.get().error).toBe('"big" exceeds the upload limit.');

  // Loads still work, so only the actions fail, each with the server's own words.
  network.fail((address) =>
    address.startsWith("GET") ? undefined : Response.json({ error: "Not now." }, { status: 409 }),
  );
  page.newChannel.set((form) => ({ ...form, isOpen: true, name: "three" }));
  await page.createChannel();
  expect(page.newChannel.get()).toMatchObject({ isOpen: true, name: "three", error: "Not now." });
  for (const act of [page.deleteSelectedChannel, () => page.addChannelMember("someone")]) {
    // Clears the line first, so the second action cannot pass on the message of the first.
    page.showError(null);
    await act();
    expect(page.view.get().error).toBe("Not now.");
  }

  page.selectChatChannel(one);
  const sending = page.sendChannelMessage();
  // The page is left while the post is under way. Its error line is then out of sight, so the
  // failure goes to the toast and names the channel.
  page.leave();
  await sending;
  expect(toast.get()?.message).toBe("Your message in #one was not sent.");
});

test("a burst of keys tells once that one types, and leaving the channel that it is over", async () => {
  const { mara, theo, one, two, showPage } = await openChat();
  const theoFeed = await theo.openFeed();
  const page = await showPage();
  page.selectChatChannel(one);
  for (let key = 0; key < 5; key++) page.notifyTyping();
  page.selectChatChannel(two);
  // Reads the events in order. Had the five keys sent more than one, the second event would still
  // name Mara where the empty list is expected.
  for (const typistClientIds of [[mara.clientId], []]) {
    expect((await theoFeed.next("chat.typing")).patch).toMatchObject({ channelId: one, typistClientIds });
  }
});
