import { randomUUID } from "node:crypto";
import type { GoogleSignInApi, GoogleSignInOfferApi } from "#lib/api/signIn";
import { escapeHtml } from "#lib/html";
import { trimmedText } from "#lib/values";
import { createSecret, digest } from "../../frame/identity";
import { sendPage } from "../../frame/page";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { addAccount, isNewEmail, signIn } from "./accountRecords";
import { firstSettings } from "./settings";

const ENDED = "This sign-in has ended. Start it again in Kestrova.";
const LIFETIME_MS = 10 * 60 * 1000;

interface Attempt {
  /** In the address of the page. Whoever reads it there cannot collect the sign-in. */
  pageId: string;
  expiresAt: number;
  answer?: { clientId: string } | { error: string };
}

/**
 * Stands for the account service: a page on this machine asks who it is and believes the answer. So it opens only
 * accounts that have no password, and is off unless a setting turns it on.
 */
export function googleSignInRoutes(server: Server): void {
  const { routes, settings, data, write, now } = server;
  /** By the digest of the state that the window polls with. */
  const attempts = new Map<string, Attempt>();

  const attemptOfPage = (pageId: string | undefined) =>
    [...attempts.values()].find(
      (attempt) => attempt.pageId === pageId && attempt.expiresAt > now() && !attempt.answer,
    );

  routes.open<GoogleSignInOfferApi>({
    "GET /api/auth/google": () => ({ ok: true, enabled: settings.googleSignIn }),
  });
  if (!settings.googleSignIn) return;

  routes.open<GoogleSignInApi>(
    {
      "GET /api/auth/google/start": ({ baseUrl }) => {
        for (const [id, { expiresAt }] of attempts) if (expiresAt <= now()) attempts.delete(id);
        const { secret: state, id } = createSecret();
        const pageId = randomUUID();
        attempts.set(id, { pageId, expiresAt: now() + LIFETIME_MS });
        return { ok: true, authUrl: `${baseUrl}/api/auth/google/page?id=${pageId}`, state };
      },

      "GET /api/auth/google/poll": ({ query, baseUrl }) => {
        const id = digest(query.state ?? "");
        const attempt = attempts.get(id);
        if (!attempt || attempt.expiresAt <= now()) return { status: "expired" };
        if (!attempt.answer) return { status: "pending" };
        // Polls overlap: only the first one after the answer may sign in.
        attempts.delete(id);
        if ("error" in attempt.answer) return { status: "error", error: attempt.answer.error };
        const account = data.accounts.find({ id: attempt.answer.clientId });
        return account ? write(() => signIn(server, account, baseUrl), true) : { status: "expired" };
      },

      "POST /api/auth/google/cancel": ({ body }) => void attempts.delete(digest(trimmedText(body.state))),

      "GET /api/auth/google/page": ({ query, reply }) => {
        if (!attemptOfPage(query.id)) return sendPage(reply, ENDED);
        const id = escapeHtml(query.id ?? "");
        return sendPage(
          reply,
          "This page stands for your Google account on this machine. Who is signing in?",
          `<form method="post" action="/api/auth/google/page?id=${id}">
  <label>Email <input name="email" type="email" required autofocus></label>
  <label>Full name <input name="fullName" required minlength="2"></label>
  <button>Continue</button>
</form>`,
        );
      },

      "POST /api/auth/google/page": ({ query, body, reply }) => {
        const attempt = attemptOfPage(query.id);
        if (!attempt) return sendPage(reply, ENDED);
        const email = trimmedText(body.email).toLowerCase();
        const fullName = trimmedText(body.fullName);
        const isComplete = isNewEmail(email) && fullName.length >= 2;
        if (!isComplete) throw refuse(400, "Enter your email address and your full name.");

        const account = data.accounts.find({ email });
        const known = account?.emailConfirmed ? account : undefined;
        if (known?.passwordHash) {
          attempt.answer = { error: "This email address signs in with its password." };
          return sendPage(reply, attempt.answer.error);
        }
        const { id: clientId } =
          known ??
          addAccount(server, {
            email,
            fullName,
            nationalityCode: "",
            location: { countryCode: "", regionCode: "", city: "" },
            settings: firstSettings(""),
            passwordHash: null,
            emailConfirmed: true,
            avatarUpdatedAt: null,
          });
        attempt.answer = { clientId };
        return sendPage(reply, "You are signed in. Go back to Kestrova.");
      },
    },
    { "POST /api/auth/google/page": { form: true } },
  );
}
