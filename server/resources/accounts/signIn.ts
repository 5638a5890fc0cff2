import type { FastifyRequest } from "fastify";
import type { SignInApi } from "../../../src/lib/api/signIn";
import { trimmedText } from "../../../src/lib/values";
import type { Account } from "../../data";
import { readAvatar } from "../../frame/files";
import { createSecret, digest } from "../../frame/identity";
import { sendPage } from "../../frame/page";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { addAccount, changeAccount, readNewPerson, requireSamePassword, signIn } from "./accountRecords";
import { openCaptchas } from "./captcha";
import { openGuesses } from "./guesses";
import { openNewcomers } from "./newcomers";
import { hashPassword, isPassword, readNewPassword } from "./passwords";

const CONFIRMATION_MS = 24 * 60 * 60 * 1000;

/** The way in with a password; the one through the account service is in `google.ts`. */
export function signInRoutes(server: Server): void {
  const { routes, data, files, settings, write, now, print } = server;
  const captchas = openCaptchas(now);
  const guesses = openGuesses(now);
  const newcomers = openNewcomers(now);
  const isCaptchaAsked = (request: FastifyRequest) =>
    settings.captcha === "always" || (settings.captcha === "sometimes" && newcomers.areMany(request));
  const checkCaptcha = (request: FastifyRequest, body: Parameters<typeof captchas.check>[0]) => {
    if (isCaptchaAsked(request)) captchas.check(body);
  };

  function sendConfirmation({ id: clientId, email }: Account, baseUrl: string): void {
    const { secret, id } = createSecret();
    data.confirmations.remove({ clientId });
    data.confirmations.put({ id, clientId, expiresAt: now() + CONFIRMATION_MS });
    // This server sends no mail: whoever runs it passes the link on.
    print(`${email} confirms the address at ${baseUrl}/api/auth/confirm-email?code=${secret}`);
  }

  routes.open<SignInApi>(
    {
      // A picture shuts out whoever can't see it, so signing in never needs one: wrong passwords are slowed down instead.
      "GET /api/auth/captcha": ({ query, reply: { request } }) => {
        const isAsked = query.for === "sign-in" ? settings.captcha === "always" : isCaptchaAsked(request);
        return isAsked ? { ok: true, ...captchas.create() } : { ok: true, disabled: true };
      },

      "POST /api/auth/login": async ({ body, baseUrl, reply }) => {
        if (settings.captcha === "always") captchas.check(body);
        const email = trimmedText(body.email).toLowerCase();
        const username = trimmedText(body.username).toLowerCase();
        const account = data.accounts.find(email ? { email } : { username });
        // Names without an account are counted too, or the count would tell which have one.
        const guessed = account?.id ?? digest(email || username);
        guesses.count(guessed, reply);
        const isRight = await isPassword(body.password, account?.passwordHash);
        if (!account || !isRight) throw refuse("AUTH_INVALID_CREDENTIALS");
        guesses.forgive(guessed);
        if (!account.emailConfirmed) throw refuse("AUTH_EMAIL_NOT_VERIFIED");
        captchas.spend(body);
        return write(() => {
          requireSamePassword(server, account);
          return signIn(server, account, baseUrl);
        }, true);
      },

      "POST /api/auth/register": async ({ body, baseUrl, reply: { request } }) => {
        checkCaptcha(request, body);
        const person = readNewPerson(body);
        const avatar = readAvatar(body.avatar);
        const passwordHash = await hashPassword(readNewPassword(body.password));
        return write(() => {
          const emailConfirmed = !settings.emailConfirmation;
          const account = addAccount(server, {
            ...person,
            passwordHash,
            emailConfirmed,
            avatarUpdatedAt: now(),
          });
          files.put(`avatar:${account.id}`, avatar);
          // Once more: others may have signed up while the password was hashed, and with the same picture.
          checkCaptcha(request, body);
          captchas.spend(body);
          newcomers.count(request);
          if (emailConfirmed) return signIn(server, account, baseUrl);
          sendConfirmation(account, baseUrl);
          return {
            requiresEmailVerification: true,
            email: account.email,
            message: "Check your email to confirm your account before signing in.",
          };
        });
      },

      "POST /api/auth/resend-verification": ({ body, baseUrl, reply: { request } }) => {
        checkCaptcha(request, body);
        const account = data.accounts.find({ email: trimmedText(body.email).toLowerCase() });
        if (account && !account.emailConfirmed) sendConfirmation(account, baseUrl);
        captchas.spend(body);
        newcomers.count(request);
        // The same for every address: the answer must not tell who has an account.
        return { ok: true, message: "Verification email sent." };
      },

      "GET /api/auth/confirm-email": ({ query, reply }) => {
        const confirmation = data.confirmations.find({ id: digest(query.code ?? "") });
        if (!confirmation || confirmation.expiresAt <= now()) {
          return sendPage(reply, "This link is no longer valid. Ask for a new one where you sign in.");
        }
        write(() => {
          changeAccount(server, confirmation.clientId, { emailConfirmed: true });
          data.confirmations.remove({ id: confirmation.id });
        });
        return sendPage(reply, "Your email address is confirmed. You can sign in now.");
      },
    },
    {
      "POST /api/auth/login": { waits: true },
      "POST /api/auth/register": { waits: true, large: true },
    },
  );
}
