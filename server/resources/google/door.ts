/**
 * The one door to Google. What fails behind it comes out as a sentence and as nothing else: the library's own errors carry
 * the request, and with it tokens.
 */
import { setTimeout as wait } from "node:timers/promises";
import { CodeChallengeMethod, OAuth2Client } from "google-auth-library";
import { asRecord, trimmedText } from "#lib/values";
import { Refusal, refuse } from "../../frame/refusals";
import type { GoogleLink, GoogleSettings } from "./googleRecords";
import { openSealing } from "./sealing";

export const CALENDAR_SCOPE = "https://www.googleapis.com/auth/calendar.events.readonly";
/** No lesser one lets a thread be marked as read. */
export const MAIL_SCOPE = "https://www.googleapis.com/auth/gmail.modify";
const EMAIL_SCOPE = "https://www.googleapis.com/auth/userinfo.email";

const TIMEOUT_MS = 12_000;
/** The library asks several times, and the window needs the list of accounts. */
const STATUS_TIMEOUT_MS = 5000;

/** What Google says of a 403, in the error's reason or its message. The first that fits holds. */
const REFUSALS: readonly [words: RegExp, status: number, text: string][] = [
  [
    /accessNotConfigured|SERVICE_DISABLED|has not been used in project/,
    424,
    "An API is not enabled in this server's Google project. Whoever runs the server must enable the Gmail and the Calendar API there.",
  ],
  [
    /rateLimit|quota|dailyLimit|RESOURCE_EXHAUSTED/i,
    429,
    "This server has used up what Google allows for now. Try again later.",
  ],
];
const wrongClient = () =>
  refuse(
    424,
    "Google does not accept this server's client id and secret. Whoever runs the server must check them.",
  );

/** The library's errors carry Google's answer. */
function isWrongClient(error: unknown): boolean {
  return asRecord(asRecord(asRecord(error).response).data).error === "invalid_client";
}

const unreachable = () => refuse(502, "Google does not answer. Try again in a moment.");
/** Not 401: that would sign the person out of Kestrova. */
const WITHDRAWN = 403;
const withdrawn = ({ googleEmail }: GoogleLink) =>
  refuse(WITHDRAWN, `Google no longer lets Kestrova into ${googleEmail}. Connect this account again.`);

export interface GoogleRequest {
  query?: [name: string, value: string][];
  /** Makes it a POST. */
  body?: object;
}

export type GoogleDoor = ReturnType<typeof openGoogleDoor>;

