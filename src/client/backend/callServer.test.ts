import { expect, it } from "vitest";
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
  await callServer({ serverUrl: url }, "DELETE /api/interviews/:id", { id: "x" });
  expect(requests.map(({ address, body }) => `${address} ${body}`.trim())).toEqual([
    "GET /api/workspace/interviews?clientId=c+1&onlyWithSessions=1",
    'PATCH /api/interviews/a%2Fb {"clientId":"c 1","title":"Call","meetingNotes":""}',
    "DELETE /api/interviews/x",
  ]);
  expect(requests.map(({ headers }) => headers["x-organization-id"])).toEqual(["org 2", "org 2", "org-1"]);
});
