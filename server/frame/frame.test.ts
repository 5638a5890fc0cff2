import { expect, test } from "vitest";
import { call, signUp, startTestServer } from "../testing";
import type { Address } from "./routes";

test("the page may call from a local file and from this machine, other sites may not", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const allowed = async (Origin: string, path = "/health") => {
    const reply = await fetch(url + path, { headers: { ...ann.headers(), Origin } });
    await reply.body?.cancel();
    return reply.headers.get("Access-Control-Allow-Origin");
  };
  expect(await allowed("null")).toBe("null");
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

test("a chat message may carry four large files", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const send = (megabytes: number) =>
    ann.call("PATCH /api/auth/settings", { attachment: "x".repeat(megabytes * 1024 * 1024) });
  expect((await send(85)).status).toBe(200);
  expect((await send(101)).status).toBe(413);
});

const FIELDS =
  "clientId email username password fullName avatar orgId name subtitle maxSlots role profileQuota amount count idempotencyKey approve profile profileShareSync targetClientId state notificationId captchaId currentPassword newPassword job patch jobIds result applications preset knownPresets profileIds fileName title scheduleIso meetingLanguages sessionArtifacts";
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

test("strangers get nowhere", async () => {
  const { url, addresses } = await startTestServer();
  const open = addresses.filter((address) => !address.includes("/api/auth/") && address !== "GET /health");
  for (const address of open) {
    expect(await call(url, address), address).toMatchObject({ status: 401, body: { code: "AUTH_REQUIRED" } });
  }
});
