import { once } from "node:events";
import { Agent, type ClientRequest, type IncomingMessage, request } from "node:http";
import { connect } from "node:net";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test, vi } from "vitest";
import type { Address } from "#lib/api/kinds";
import { call, PASSWORD, signUp, startTestServer } from "../testing";
import { nextTurn } from "./pieces";

test("the page may call from a local file and from this machine, other sites may not", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const allowed = async (Origin: string, path = "/health", program = "Chrome/140.0") => {
    const headers = { ...ann.headers(), Origin, "User-Agent": program };
    const reply = await fetch(url + path, { headers });
    await reply.body?.cancel();
    return reply.headers.get("Access-Control-Allow-Origin");
  };
  expect(await allowed("null")).toBeNull();
  expect(await allowed("null", "/health", "Chrome/140.0 Electron/38.0")).toBe("null");
  expect(await allowed("file://", "/api/notifications/stream")).toBe("file://");
  expect(await allowed("http://localhost:5173", "/nowhere")).toBe("http://localhost:5173");
  expect(await allowed("https://localhost.example.com")).toBeNull();
});

test("calls that announce JSON and send nothing are welcome", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const headers = { ...ann.headers(), "Content-Type": "application/json" };
  const send = async (method: string, path: string) => (await fetch(url + path, { method, headers })).status;
  expect(await send("GET", "/api/groups/mine")).toBe(200);
  expect(await send("DELETE", "/api/workspace/profiles/p1")).toBe(200);
  expect(await send("POST", "/api/auth/logout")).toBe(200);
});

/** Announces a body and sends none of it: the answer must not wait for one that is too large. */
function announce(url: string, address: Address, headers: Record<string, string | number>): Promise<number> {
  const [method, path] = address.split(" ");
  return new Promise((resolve, reject) => {
    const sent = request(url + path, { method, headers: { "Content-Type": "application/json", ...headers } });
    sent.on("response", ({ statusCode = 0 }) => {
      sent.destroy();
      resolve(statusCode);
    });
    sent.on("error", reject).flushHeaders();
  });
}

test("large bodies are read only where a route asks for them, from people who are signed in", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const megabytes = (count: number) => ({ "Content-Length": count * 1024 * 1024 });
  expect(await announce(url, "POST /nowhere", megabytes(1))).toBe(413);
  expect(await announce(url, "POST /api/auth/login", megabytes(1))).toBe(413);
  expect(await announce(url, "POST /api/auth/register", megabytes(4))).toBe(413);
  expect(await announce(url, "PUT /api/prompts", megabytes(85))).toBe(401);
  expect(await announce(url, "PATCH /api/auth/settings", { ...megabytes(3), ...ann.headers() })).toBe(413);
  expect(await announce(url, "PUT /api/prompts", { ...megabytes(101), ...ann.headers() })).toBe(413);
  await ann.ask("PUT /api/prompts", { state: {}, attachment: "x".repeat(85 * 1024 * 1024) });
});

test("a request that is answered before it is read never keeps its connection from the next one", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  // A proxy sends one person's request after another's in the same way.
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  onTestFinished(() => agent.destroy());
  const send = (address: string, body = "", fields = {}) =>
    new Promise<number>((resolve) => {
      const [method, path] = address.split(" ");
      const headers = { "Content-Type": "application/json", "Content-Length": body.length, ...fields };
      const sent = request(url + path, { method, agent, headers, timeout: 10_000 });
      sent.on("response", (reply) => reply.resume().on("end", () => resolve(reply.statusCode ?? 0)));
      // What is too much may be broken off before the answer is read.
      sent.on("error", () => resolve(0)).on("timeout", () => sent.destroy());
      sent.end(body);
    });
  const long = `{"a":"${"x".repeat(1_000_000)}"}`;
  const cases: [address: string, body: string, fields?: object][] = [
    ["GET /health", long],
    ["GET /health", "[".repeat(300) + long],
    ["GET /health", long, { Expect: "100-continue" }],
    ["HEAD /health", long],
    ["GET /nowhere", long],
    ["POST /api/auth/register", long, { "Content-Type": "text/json" }],
    ["POST /api/auth/login", long],
    ["PUT /api/prompts", long],
    ["PUT /api/prompts", `[${"{},".repeat(200_000)}${long}]`, ann.headers()],
  ];
  for (const [address, ...rest] of cases) {
    await send(address, ...rest);
    expect(await send("GET /health"), `after ${address}`).toBe(200);
  }
});

