/*
 * Sends real requests through requestJson and requestBinary and checks the headers they carry, the
 * data they return and the errors they end in. Each test starts the servers it needs, and the
 * handler given to a server plays the awkward reply: a refusal, plain text, a body without an end.
 * Where it matters who asks, a window is opened and signed in first, because the headers come from
 * that session. The last table checks the reading of Retry-After without a server.
 */
import { expect, it } from "vitest";
import { parseRetryAfterMs } from "#lib/backend/retryAfter";
import { requestBinary, requestJson } from "./request";
import { openTestWindow, signInAt, startOddServer } from "./testWindow";

it("tells the session's own server who asks, and no other", async () => {
  openTestWindow();
  const [own, other] = [await startOddServer(), await startOddServer()];
  signInAt(own.url);

  await requestJson(`${own.url}/a`, { method: "post", body: "{}" });
  // Header names match in any case, so AUTHORIZATION keeps the session's token out, while the
  // client id is still added.
  await requestJson(`${own.url}/b`, { headers: { AUTHORIZATION: "mine" }, skipOrgHeader: true });
  await requestJson(`${own.url}/c`, { orgId: " org-2 " });
  await requestJson(`${own.url}/d`, { skipAuth: true });
  await requestJson(`${other.url}/e`);

  const said = [...own.requests, ...other.requests].map(({ address, headers }) => [
    address,
    headers.authorization,
    headers["x-client-id"],
    headers["x-organization-id"],
    headers["content-type"],
  ]);
  expect(said).toEqual([
    ["POST /a", "Bearer token-1", "client-1", "org-1", "application/json"],
    ["GET /b", "mine", "client-1", undefined, undefined],
    ["GET /c", "Bearer token-1", "client-1", "org-2", undefined],
    ["GET /d", undefined, undefined, undefined, undefined],
    ["GET /e", undefined, undefined, undefined, undefined],
  ]);
});

it.each([
  ["what the server says", '{"error":"Full","code":" X ","requestId":"r1","details":{"field":"a"}}', "Full"],
  ["plain words", " Out of order ", "Out of order"],
  ["nothing", "", "Request failed with 503"],
  ["a gateway's page", "<html>502 Bad Gateway</html>", "Request failed with 503"],
])("reads a refusal from %s", async (_, body, message) => {
  const { url } = await startOddServer((response) =>
    response.writeHead(503, { "Retry-After": "3" }).end(body),
  );
  const refused = {
    name: "JobApiError",
    kind: "http",
    status: 503,
    message,
    retryAfterMs: 3000,
    method: "GET",
  };
  // Only the JSON body carries these fields, and " X " arrives trimmed.
  const told = body.startsWith("{") ? { code: "X", requestId: "r1", errorDetails: { field: "a" } } : {};
  await expect(requestJson(url)).rejects.toMatchObject({ ...refused, ...told });
  await expect(requestBinary(url)).rejects.toMatchObject({ ...refused, ...told });
});

it("answers an empty record where there is no JSON", async () => {
  const { url } = await startOddServer((response) => response.end("fine"));
  expect((await requestJson(url)).data).toEqual({});
});

it("gives up when the reply or its body takes too long, and lets the connection go", async () => {
  let letGo = () => {};
  const isLetGo = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const { url } = await startOddServer((response, { address }) => {
    // "/reply" gets no answer, so the first time limit ends it. "/body" begins and never finishes,
    // which leaves it to the second limit, the one around reading the text.
    if (address !== "GET /body") return;
    response.on("close", letGo);
    response.write("{");
  });
  const timedOut = { kind: "timeout", message: "Request timed out after 0s." };
  await expect(requestJson(`${url}/reply`, { timeoutMs: 200 })).rejects.toMatchObject(timedOut);
  await expect(requestJson(`${url}/body`, { timeoutMs: 200 })).rejects.toMatchObject(timedOut);
  // Hangs unless the time-out also aborts the fetch, since only then does the server see the
  // connection close.
  await isLetGo;
});

it("tells a cancellation and a lost server from a time-out", async () => {
  const calling = new AbortController();
  const { url } = await startOddServer(() => calling.abort());
  await expect(requestJson(url, { signal: calling.signal })).rejects.toMatchObject({ kind: "abort" });
  await expect(requestJson("http://127.0.0.1:1/")).rejects.toMatchObject({ kind: "network" });
});

// Dates count from the midnight passed in below: ten seconds later gives 10,000, and a past date
// gives 0 rather than a negative wait.
it.each([
  ["3", 3000],
  ["0.5", 500],
  ["Wed, 01 Jan 2025 00:00:10 GMT", 10_000],
  ["Tue, 31 Dec 2024 00:00:00 GMT", 0],
  ["-5", undefined],
  ["soon", undefined],
  [null, undefined],
])("waits after %j", (header, ms) => {
  expect(parseRetryAfterMs(header, Date.UTC(2025, 0, 1))).toBe(ms);
});
