/*
 * Checks what `callServer` puts on the wire and when it reuses a request key. The first test
 * compares addresses, bodies and the organization header with what the server received. The second
 * reads the key out of each body while the server either hangs up or answers.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { callServer } from "./callServer";
import { openTestWindow, signInAt, startOddServer } from "./testWindow";

it("puts ids, query and body where the server reads them, and says who asks in one place", async () => {
  openTestWindow();
  const { url, requests } = await startOddServer();
  signInAt(url);
  const target = { serverUrl: ` ${url}/ `, clientId: "c 1", orgId: "org 2" };
  await callServer(target, "GET /api/workspace/interviews", {
    query: { rangeStartIso: undefined, onlyWithSessions: 1 },
  });
  await callServer(target, "PATCH /api/interviews/:id", {
    id: "a/b",
    body: { title: "Call", meetingNotes: "", replace: undefined },
  });
  // Without an `orgId` in the target the header falls back to the session's `org-1`, and without a
  // `clientId` neither query nor body is sent.
  await callServer({ serverUrl: url }, "DELETE /api/interviews/:id", { id: "x" });
  expect(requests.map(({ address, body }) => `${address} ${body}`.trim())).toEqual([
    "GET /api/workspace/interviews?clientId=c+1&onlyWithSessions=1",
    'PATCH /api/interviews/a%2Fb {"clientId":"c 1","title":"Call","meetingNotes":""}',
    "DELETE /api/interviews/x",
  ]);
  expect(requests.map(({ headers }) => headers["x-organization-id"])).toEqual(["org 2", "org 2", "org-1"]);
});

it("sends the same once more with the same key for as long as no answer came, and not much longer", async () => {
  openTestWindow();
  let isBroken = true;
  const { url, requests } = await startOddServer((response) =>
    isBroken ? response.destroy() : response.end("{}"),
  );
  // Only these two are faked, so that the real network traffic still runs.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const keyOf = async (id: string, name: string) => {
    const body = { name, description: "", visibility: "global" as const, memberClientIds: [id] };
    await callServer({ serverUrl: url }, "POST /api/chat/channels", { body }).catch(() => {});
    return JSON.parse(requests.at(-1)!.body).requestKey as string;
  };

  const first = await keyOf("ann", "News");
  expect(first).toMatch(/./);
  expect(await keyOf("ben", "News")).not.toBe(first);
  expect(await keyOf("ann", "News")).toBe(first);
  isBroken = false;
  // The repeat that is answered still carries the old key. Its success forgets the key, so the
  // next equal call counts as a new press.
  expect(await keyOf("ann", "News")).toBe(first);
  expect(await keyOf("ann", "News")).not.toBe(first);

  isBroken = true;
  const lost = await keyOf("ann", "Jobs");
  isBroken = false;
  // The removed path `/api/chat/channels/jobs` begins with the path of the failed POST, which is
  // enough to forget that key.
  await callServer({ serverUrl: url }, "DELETE /api/chat/channels/:id", { id: "jobs" });
  expect(await keyOf("ann", "Jobs"), "it was taken back meanwhile").not.toBe(lost);

  isBroken = true;
  const early = await keyOf("ann", "Offers");
  // Ten minutes, well past the five for which a failed call keeps its key.
  vi.advanceTimersByTime(600_000);
  expect(await keyOf("ann", "Offers")).not.toBe(early);
});
