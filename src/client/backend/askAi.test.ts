/*
 * Checks how calls to the AI pick their target, read `data` from the reply and count their
 * attempts, against a server that answers as each test tells it.
 */
import { expect, test } from "vitest";
import type { PrepareAgentRequest } from "#lib/records/assistant";
import { fetchAssistantSnapshot, preprocessAssistant, resetAssistant } from "./askAi";
import { openTestWindow, signInAt, startOddServer } from "./testWindow";

test("nobody is asked before somebody has signed in; half a target stands for the active one", async () => {
  openTestWindow();
  const replies = ['{"data":null}', "{}"];
  const { url } = await startOddServer((response) => response.end(replies.shift()));
  await expect(resetAssistant("first")).rejects.toThrow("Sync backend is not configured.");
  signInAt(url);
  // The blank address trims to nothing, so the signed-in target is asked and `other` is dropped.
  // The null under `data` is an answer, while the `{}` of the next call has none and throws.
  expect(await fetchAssistantSnapshot({ clientId: "other", serverUrl: " " })).toBeNull();
  await expect(fetchAssistantSnapshot()).rejects.toThrow("Invalid API response from sync backend.");
});

test("a preparation and a reset are not repeated when the AI is busy", async () => {
  openTestWindow();
  const { url, requests } = await startOddServer((response) =>
    response.writeHead(503).end('{"code":"AI_BUSY"}'),
  );
  signInAt(url);
  await expect(preprocessAssistant({} as PrepareAgentRequest)).rejects.toMatchObject({ status: 503 });
  await expect(resetAssistant("first")).rejects.toMatchObject({ status: 503 });
  expect(requests).toHaveLength(2);
});
