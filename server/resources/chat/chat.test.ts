import { expect, test } from "vitest";
import type { Address } from "#lib/api/kinds";
import { CHAT_ATTACHMENT_MAX_BYTES } from "#lib/records/chat";
import { type Json, joinGroup, signUp, startTestServer, type TestWindow } from "../../testing";

const chat = async (person: TestWindow, address: string, body?: object) =>
  (await person.ask(address.replace(" ", " /api/chat") as Address, body)).data;
const statusOf = async (person: TestWindow, address: string, body?: object) =>
  (await person.call(address.replace(" ", " /api/chat") as Address, body)).status;

const say = async (person: TestWindow, channelId: string, body: string, more = {}) =>
  (await chat(person, `POST /channels/${channelId}/messages`, { body, ...more })).message;
const channelOf = async (person: TestWindow, channelId: string) =>
  (await chat(person, "GET /channels")).channels.find(({ id }: Json) => id === channelId);
const countsOf = async (person: TestWindow, channelId: string) => {
  const { unreadCount, unreadMentionCount } = await channelOf(person, channelId);
  return [unreadCount, unreadMentionCount];
};
const inboxOf = async (person: TestWindow) =>
  (await person.ask("GET /api/notifications")).notifications
    .filter(({ type, readAt }: Json) => /^chat_.*(message|mention)$/.test(type) && !readAt)
    .map(({ type, body }: Json) => `${type}: ${body}`);
const file = (fileName: string, content: string | Buffer, mimeType = "application/pdf") => ({
  fileName,
  mimeType,
  dataBase64: Buffer.from(content).toString("base64"),
});

/** Olga owns the group, Max manages profiles, and Sue and Tom may only talk. */
async function openTeam() {
  let time = Date.now();
  const { url } = await startTestServer({ now: () => time });
  const [olga, max, sue, tom] = await Promise.all(
    ["Olga Berg", "Max Roth", "Sue Park", "Tom Hale"].map((name) => signUp(url, name)),
  );
  for (const person of [max, sue, tom]) await joinGroup(olga, person);
  const memberPath = (person: TestWindow) => `/api/groups/${olga.orgId}/members/${person.clientId}` as const;
  await olga.ask(`PATCH ${memberPath(max)}`, { role: "profile_manager" });
  const create = async (name: string, visibility: string, memberClientIds?: string[]): Promise<string> =>
    (await chat(max, "POST /channels", { name, visibility, memberClientIds })).channel.id;
  const [general, secret] = [
    await create("general", "global"),
    await create("secret", "restricted", [sue.clientId]),
  ];
  const pass = () => (time += 1000);
  return { url, olga, max, sue, tom, general, secret, memberPath, pass };
}

