/*
 * Checks project requests against a local server that gives the same prepared `data` to each
 * request, so a test controls exactly which fields an answer lacks.
 */
import { expect, test } from "vitest";
import { openTestWindow, signInAt, startOddServer } from "../testWindow";
import { sendProjectChat, syncProjectHiringPath } from "./projects";

/**
 * The window must be open and the session stored before `ask` runs. The slash in "p/1" shows that
 * ids are encoded.
 */
async function answering(data: object) {
  openTestWindow();
  const server = await startOddServer((response) => response.end(JSON.stringify({ data })));
  signInAt(server.url);
  const ask = () =>
    sendProjectChat("me", server.url, "p/1", { message: "Hi", sessionId: "s", attachments: [] });
  return { ...server, ask };
}

test("a question without files names none, and an empty reply is a reply", async () => {
  const { ask, requests } = await answering({ sessionId: "s", reply: "" });
  expect(await ask()).toEqual({ sessionId: "s", reply: "", citations: [] });
  expect(requests).toMatchObject([
    { address: "POST /api/projects/p%2F1/chat", body: '{"clientId":"me","message":"Hi","sessionId":"s"}' },
  ]);
});

test("a chat without its reply fails; a sync without its counts does not", async () => {
  const { ask, url } = await answering({ sessionId: "s", synced: "3" });
  await expect(ask()).rejects.toThrow("Chat succeeded but the response was incomplete.");
  // The text "3" is read as a number, and the absent counts become 0.
  expect(await syncProjectHiringPath("me", url, "p")).toEqual({
    synced: 3,
    captions: 0,
    scheduled: 0,
    interviews: 0,
  });
});
