import { expect, it } from "vitest";
import { openTestWindow, signInAt, startOddServer } from "../backend/testWindow";
import * as chat from "./client";

/** A server that always answers this, and what it was asked. */
async function openChat(answer: object, status = 200) {
  openTestWindow();
  const { url, requests } = await startOddServer((response) =>
    response.writeHead(status).end(JSON.stringify(answer)),
  );
  signInAt(url, { clientId: "c 1" });
  return requests;
}

const file = { fileName: "a.txt", mimeType: "text/plain", dataBase64: "YQ==" };

it.each<[address: string, body: object | null, call: () => Promise<unknown>]>([
  ["POST /api/chat/channels/g/read?clientId=c+1", {}, () => chat.markChatChannelRead("g")],
  ["POST /api/chat/channels/g/typing?clientId=c+1", { typing: true }, () => chat.setChatTyping("g", true)],
  ["DELETE /api/chat/channels/g/members/m?clientId=c+1", null, () => chat.removeChatChannelMember("g", "m")],
  [
    "GET /api/chat/channels/g/messages?clientId=c+1",
    null,
    () => chat.fetchChannelMessages("g", { limit: 0 }),
  ],
  [
    "GET /api/chat/channels/g/messages?clientId=c+1&limit=50&threadParentId=p",
    null,
    () => chat.fetchChannelMessages("g", { limit: 50, threadParentId: "p" }),
  ],
  [
    "POST /api/chat/channels/g/messages?clientId=c+1",
    { body: "", attachments: [file], threadParentId: "p" },
    () => chat.createChatMessage("g", { body: "", attachments: [file], threadParentId: "p" }),
  ],
])("%s", async (address, body, call) => {
  const requests = await openChat({ data: { message: { id: "m" } } });
  await call();
  expect(requests[0].address).toBe(address);
  expect(requests[0].body && JSON.parse(requests[0].body)).toEqual(body ? { ...body, clientId: "c 1" } : "");
});

it("tells a failure from an empty answer", async () => {
  await openChat({ data: {} });
  await expect(chat.deleteChatMessage("m")).resolves.toBeUndefined();
  await expect(chat.fetchChatChannels()).resolves.toEqual([]);
  await expect(chat.fetchChatMentionCandidates()).resolves.toEqual({ members: [], canDirectMessage: true });
  await expect(chat.openDirectMessage("p")).rejects.toThrow("Direct message channel was not returned");
  await expect(chat.fetchChatSync()).rejects.toThrow("Invalid chat sync response from sync backend.");
  await openChat({});
  await expect(chat.deleteChatMessage("m")).rejects.toThrow("Invalid chat API response from sync backend.");
});

it("asks nobody when nobody is signed in", async () => {
  openTestWindow();
  await expect(chat.fetchChatSync()).rejects.toThrow("Sign in to use team chat.");
  await expect(chat.downloadChatAttachment("a")).rejects.toThrow("Sign in to use team chat.");
});

it.each([
  [{ serverTime: 7, data: { serverTime: 5, channels: [] } }, 7],
  [{ serverTime: 0, data: { serverTime: 5, channels: [] } }, 5],
  [{ data: { channels: [] } }, 99],
])("takes the time of %j for the next sync", async (answer, serverTime) => {
  const requests = await openChat(answer);
  const result = await chat.fetchChatSync(12.9, 99);
  expect(result).toMatchObject({ serverTime, since: 0, canDirectMessage: true, deletedChannelIds: [] });
  expect(requests[0].address).toBe("GET /api/chat/sync?clientId=c+1&since=12");
});