export function openGoogleDoor({ clientId, clientSecret, keyFile, url }: GoogleSettings) {
  const { seal, unseal } = openSealing(keyFile);
  const addressOf = (host: string, path: string) => new URL(path, url ?? `https://${host}`).href;
  const newClient = () =>
    new OAuth2Client({
      clientId,
      clientSecret,
      endpoints: {
        oauth2AuthBaseUrl: addressOf("accounts.google.com", "/o/oauth2/v2/auth"),
        oauth2TokenUrl: addressOf("oauth2.googleapis.com", "/token"),
      },
      transporterOptions: { timeout: TIMEOUT_MS, fetchImplementation: fetch },
    });
  /** By the sealed token. Each keeps its access token until that runs out. */
  const clients = new Map<string, OAuth2Client>();

  async function send(address: string, init: RequestInit): Promise<Response> {
    return fetch(address, { ...init, redirect: "error", signal: AbortSignal.timeout(TIMEOUT_MS) }).catch(
      () => {
        throw unreachable();
      },
    );
  }

  function sendWith(
    accessToken: string,
    path: string,
    { query, body }: GoogleRequest = {},
  ): Promise<Response> {
    const host = path.startsWith("/gmail/") ? "gmail.googleapis.com" : "www.googleapis.com";
    return send(`${addressOf(host, path)}?${new URLSearchParams(query)}`, {
      method: body ? "POST" : "GET",
      headers: {
        Authorization: `Bearer ${accessToken}`,
        ...(body && { "Content-Type": "application/json" }),
      },
      body: body && JSON.stringify(body),
    });
  }

  async function read(reply: Response): Promise<Record<string, unknown>> {
    const answer = await reply.json().catch(() => null);
    if (reply.ok && answer) return asRecord(answer);
    if (reply.status === 404) throw refuse(404, "Google no longer has this.");
    const said = JSON.stringify(answer);
    const known = [403, 429].includes(reply.status) && REFUSALS.find(([words]) => words.test(said));
    if (known) throw refuse(known[1], known[2]);
    if (reply.ok || reply.status >= 500 || reply.status === 429) throw unreachable();
    throw refuse(424, `Google refused the request (${reply.status}).`);
  }

  async function accessTokenOf(link: GoogleLink): Promise<string> {
    let client = clients.get(link.sealedRefreshToken);
    if (!client) {
      const refreshToken = unseal(link.sealedRefreshToken);
      if (!refreshToken) throw withdrawn(link);
      client = newClient();
      client.setCredentials({ refresh_token: refreshToken });
      clients.set(link.sealedRefreshToken, client);
    }
    try {
      return (await client.getAccessToken()).token ?? "";
    } catch (error) {
      if (isWrongClient(error)) throw wrongClient();
      const { status } = asRecord(error);
      throw status === 400 || status === 401 ? withdrawn(link) : unreachable();
    }
  }

  return {
    /** Why Google no longer lets Kestrova into the account. "" while it does, and where it doesn't say. */
    async refusalOf(link: GoogleLink): Promise<string> {
      // A token of the last hour says nothing of now.
      clients.delete(link.sealedRefreshToken);
      const asked = accessTokenOf(link).then(
        () => "",
        (error: Refusal) => (error.status === WITHDRAWN ? error.message : ""),
      );
      return Promise.race([asked, wait(STATUS_TIMEOUT_MS, "", { ref: false })]);
    },

    /** The page that asks the person, and the secret that shows later that the answer is ours to collect. */
    async consentPage(state: string, redirectUri: string, addAccount: boolean) {
      const client = newClient();
      const { codeVerifier, codeChallenge } = await client.generateCodeVerifierAsync();
      const authUrl = client.generateAuthUrl({
        state,
        redirect_uri: redirectUri,
        scope: [EMAIL_SCOPE, CALENDAR_SCOPE, MAIL_SCOPE],
        // Google hands out a refresh token only with these two.
        access_type: "offline",
        prompt: addAccount ? "select_account consent" : "consent",
        code_challenge: codeChallenge,
        code_challenge_method: CodeChallengeMethod.S256,
      });
      return { authUrl, codeVerifier };
    },

    async redeem(
      code: string,
      codeVerifier: string,
      redirectUri: string,
    ): Promise<Omit<GoogleLink, "id" | "clientId">> {
      try {
        const { tokens } = await newClient().getToken({ code, codeVerifier, redirect_uri: redirectUri });
        const { email } = await read(await sendWith(tokens.access_token ?? "", "/oauth2/v2/userinfo"));
        const googleEmail = trimmedText(email);
        if (!googleEmail || !tokens.refresh_token)
          throw refuse(424, "Google did not grant lasting access. Try again.");
        return {
          googleEmail,
          scopes: trimmedText(tokens.scope).split(" "),
          sealedRefreshToken: seal(tokens.refresh_token),
        };
      } catch (error) {
        if (isWrongClient(error)) throw wrongClient();
        throw error instanceof Refusal
          ? error
          : refuse(424, "Google did not confirm the connection. Try again.");
      }
    },

    /** Calls one of Google's interfaces in the account's name. */
    async ask(link: GoogleLink, path: string, request?: GoogleRequest): Promise<Record<string, unknown>> {
      const reply = await sendWith(await accessTokenOf(link), path, request);
      if (reply.status !== 401) return read(reply);
      // An access token may end before its time.
      clients.delete(link.sealedRefreshToken);
      return read(await sendWith(await accessTokenOf(link), path, request));
    },

    async revoke({ sealedRefreshToken }: GoogleLink): Promise<void> {
      clients.delete(sealedRefreshToken);
      const token = unseal(sealedRefreshToken);
      if (!token) return;
      // As a form: in the address, as the library sends it, it would end up in logs.
      const reply = await send(addressOf("oauth2.googleapis.com", "/revoke"), {
        method: "POST",
        body: new URLSearchParams({ token }),
      });
      // 400 says that it is void already.
      if (!reply.ok && reply.status !== 400) throw unreachable();
    },
  };
}