test("bodies that trickle in make room for somebody who waits, and slow ones go on", async () => {
  let time = 1.8e12;
  const { url } = await startTestServer({ now: () => time });
  const ann = await signUp(url, "Ann Lee");
  const uploads: ClientRequest[] = [];
  for (const name of ["Bo Park", "Eve A", "Eve B", "Eve C"]) {
    const person = await signUp(url, name);
    for (const _upload of [1, 2]) {
      const length = { "Content-Type": "application/json", "Content-Length": 100 * 1024 * 1024 };
      const upload = request(`${url}/api/prompts`, {
        method: "PUT",
        headers: { ...person.headers(), ...length },
      });
      onTestFinished(() => void upload.destroy());
      upload.on("error", () => {}).write("{");
      uploads.push(upload);
    }
    // By then the server has heard of the uploads, too.
    await person.ask("GET /api/groups/mine");
  }
  const [slow] = uploads;
  await new Promise((taken) => slow!.write(" ".repeat(10 * 1024 * 1024), taken));
  time += 20_000;
  await ann.ask("PUT /api/prompts", { state: {}, attachment: "x".repeat(3 * 1024 * 1024) });
  await expect.poll(() => uploads.map(({ destroyed }) => destroyed).indexOf(true)).toBe(1);
});

test("whoever sends two requests behind each other and hangs up ends nothing, and keeps no room", async () => {
  const { url, port } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const hangUpOn = async (headers: object, ...requests: [Address, body: string, length?: number][]) => {
    const socket = connect(port, "127.0.0.1");
    for (const [address, body, length = body.length] of requests) {
      const fields = {
        Host: "localhost",
        "Content-Type": "application/json",
        "Content-Length": length,
        ...headers,
      };
      const lines = Object.entries(fields).map((field) => field.join(": "));
      socket.write([`${address} HTTP/1.1`, ...lines, "", body].join("\r\n"));
    }
    // By then the server has heard of them.
    await ann.ask("GET /api/groups/mine");
    socket.destroy();
  };
  const guess = JSON.stringify({ username: "ann.lee", password: "a guess" });
  const long = 100 * 1024 * 1024;
  await hangUpOn({}, ["POST /api/auth/login", guess], ["POST /api/auth/login", "{", long]);
  for (const name of ["Bo Park", "Eve A", "Eve B", "Eve C"]) {
    const headers = (await signUp(url, name)).headers();
    for (const _upload of [1, 2])
      await hangUpOn(headers, ["GET /api/notifications/stream", ""], ["PUT /api/prompts", "{", long]);
  }
  await ann.ask("PUT /api/prompts", { state: {}, attachment: "x".repeat(3 * 1024 * 1024) });
});

test("a list that is read slowly keeps the person's next one waiting for nothing, and ends at last", async () => {
  const { url, stop } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const posting = { jobDescription: "x".repeat(199_000) };
  for (let index = 0; index < 60; index++)
    await ann.ask("POST /api/jobs", { job: { ...posting, id: `j${index}` }, analyzeJd: false });
  const readSlowly = async () => {
    const slow = request(`${url}/api/jobs?pageSize=500`, { headers: ann.headers() });
    onTestFinished(() => void slow.destroy());
    const [reply] = await once(slow.end(), "response");
    return reply as IncomingMessage;
  };
  const timeUp = new AbortController();
  const timeout = vi.spyOn(AbortSignal, "timeout").mockReturnValue(timeUp.signal);
  const slow = await readSlowly();
  timeout.mockRestore();
  expect((await ann.ask("GET /api/jobs?pageSize=1")).total).toBe(60);
  timeUp.abort();
  await expect(text(slow)).rejects.toThrow("aborted");

  // Nor does it keep the server from stopping.
  await readSlowly();
  await stop();
});