test("a private channel is its members'; the owner reads along and manages, and others don't know of it", async () => {
  const { url, olga, max, sue, tom, general, secret } = await openTeam();
  const [olgaFeed, tomFeed] = await Promise.all([olga.openFeed(), tom.openFeed()]);
  const message = await say(sue, secret, "@max.roth @tom.hale @olga.berg look", {
    attachments: [file("a.txt", "hello")],
  });
  expect(message.mentions).toEqual([max.clientId]);
  const stranger = await signUp(url, "Eve Gray");

  const tries: [address: string, body: object | undefined, member: number, owner: number, other: number][] = [
    [`GET /channels/${secret}/messages`, undefined, 200, 200, 404],
    [`GET /channels/${secret}/messages?threadParentId=${message.id}`, undefined, 200, 200, 404],
    [`GET /channels/${secret}/pins`, undefined, 200, 200, 404],
    [`GET /channels/${secret}/members`, undefined, 200, 200, 404],
    [`GET /attachments/${message.attachments[0].assetId}`, undefined, 200, 200, 404],
    [`POST /channels/${secret}/messages`, { body: "Hi" }, 200, 403, 404],
    [`POST /channels/${secret}/typing`, { typing: true }, 200, 403, 404],
    [`POST /channels/${secret}/pins/${message.id}`, {}, 200, 403, 404],
    [`POST /channels/${general}/pins/${message.id}`, {}, 404, 404, 404],
    [`POST /channels/${general}/messages`, { body: "Hi", threadParentId: message.id }, 404, 404, 404],
    [`POST /messages/${message.id}/reactions`, { emoji: "👍" }, 200, 403, 404],
    [`PATCH /messages/${message.id}`, { body: "Mine now" }, 403, 403, 404],
    [`POST /channels/${secret}/members`, { memberClientIds: [] }, 200, 200, 403],
    [`POST /channels/${secret}/members`, { memberClientIds: [stranger.clientId] }, 400, 400, 403],
    [`DELETE /messages/${message.id}`, undefined, 403, 200, 404],
  ];
  expect(await statusOf(stranger, `GET /channels/${general}/messages`)).toBe(404);
  for (const [address, body, ...wanted] of tries) {
    const statuses = [];
    for (const person of [max, olga, tom]) statuses.push(await statusOf(person, address, body));
    expect(statuses, address).toEqual(wanted);
  }

  expect(await channelOf(olga, secret)).toMatchObject({ observer: true, canWrite: false, unreadCount: 0 });
  expect(await inboxOf(olga)).toEqual([]);
  expect((await olgaFeed.next("chat.message")).patch.channelId).toBe(secret);
  await say(sue, general, "For all");
  await tomFeed.next("chat.message");
  expect(JSON.stringify(tomFeed.received)).not.toContain(secret);

  expect(await statusOf(sue, "POST /channels", { name: "mine", visibility: "global" })).toBe(403);
  expect(await statusOf(max, `DELETE /channels/${secret}`)).toBe(403);
  expect(await statusOf(olga, `DELETE /channels/${secret}`)).toBe(200);
  expect(await inboxOf(sue)).toEqual([]);
});

test("a direct conversation is one for a pair, hidden from the owner, and needs both to be allowed it", async () => {
  const { olga, sue, tom, memberPath } = await openTeam();
  const { channel } = await chat(sue, "POST /dms", { peerClientId: tom.clientId });
  expect((await chat(tom, "POST /dms", { peerClientId: sue.clientId })).channel).toMatchObject({
    id: channel.id,
    name: "Sue Park",
    channelType: "dm",
    dmPeerClientId: sue.clientId,
  });
  const message = await say(sue, channel.id, "Between us");
  expect(await inboxOf(tom)).toEqual(["chat_dm_message: Between us"]);
  expect(await channelOf(olga, channel.id)).toBeUndefined();
  expect(await statusOf(olga, `DELETE /messages/${message.id}`)).toBe(404);

  await olga.ask(`PATCH ${memberPath(tom)}/allocations`, { canDirectMessage: false });
  expect(await statusOf(sue, "POST /dms", { peerClientId: tom.clientId })).toBe(403);
  expect(await statusOf(sue, `POST /channels/${channel.id}/messages`, { body: "Still there?" })).toBe(404);
  // No row leads to it now, so its count could never be cleared.
  expect(await channelOf(tom, channel.id)).toBeUndefined();
});

test("counts and the one inbox entry follow writing, editing, deleting and reading", async () => {
  const { max, sue, general } = await openTeam();
  const first = await say(max, general, "One");
  await say(max, general, "```\n@sue.park\n```");
  expect(await inboxOf(sue)).toEqual(["chat_channel_message: One"]);
  const mention = await say(max, general, "@sue.park the key is 1234");
  await say(max, general, "A reply", { threadParentId: first.id });
  expect(await countsOf(sue, general)).toEqual([4, 1]);
  expect(await countsOf(max, general)).toEqual([0, 0]);

  await chat(max, `PATCH /messages/${mention.id}`, { body: "@sue.park ask me" });
  expect(await inboxOf(sue)).toEqual(["chat_mention: @sue.park ask me"]);
  await chat(max, `DELETE /messages/${mention.id}`);
  expect(await inboxOf(sue)).toEqual([]);
  expect(await countsOf(sue, general)).toEqual([3, 0]);

  await say(max, general, "Two");
  await chat(sue, `POST /channels/${general}/read`, {});
  expect(await inboxOf(sue)).toEqual([]);
  await say(max, general, "Three");
  await chat(max, `DELETE /messages/${first.id}`);
  expect(await countsOf(sue, general)).toEqual([1, 0]);
});

