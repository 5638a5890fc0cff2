/**
 * Linking an account: the window starts and polls, the person answers Google in their browser, and that comes back here.
 * Whoever comes back need not be whoever started: the address of Google's page can be sent to anybody. So they are told
 * first whose account here will get their mail.
 */
import type { GoogleConnectApi, GoogleLinkingApi, GoogleReturnApi } from "#lib/api/google";
import { escapeHtml } from "#lib/html";
import { createId } from "#lib/ids";
import { trimmedText } from "#lib/values";
import { createSecret, digest } from "../../frame/identity";
import { sendPage } from "../../frame/page";
import { Refusal } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import type { GoogleDoor } from "./door";
import { GOOGLE_CALLBACK_PATH } from "./googleRecords";

const LIFETIME_MS = 10 * 60 * 1000;
const NOT_SET_UP =
  "Google is not set up on this server: whoever runs it must give it a Google client id and secret.";
const NOT_GRANTED = "Access to the Google account was not granted.";
const ENDED = "This connection has ended. Start it again in Kestrova.";

interface Attempt {
  clientId: string;
  /** Travels through Google and the browser, and is good for one return. The window polls with another. */
  returnState: string | null;
  codeVerifier: string;
  redirectUri: string;
  expiresAt: number;
  /** What Google gave, until the person has said that they know the account. Only their page has the secret. */
  returned?: { code: string; pageId: string };
  answer?: { status: "linked"; googleEmail: string } | { status: "error"; error: string };
}

export function linkingRoutes({ routes, data, write, settings, now }: Server, door: GoogleDoor | null): void {
  /** By the digest of the state that the window polls with. */
  const attempts = new Map<string, Attempt>();

  routes.account<GoogleLinkingApi>(
    {
      async "POST /api/integrations/google/connect/start"({ account, body, baseUrl }) {
        if (!door) return { error: NOT_SET_UP };
        // Google wants to the letter what the server printed at its start, however this window calls the machine.
        const ownUrl = baseUrl.replace("//localhost", "//127.0.0.1");
        const redirectUri = settings.google?.redirectUrl ?? ownUrl + GOOGLE_CALLBACK_PATH;
        const { secret: returnState } = createSecret();
        const { authUrl, codeVerifier } = await door.consentPage(
          returnState,
          redirectUri,
          body.addAccount === true,
        );
        // A person makes one attempt at a time.
        for (const [id, { clientId, expiresAt }] of attempts) {
          if (clientId === account.id || expiresAt <= now()) attempts.delete(id);
        }
        const { secret: state, id } = createSecret();
        attempts.set(id, {
          clientId: account.id,
          returnState,
          codeVerifier,
          redirectUri,
          expiresAt: now() + LIFETIME_MS,
        });
        return { ok: true, authUrl, state };
      },
    },
    { "POST /api/integrations/google/connect/start": { waits: true } },
  );

  routes.open<GoogleConnectApi>({
    "GET /api/integrations/google/connect/poll"({ query }) {
      const id = digest(trimmedText(query.state));
      const attempt = attempts.get(id);
      if (!attempt || attempt.expiresAt <= now()) return { status: "expired" };
      if (attempt.answer) attempts.delete(id);
      return attempt.answer ?? { status: "pending" };
    },
    "POST /api/integrations/google/connect/cancel": ({ body }) =>
      void attempts.delete(digest(trimmedText(body.state))),
  });

  async function link(
    google: GoogleDoor,
    attempt: Attempt,
    code: string,
  ): Promise<NonNullable<Attempt["answer"]>> {
    try {
      const { clientId, codeVerifier, redirectUri } = attempt;
      const granted = await google.redeem(code, codeVerifier, redirectUri);
      // An account that is linked again stays the one that it was.
      const known = data.googleLinks
        .list({ clientId })
        .find(({ googleEmail }) => googleEmail === granted.googleEmail);
      write(() => data.googleLinks.put({ clientId, id: known?.id ?? createId(), ...granted }));
      return { status: "linked", googleEmail: granted.googleEmail };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { status: "error", error: error.message };
    }
  }

  const findAttempt = (isWanted: (attempt: Attempt) => boolean) =>
    [...attempts.values()].find((attempt) => attempt.expiresAt > now() && isWanted(attempt));

  routes.open<GoogleReturnApi>(
    {
      "GET /api/integrations/google/callback"({ query, reply }) {
        const state = trimmedText(query.state);
        const attempt = findAttempt(({ returnState }) => returnState === state);
        const account = attempt && data.accounts.find({ id: attempt.clientId });
        if (!account) return sendPage(reply, ENDED);
        attempt.returnState = null;
        const code = trimmedText(query.code);
        if (!code) {
          attempt.answer = { status: "error", error: NOT_GRANTED };
          return sendPage(reply, NOT_GRANTED);
        }
        const { secret, id: pageId } = createSecret();
        attempt.returned = { code, pageId };
        return sendPage(
          reply,
          `The mail and the calendar of your Google account will be opened to the Kestrova account ${account.email}. Is that yours?`,
          `<form method="post" action="${GOOGLE_CALLBACK_PATH}">
  <input type="hidden" name="page" value="${escapeHtml(secret)}">
  <button name="answer" value="yes">Yes, connect it</button>
  <button name="answer" value="no">No, somebody sent me here</button>
</form>`,
        );
      },
      async "POST /api/integrations/google/callback"({ body, reply }) {
        const page = digest(trimmedText(body.page));
        const attempt = findAttempt(({ returned }) => returned?.pageId === page);
        if (!door || !attempt?.returned) return sendPage(reply, ENDED);
        const { code } = attempt.returned;
        attempt.returned = undefined;
        const answer =
          body.answer === "yes"
            ? await link(door, attempt, code)
            : ({ status: "error", error: NOT_GRANTED } as const);
        attempt.answer = answer;
        return sendPage(
          reply,
          answer.status === "error"
            ? answer.error
            : `${answer.googleEmail} is connected. Go back to Kestrova.`,
        );
      },
    },
    { "POST /api/integrations/google/callback": { form: true, waits: true } },
  );
}
