import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { onTestFinished, vi } from "vitest";
import type { KestrovaBridge, KestrovaCredentials } from "#bridge";
import type { AuthSession } from "#lib/records/session";
import { testStorage } from "#lib/testStorage";
import { clearAuthSession, storeAuthSession } from "./session";

/** The window that the client runs in: an empty storage and a desktop that keeps a token, unless told otherwise. */
export function openTestWindow({
  storage = testStorage(),
  bridge = {},
  credentials = testCredentials(),
}: {
  storage?: ReturnType<typeof testStorage>;
  bridge?: Partial<KestrovaBridge>;
  credentials?: KestrovaCredentials;
} = {}) {
  // A real `EventTarget`, so that announcements such as the session's change event can be
  // dispatched and heard.
  const page = Object.assign(new EventTarget(), { kestrova: bridge, kestrovaCredentials: credentials });
  vi.stubGlobal("localStorage", storage);
  vi.stubGlobal("window", page);
  // The session lives in a module variable and would carry over into the next test of the same
  // file. It is cleared first, while the stubbed window and storage still stand.
  onTestFinished(() => {
    clearAuthSession();
    vi.unstubAllGlobals();
  });
  return { storage, page };
}

/**
 * The parameter itself is the store: all three functions close over `token`, so a later read gives
 * what was last set, and clearing sets null.
 */
export function testCredentials(token: string | null = null): KestrovaCredentials {
  const keep = async (next: string | null) => {
    token = next;
    return true as const;
  };
  return { getAccessToken: async () => token, setAccessToken: keep, clearAccessToken: () => keep(null) };
}

/**
 * A complete session without an end, so `getAuthSession` accepts it as it is. `fields` is spread
 * last and wins.
 */
export function testSession(fields: Partial<AuthSession> = {}): AuthSession {
  return {
    username: "ann",
    email: "ann@example.com",
    fullName: "Ann Lee",
    clientId: "client-1",
    serverUrl: "http://127.0.0.1:1",
    accessToken: "token-1",
    orgId: "org-1",
    groups: [],
    expiresAt: null,
    hasAvatar: false,
    avatarUpdatedAt: null,
    ...fields,
  };
}

interface ReceivedRequest {
  /** "GET /api/jobs?page=1" */
  address: string;
  headers: IncomingMessage["headers"];
  body: string;
}

/** A server that answers as the test says, for what the real one does not do. */
export async function startOddServer(
  answer: (response: ServerResponse, request: ReceivedRequest) => void = (response) => response.end("{}"),
) {
  // The caller gets this same array, so it goes on filling after the function has returned.
  const requests: ReceivedRequest[] = [];
  const server = createServer(async (message, response) => {
    const pieces: Buffer[] = [];
    // The body is read to its end and the request recorded before the answer goes out, so a test
    // that has its reply finds the request in `requests`.
    for await (const piece of message) pieces.push(piece);
    const { method, url, headers } = message;
    const request = { address: `${method} ${url}`, headers, body: Buffer.concat(pieces).toString() };
    requests.push(request);
    answer(response, request);
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    // A request left unanswered on purpose would otherwise keep its connection, and with it the
    // server, open.
    server.closeAllConnections();
    server.close();
  });
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, requests };
}

/** Signs in at the server without asking it. */
export function signInAt(serverUrl: string, fields: Partial<AuthSession> = {}): void {
  storeAuthSession(testSession({ serverUrl, ...fields }));
}