test("a reply that is sent to the channel too is counted and told once, and each of the two names the other's place", async () => {
  const { max, sue, general } = await openTeam();
  const parent = await say(max, general, "Question");
  await chat(sue, `POST /channels/${general}/read`, {});
  const feed = await sue.openFeed();
  const told = () => feed.received.flatMap(({ data }) => data.activity?.message ?? []);
  const attachments = [file("a.txt", "hello")];
  const sent = { threadParentId: parent.id, alsoIn: general, idempotencyKey: "once", attachments };
  const reply = await say(max, general, "@sue.park, look", sent);
  // By then it is there: Sue may see the channel, and leave before the window asks for the copy.
  const [, copy] = (await chat(sue, `GET /channels/${general}/messages`)).messages;
  expect([reply.alsoIn, copy.alsoIn]).toEqual([general, parent.id]);
  expect(copy.attachments).toHaveLength(1);
  const asked = { alsoIn: parent.id, idempotencyKey: "once:copy" };
  expect((await say(max, general, "@sue.park, look", asked)).id).toBe(copy.id);
  expect((await channelOf(sue, general)).unreadThreadIds).toEqual([]);
  expect(await countsOf(sue, general)).toEqual([1, 1]);
  await chat(max, `DELETE /messages/${copy.id}`);
  expect(await countsOf(sue, general)).toEqual([1, 1]);
  const alone = await say(max, general, "@sue.park?", { threadParentId: parent.id, alsoIn: "elsewhere" });
  expect(alone.alsoIn).toBeUndefined();
  expect((await channelOf(sue, general)).unreadThreadIds).toEqual([parent.id]);
  await expect.poll(told).toEqual(["@sue.park, look", "@sue.park?"]);
});

test("only an edit marks a message as edited, and a deleted one takes its replies, pin and files along", async () => {
  const { max, sue, general, pass } = await openTeam();
  const feed = await max.openFeed();
  const parent = await say(max, general, "Question");
  pass();
  const reply = { threadParentId: parent.id, idempotencyKey: "once", attachments: [file("a.txt", "hello")] };
  const answer = await say(sue, general, "Answer", reply);
  expect((await say(sue, general, "Answer", reply)).id).toBe(answer.id);
  await chat(sue, `POST /channels/${general}/pins/${parent.id}`, {});
  const { reactions } = await chat(sue, `POST /messages/${parent.id}/reactions`, { emoji: "👀" });
  expect(reactions).toEqual([{ emoji: "👀", count: 1, reactedByMe: true }]);
  expect((await feed.next("chat.reaction.updated")).patch.reactions[0].reactedByMe).toBe(false);
  expect((await chat(max, `GET /channels/${general}/messages`)).messages).toMatchObject([
    { threadReplyCount: 1, threadReplyAuthorClientIds: [sue.clientId], updatedAt: parent.createdAt },
  ]);
  expect(
    (await chat(max, `PATCH /messages/${parent.id}`, { body: "Better" })).message.updatedAt,
  ).toBeGreaterThan(parent.createdAt);

  await chat(max, `DELETE /messages/${parent.id}`);
  expect((await chat(max, `GET /channels/${general}/pins`)).pins).toEqual([]);
  expect((await chat(max, `GET /channels/${general}/messages?threadParentId=${parent.id}`)).messages).toEqual(
    [],
  );
  expect(await statusOf(sue, `GET /attachments/${answer.attachments[0].assetId}`)).toBe(404);
  expect(await inboxOf(max)).toEqual([]);
});

