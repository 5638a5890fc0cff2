import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { parseWorkspaceSyncPatch } from "#client/backend/workspaceSync";
import type { Address } from "#lib/api/kinds";
import { NO_SHARE_PERMISSIONS } from "#lib/profiles/shares";
import type { Group } from "#lib/records/groups";
import type { SharePermissionFlag } from "#lib/records/profiles";
import { createServer, type ServerOptions } from "./app";

/** A server of the test's own, gone when the test is over. */
export async function startTestServer(options: Partial<ServerOptions> = {}) {
  const folder = options.folder ?? (await mkdtemp(join(tmpdir(), "kestrova-server-")));
  const printed: string[] = [];
  const print = (text: string) => void printed.push(text);
  const server = await createServer({ captcha: "never", print, ...options, folder, port: 0 });
  onTestFinished(async () => {
    await server.stop();
    await rm(folder, { recursive: true, force: true });
  });
  return { ...server, folder, printed };
}

// biome-ignore lint/suspicious/noExplicitAny: a test reads what it expects and fails where it is wrong.
export type Json = any;

export interface Reply {
  status: number;
  headers: Headers;
  body: Json;
}

export async function call(
  url: string,
  address: Address,
  body?: object,
  headers: Record<string, string> = {},
): Promise<Reply> {
  const [method, path] = address.split(" ");
  const reply = await fetch(url + path, {
    method,
    headers: { ...(body && { "Content-Type": "application/json" }), ...headers },
    body: body && JSON.stringify(body),
  });
  const text = await reply.text();
  const isJson = reply.headers.get("Content-Type")?.includes("json");
  return { status: reply.status, headers: reply.headers, body: isJson ? JSON.parse(text) : text };
}

export const PASSWORD = "a quiet harbour";
const ONE_PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

export function signUpForm(fullName: string) {
  return {
    email: `${fullName.toLowerCase().replaceAll(" ", ".")}@example.com`,
    password: PASSWORD,
    fullName,
    avatar: { mimeType: "image/png", dataBase64: ONE_PIXEL },
    nationalityCode: "US",
    calendarTimezone: "America/Chicago",
    locationCountryCode: "US",
    locationRegionCode: "TX",
    locationCity: "Austin",
    captchaId: "",
    captchaAnswer: "",
  };
}

export type TestWindow = Awaited<ReturnType<typeof signUp>>;

/** A person with a window open: it calls as the application does. */
export async function signUp(url: string, fullName: string) {
  const { body } = await call(url, "POST /api/auth/register", signUpForm(fullName));
  return openWindow(url, body);
}

/** The same person at a further window. */
export async function signIn(url: string, email: string, password = PASSWORD) {
  const { body } = await call(url, "POST /api/auth/login", { email, password });
  return openWindow(url, body);
}

export function openWindow(url: string, session: Json) {
  const window = {
    clientId: session.clientId as string,
    token: session.token as string,
    orgId: session.orgId as string,
    groups: session.groups as Group[],
    headers: () => ({
      Authorization: `Bearer ${window.token}`,
      "X-Client-Id": window.clientId,
      "X-Organization-Id": window.orgId,
    }),
    call: (address: Address, body?: object) => call(url, address, body, window.headers()),
    /** The answer of a call that must succeed. */
    async ask(address: Address, body?: object): Promise<Json> {
      const reply = await window.call(address, body);
      if (reply.status !== 200) throw new Error(`${address}: ${reply.status} ${JSON.stringify(reply.body)}`);
      return reply.body;
    },
    async enter(orgId: string) {
      const { token } = await window.ask("POST /api/auth/switch-organization", { orgId });
      Object.assign(window, { token, orgId });
    },
    /** Who comes and goes is in every feed, and left out unless the test is about it. */
    openFeed: ({ withPresence = false } = {}) => openFeed(url, window.headers(), withPresence),
  };
  return window;
}

/** The person asks to join the owner's group, is let in and goes there. */
export async function joinGroup(owner: TestWindow, person: TestWindow): Promise<void> {
  const requests = `/api/groups/${owner.orgId}/join-requests` as const;
  await person.ask(`POST ${requests}`, {});
  const { requests: open } = await owner.ask(`GET ${requests}`);
  await owner.ask(`POST ${requests}/${open.at(-1).id}/resolve`, { approve: true });
  await person.enter(owner.orgId);
}

/** Gives the person exactly these rights to the profile; with none, takes it back. */
export async function shareProfile(
  owner: TestWindow,
  profileId: string,
  person: TestWindow,
  ...flags: SharePermissionFlag[]
): Promise<void> {
  const { state } = await owner.ask("GET /api/workspace/profiles");
  const profile = state.profiles.find(({ id }: Json) => id === profileId);
  const granted = Object.fromEntries(flags.map((flag) => [flag, true]));
  const share = { collaboratorClientId: person.clientId, ...NO_SHARE_PERMISSIONS, ...granted };
  const profileShareSync = { profileId, shares: flags.length > 0 ? [share] : [] };
  await owner.ask(`PUT /api/workspace/profiles/${profileId}`, { profile, profileShareSync });
}

export interface Feed {
  received: Json[];
  /** The first message of this kind, come or still to come: a type, or the operation of a workspace change. */
  next(kind: string): Promise<Json>;
  /** Settles when the feed is over. */
  ended: Promise<void>;
  close(): void;
}

async function openFeed(url: string, headers: Record<string, string>, withPresence: boolean): Promise<Feed> {
  const closing = new AbortController();
  const reply = await fetch(`${url}/api/notifications/stream?limit=50`, { headers, signal: closing.signal });
  if (!reply.ok || !reply.body) throw new Error(`The feed answered ${reply.status}.`);
  const received: Json[] = [];
  const waiting = new Set<() => void>();

  const read = async (body: ReadableStream<Uint8Array>) => {
    let text = "";
    const decoder = new TextDecoder();
    for await (const bytes of body) {
      const blocks = (text + decoder.decode(bytes, { stream: true })).split("\n\n");
      text = blocks.pop() ?? "";
      for (const block of blocks) {
        const [, event, data] = /^event: (\w+)\ndata: (.*)$/.exec(block) ?? [];
        if (event !== "message") continue;
        const message = JSON.parse(data);
        const isKnown = message.type !== "sync" || parseWorkspaceSyncPatch(message.data.patch);
        if (!isKnown) throw new Error(`The window would drop this change: ${data}`);
        if (withPresence || message.data.patch?.op !== "presence.updated") received.push(message);
      }
      for (const look of waiting) look();
    }
  };
  const ended = read(reply.body).catch((error) => {
    if (!closing.signal.aborted) throw error;
  });
  const close = () => closing.abort();
  onTestFinished(close);

  const next = (kind: string) =>
    new Promise<Json>((resolve) => {
      const look = () => {
        const index = received.findIndex(({ type, data }) => type === kind || data.patch?.op === kind);
        if (index < 0) return;
        waiting.delete(look);
        resolve(received.splice(index, 1)[0].data);
      };
      waiting.add(look);
      look();
    });
  return { received, next, ended, close };
}