test("whoever leaves before their answer begins is no fault", async () => {
  const { url, printed } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const posting = { jobDescription: "x".repeat(199_000) };
  await ann.ask("POST /api/jobs", { job: { ...posting, id: "j1" }, analyzeJd: false });
  const headers = { ...ann.headers(), "Content-Type": "application/json" };
  const leaveAfter = async (path: string, body: object) => {
    const asked = request(url + path, { method: "POST", headers });
    asked.on("error", () => {}).end(JSON.stringify(body));
    // By then the server has heard of it, and then of its end.
    await ann.ask("GET /api/groups/mine");
    asked.destroy();
    await ann.ask("GET /api/groups/mine");
  };
  for (let turn = 0; turn < 5000; turn++) void nextTurn();
  await leaveAfter("/api/jobs/by-ids", { jobIds: ["j1"] });
  await nextTurn();
  await nextTurn();

  const question = {
    messages: [{ role: "user", content: "What is my name?" }],
    resumeJson: { name: "Ann Lee" },
  };
  await leaveAfter("/api/ai/chat", question);
  // Waits for the end of the first.
  await ann.ask("POST /api/ai/chat", question);
  expect(printed).toEqual([]);
});

test("long texts come packed, but not to windows on the same machine", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("POST /api/jobs", { job: { id: "j1", jobDescription: "Go and Rust. ".repeat(1000) } });
  const read = async (path: string, headers: object) => {
    const reply = await fetch(url + path, { headers: { ...ann.headers(), ...headers } });
    const bytes = JSON.stringify(await reply.json()).length;
    return [reply.headers.get("Content-Encoding"), reply.headers.get("Vary"), bytes > 1000];
  };
  const elsewhere = { "X-Forwarded-For": "10.0.0.7" };
  const packed = ["gzip", expect.stringContaining("Accept-Encoding"), true];
  expect(await read("/api/jobs", elsewhere)).toEqual(packed);
  expect(await read("/api/groups/mine", elsewhere)).toEqual([null, packed[1], false]);
  expect((await read("/api/jobs", {}))[0]).toBeNull();
  const unwanted = { ...elsewhere, "Accept-Encoding": "gzip;q=0, identity" };
  expect(await read("/api/jobs", unwanted)).toEqual([null, packed[1], true]);
});

test("a foreign page can neither post a form nor reach the server under a name of its own", async () => {
  const { url } = await startTestServer({ publicHosts: ["jobs.example.com"] });
  const body = new URLSearchParams({ email: "ann@example.com" });
  expect((await fetch(`${url}/api/auth/login`, { method: "POST", body })).status).toBe(415);
  expect(await announce(url, "GET /health", { Host: "evil.example.com:8787" })).toBe(403);
  expect(await announce(url, "GET /health", { Host: "jobs.example.com" })).toBe(200);
});

test("passwords cannot be guessed without end, not even all at once", async () => {
  let time = 1.8e12;
  const { url } = await startTestServer({ now: () => time });
  await signUp(url, "Ann Lee");
  const tryWith = (password: string, origin = "10.0.0.7") =>
    call(url, "POST /api/auth/login", { username: "ann.lee", password }, { "X-Forwarded-For": origin });
  const guesses = await Promise.all(Array.from({ length: 20 }, (_, index) => tryWith(`guess ${index}`)));
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(5);
  const refused = await tryWith(PASSWORD);
  expect([refused.status, refused.headers.get("Retry-After")]).toEqual([429, "30"]);
  expect((await tryWith(PASSWORD, "10.0.0.8")).status, "from elsewhere").toBe(200);
  time += 30_000;
  expect((await tryWith(PASSWORD)).status).toBe(200);
});

test("a feed ends at the first heartbeat after its token has", async () => {
  let time = 1.8e12;
  const { url } = await startTestServer({ now: () => time });
  const ann = await signUp(url, "Ann Lee");
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const feed = await ann.openFeed();
  time += 31 * 24 * 60 * 60 * 1000;
  vi.runOnlyPendingTimers();
  await feed.ended;
});

test.each([
  [{ createdAt: "12/26/2026" }, 400],
  [{ createdAt: "2026-02-30" }, 400],
  [{ jobDescription: "x".repeat(200_001) }, 413],
  [{ jobTitle: "x".repeat(50_000) }, 413],
])("an absurd job is refused (%#)", async (job, status) => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  expect((await ann.call("POST /api/jobs", { job })).status).toBe(status);
  await ann.ask("POST /api/jobs", { job: { id: "j1" } });
  expect((await ann.call("PATCH /api/jobs/j1", { patch: job })).status).toBe(status);
});