test("files are what their content says, and what is too much is refused whole", async () => {
  const { sue, general } = await openTeam();
  const attachments = [
    file("page.pdf", "<script>steal()</script>"),
    file("../real", "%PDF-1.4", "text/html"),
    file("large.bin", Buffer.alloc(CHAT_ATTACHMENT_MAX_BYTES), "image/png"),
  ];
  const message = await say(sue, general, "", { attachments });
  expect(message.attachments.map(({ fileName, mimeType }: Json) => `${fileName} ${mimeType}`)).toEqual([
    "page.pdf text/plain",
    ".._real application/pdf",
    "large.bin application/octet-stream",
  ]);
  const { headers } = await sue.call(`GET /api/chat/attachments/${message.attachments[0].assetId}`);
  expect(headers.get("Content-Type")).toBe("text/plain");

  for (const [post, status] of [
    [{ body: " " }, 400],
    [{ body: "x".repeat(12_001) }, 400],
    [{ attachments: Array(5).fill(attachments[0]) }, 400],
    [{ attachments: [attachments[0], file("big", Buffer.alloc(CHAT_ATTACHMENT_MAX_BYTES + 1))] }, 413],
  ] as const) {
    expect(await statusOf(sue, `POST /channels/${general}/messages`, post)).toBe(status);
  }
  expect((await chat(sue, `GET /channels/${general}/messages`)).messages).toHaveLength(1);
});

test("a sync brings the newest 80 of a channel, then only what has changed and what was lost", async () => {
  const { olga, max, sue, general, secret, memberPath, pass } = await openTeam();
  const written = [];
  for (let number = 1; number <= 85; number++) written.push(await say(max, general, `${number}`));
  pass();
  const first = await sue.ask("GET /api/chat/sync?since=0");
  expect(first.data.messages.map(({ body }: Json) => Number(body))).toEqual(
    Array.from({ length: 80 }, (_, index) => index + 6),
  );

  await chat(max, `POST /messages/${written[80].id}/reactions`, { emoji: "👍" });
  await chat(max, `DELETE /messages/${written[81].id}`);
  await say(max, secret, "Not for Sue any more");
  await chat(max, `DELETE /channels/${secret}/members/${sue.clientId}`);
  expect(await chat(sue, `GET /sync?since=${first.serverTime}`)).toMatchObject({
    channels: [{ id: general }],
    messages: [{ id: written[80].id }],
    deletedMessageIds: [written[81].id],
    deletedChannelIds: [secret],
  });
  expect(await inboxOf(sue)).toEqual(["chat_channel_message: 1"]);

  await olga.ask(`DELETE ${memberPath(max)}`);
  await joinGroup(olga, max);
  expect(await channelOf(max, secret)).toBeUndefined();
  await chat(olga, "GET /sync");
  await olga.ask(`PATCH ${memberPath(sue)}`, { role: "owner" });
  expect((await chat(olga, "GET /sync")).deletedChannelIds).toEqual([secret]);
});

test("whoever closes their window is neither there nor typing", async () => {
  const { max, sue, general } = await openTeam();
  const maxFeed = await max.openFeed({ withPresence: true });
  const online = async () => (await maxFeed.next("presence.updated")).patch.onlineClientIds;
  const typing = async () => (await maxFeed.next("chat.typing")).patch.typistClientIds;
  expect(await online()).toEqual([max.clientId]);
  const sueFeed = await sue.openFeed();
  expect(await online()).toEqual([max.clientId, sue.clientId]);
  await chat(sue, `POST /channels/${general}/typing`, { typing: true });
  expect(await typing()).toEqual([sue.clientId]);
  sueFeed.close();
  expect(await typing()).toEqual([]);
  expect(await online()).toEqual([max.clientId]);
});
