/** Linking an account: the window starts and polls, the person answers Google in their browser, and that comes back here. */
import { createId } from "../../../src/lib/ids";
import { trimmedText } from "../../../src/lib/values";
import { createSecret, digest } from "../../frame/identity";
import { sendPage } from "../../frame/page";
import { Refusal } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import type { GoogleDoor } from "./door";

const CALLBACK_PATH = "/api/integrations/google/callback";
const LIFETIME_MS = 10 * 60 * 1000;
const NOT_SET_UP =
  "Google is not set up on this server: whoever runs it must give it a Google client id and secret.";
const ENDED = "This connection has ended. Start it again in Kestrova.";

interface Attempt {
  clientId: string;
  /** Travels through Google and the browser, and is good for one return. The window polls with another. */
  returnState: string | null;
  codeVerifier: string;
  redirectUri: string;
  expiresAt: number;
  answer?: { status: "linked"; googleEmail: string } | { status: "error"; error: string };
}

export function linkingRoutes({ routes, data, write, settings, now }: Server, door: GoogleDoor | null): void {
  /** By the digest of the state that the window polls with. */
  const attempts = new Map<string, Attempt>();

  routes.account(
    "POST /api/integrations/google/connect/start",
    async ({ account, body, baseUrl }) => {
      if (!door) return { error: NOT_SET_UP };
      const redirectUri = settings.google?.redirectUrl ?? baseUrl + CALLBACK_PATH;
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
    { waits: true },
  );

  routes.open("GET /api/integrations/google/connect/poll", ({ query }) => {
    const id = digest(trimmedText(query.state));
    const attempt = attempts.get(id);
    if (!attempt || attempt.expiresAt <= now()) return { status: "expired" };
    if (attempt.answer) attempts.delete(id);
    return attempt.answer ?? { status: "pending" };
  });

  routes.open(
    "POST /api/integrations/google/connect/cancel",
    ({ body }) => void attempts.delete(digest(trimmedText(body.state))),
  );

  async function link(
    google: GoogleDoor,
    attempt: Attempt,
    code: string,
  ): Promise<NonNullable<Attempt["answer"]>> {
    if (!code) return { status: "error", error: "Access to the Google account was not granted." };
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

  routes.open(`GET ${CALLBACK_PATH}`, async ({ query, reply }) => {
    const state = trimmedText(query.state);
    const attempt = [...attempts.values()].find(({ returnState }) => returnState === state);
    if (!door || !attempt || attempt.expiresAt <= now()) return sendPage(reply, ENDED);
    attempt.returnState = null;
    const answer = await link(door, attempt, trimmedText(query.code));
    attempt.answer = answer;
    return sendPage(
      reply,
      answer.status === "error" ? answer.error : `${answer.googleEmail} is connected. Go back to Kestrova.`,
    );
  });
}
