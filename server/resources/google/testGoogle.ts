/** A small imitation of Google on loopback, for tests and pictures. It checks what Google checks of a request. */
import { createHash, randomUUID } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { text } from "node:stream/consumers";
import { startTestService } from "../../testService";

export interface TestMail {
  id: string;
  from: string;
  subject: string;
  at: number;
  labelIds: string[];
}

export interface TestAccount {
  /** As Google's calendar lists them. */
  events: object[];
  /** Newest first. */
  mail: TestMail[];
  isDown?: boolean;
  /** What the person leaves unticked on Google's page. */
  withheld?: string;
  /** What every call is refused with, by its reason. */
  refusal?: string;
}

type Answer = [status: number, body: object, headers?: Record<string, string>];

const CLIENT = { clientId: "kestrova-test", clientSecret: "known to the imitation alone" };
const EVENTS_PER_PAGE = 2;

function pageOf<Item>(items: Item[], query: URLSearchParams, size: number) {
  const start = Number(query.get("pageToken"));
  const nextPageToken = start + size < items.length ? String(start + size) : undefined;
  return { items: items.slice(start, start + size), nextPageToken };
}

function answerMail({ mail }: TestAccount, path: string, query: URLSearchParams, isPost: boolean): Answer {
  const labelled = (labels: string[]) =>
    mail.filter(({ labelIds }) => labels.every((id) => labelIds.includes(id)));
  if (path === "labels/INBOX") {
    const { length } = labelled(["INBOX", "UNREAD"]);
    return [200, { threadsUnread: length, messagesUnread: length }];
  }
  if (path === "threads") {
    const { items, nextPageToken } = pageOf(
      labelled(query.getAll("labelIds")),
      query,
      Number(query.get("maxResults")),
    );
    return [200, { threads: items.map(({ id }) => ({ id })), nextPageToken }];
  }
  const [, id, action] = path.split("/");
  const thread = mail.find((one) => one.id === id);
  if (!thread || isPost !== Boolean(action)) return [404, {}];
  if (action) thread.labelIds = action === "trash" ? ["TRASH", "UNREAD"] : ["INBOX"];
  const headers = [
    { name: "From", value: thread.from },
    { name: "Subject", value: thread.subject },
  ];
  return [
    200,
    {
      id,
      messages: [{ id, labelIds: thread.labelIds, internalDate: String(thread.at), payload: { headers } }],
    },
  ];
}

/**
 * Somebody opens Google's page as this account, or declines, and answers what they are asked afterwards. Tells the page that
 * the browser ends at.
 */
export async function consent(
  authUrl: string,
  email: string | null,
  answer: "yes" | "no" | null = "yes",
): Promise<string> {
  const reply = await fetch(`${authUrl}&login_hint=${email ?? ""}`);
  const page = await reply.text();
  const [, action, secret] = /action="(.*?)".*?value="(.*?)"/s.exec(page) ?? [];
  if (!action || !answer) return page;
  const form = new URLSearchParams({ page: secret, answer });
  return (await fetch(new URL(action, reply.url), { method: "POST", body: form })).text();
}

export async function startTestGoogle(accounts: Record<string, TestAccount>) {
  /** What each code was asked for with. */
  const codes = new Map<string, { email: string; asked: URLSearchParams }>();
  const client = { ...CLIENT };
  /** The tokens that hold, with the address of their account. */
  const refreshTokens = new Map<string, string>();
  const accessTokens = new Map<string, string>();

  const issue = (tokens: Map<string, string>, email: string) => {
    const token = `token-${randomUUID()}`;
    tokens.set(token, email);
    return token;
  };
  const access = (email: string) => ({ access_token: issue(accessTokens, email), expires_in: 3600 });

  /** The account that the address hints at agrees at once. Without one, the person declines. */
  function grantCode(asked: URLSearchParams): Answer {
    const [email, code] = [asked.get("login_hint"), randomUUID()];
    if (email) codes.set(code, { email, asked });
    const back = new URLSearchParams({
      state: asked.get("state") ?? "",
      ...(email ? { code } : { error: "access_denied" }),
    });
    return [302, {}, { Location: `${asked.get("redirect_uri")}?${back}` }];
  }

  function grant(form: URLSearchParams): Answer {
    if (form.get("client_secret") !== client.clientSecret) return [401, { error: "invalid_client" }];
    const holder = refreshTokens.get(form.get("refresh_token") ?? "");
    if (holder) return [200, access(holder)];
    const code = form.get("code") ?? "";
    const { email = "", asked } = codes.get(code) ?? {};
    codes.delete(code);
    const challenge = createHash("sha256")
      .update(form.get("code_verifier") ?? "")
      .digest("base64url");
    if (
      asked?.get("code_challenge") !== challenge ||
      asked.get("redirect_uri") !== form.get("redirect_uri")
    ) {
      return [400, { error: "invalid_grant" }];
    }
    const scope = asked.get("scope")?.replace(accounts[email]?.withheld ?? "", "");
    return [200, { ...access(email), refresh_token: issue(refreshTokens, email), scope }];
  }

  async function answer(request: IncomingMessage): Promise<Answer> {
    const { pathname, searchParams } = new URL(request.url ?? "", "http://google");
    const form = new URLSearchParams(await text(request));
    if (pathname === "/o/oauth2/v2/auth") return grantCode(searchParams);
    if (pathname === "/token") return grant(form);
    if (pathname === "/revoke") return [refreshTokens.delete(form.get("token") ?? "") ? 200 : 400, {}];
    const email = accessTokens.get(request.headers.authorization?.replace("Bearer ", "") ?? "");
    if (!email) return [401, {}];
    const account = accounts[email];
    if (account.isDown) return [503, {}];
    if (account.refusal) return [403, { error: { code: 403, errors: [{ reason: account.refusal }] } }];
    if (pathname === "/oauth2/v2/userinfo") return [200, { email }];
    if (pathname.startsWith("/calendar/"))
      return [200, pageOf(account.events, searchParams, EVENTS_PER_PAGE)];
    return answerMail(
      account,
      pathname.replace("/gmail/v1/users/me/", ""),
      searchParams,
      request.method === "POST",
    );
  }

  const { url, stop } = await startTestService(async (request, response) => {
    const [status, body, headers] = await answer(request);
    response.writeHead(status, { "Content-Type": "application/json", ...headers }).end(JSON.stringify(body));
  });

  return {
    settings: { ...CLIENT, url },
    accounts,
    /** What it knows of the server that asks. */
    client,
    refreshTokens,
    accessTokens,
    consent,
    stop,
  };
}