test("no id leads to somebody else's address", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  const odd = ["..", "a/b", "a::b", "a?b", "a b", "x".repeat(201)];
  for (const id of odd) {
    const { job } = await ann.ask("POST /api/jobs", { job: { id } });
    expect(job.id).toMatch(/^[\w-]{36}$/);
    expect((await ann.call("PUT /api/profiles/p1/presets", { ...PDF, preset: { id } })).status).toBe(400);
    if (id === "..") continue;
    const address = `PUT /api/workspace/profiles/${encodeURIComponent(id)}` as const;
    expect((await ann.call(address, { profile: { name: "Backend" } })).status).toBe(400);
  }
  expect((await ann.ask("POST /api/jobs", { job: { id: "j-1_a.b" } })).job.id).toBe("j-1_a.b");
});

const LONG = "x".repeat(600_000);
const PDF = { base64: btoa("%PDF-1.4") };

test.each<[Address, object]>([
  ["PUT /api/workspace/profiles/p1", { profile: { name: LONG } }],
  ["PUT /api/jobs/applications/j1/p1/document-copy", { ...PDF, result: { presetResumeTag: LONG } }],
  ["PUT /api/profiles/p1/presets", { ...PDF, preset: { resumeJson: { name: LONG } } }],
  ["POST /api/interviews", { profileId: "p1", scheduleIso: "2027-01-05T10:00:00Z", title: LONG }],
])("%s keeps absurd texts out of teammates' lists and feeds", async (address, body) => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  await ann.ask("POST /api/jobs", { job: { id: "j1" } });
  expect((await ann.call(address, body)).status).toBe(413);
});

const FIELDS =
  "clientId requestKey email username password fullName avatar orgId name subtitle maxSlots role profileQuota amount count idempotencyKey approve profile profileShareSync targetClientId state notificationId captchaId currentPassword newPassword job patch jobIds result applications preset knownPresets profileIds fileName title scheduleIso meetingLanguages sessionArtifacts";
const ODD_VALUES = [
  null,
  -1,
  1e308,
  "\u0000'\ud800",
  [null, [1]],
  { gptPromptPresets: [{ segments: 1 }], shares: [1] },
  { id: 1, resumeJson: { experience: "x", skills: [{ items: 5 }], contact: [] }, jobDescription: "$9k-9" },
];
const ODD_BODIES = [
  "{",
  "null",
  '"text"',
  `{"state":${"[".repeat(5000)}${"]".repeat(5000)}}`,
  '{"__proto__":{"status":500},"constructor":1}',
  ...ODD_VALUES.map((value) =>
    JSON.stringify({
      ...Object.fromEntries(FIELDS.split(" ").map((field) => [field, value])),
      // Far enough to meet the records themselves.
      ...{ jobId: "p1", profileId: "p1", rowId: "p1" },
    }),
  ),
];

test("no route answers nonsense with a server error", async () => {
  const { url, addresses, printed } = await startTestServer({ googleSignIn: true, now: () => 1.8e12 });
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  await ann.ask("POST /api/jobs", { job: { id: "p1", jobDescription: "Go engineer" } });
  const answers: [Address, number][] = [];

  for (const address of addresses) {
    const [method, path] = address.split(" ");
    const known = path
      .replace(":orgId", ann.orgId)
      .replace(":clientId", ann.clientId)
      .replaceAll(/:\w+/g, "p1");
    const unknown = path.replaceAll(/:\w+/g, "%00'%F0%9F%98%80constructor");
    for (const target of [known, unknown]) {
      // Each with a session of its own: some of these sign out.
      const { token } = await ann.ask("POST /api/auth/switch-organization", { orgId: ann.orgId });
      const send = async (body?: string) => {
        const type = body && { "Content-Type": "application/json" };
        const headers = { Authorization: `Bearer ${token}`, ...type };
        const reply = await fetch(`${url}${target}?limit=-1&q=%00&page=x`, { method, headers, body });
        await reply.body?.cancel();
        answers.push([address, reply.status]);
      };
      await Promise.all(method === "GET" ? [send()] : ODD_BODIES.map(send));
    }
  }
  expect(answers.filter(([, status]) => status >= 500)).toEqual([]);
  expect(printed.filter((line) => line.includes("failed"))).toEqual([]);
  expect(answers.filter(([, status]) => status === 200).length).toBeGreaterThan(50);
});
