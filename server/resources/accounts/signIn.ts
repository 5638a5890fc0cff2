import type { FastifyReply, FastifyRequest } from "fastify";
import type { SignInApi } from "#lib/api/signIn";
import { trimmedText } from "#lib/values";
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
import { hashInTurn, hashPassword, isPassword, readNewPassword } from "./passwords";

const CONFIRMATION_MS = 24 * 60 * 60 * 1000;
const CONFIRMATION_PATH = "/api/auth/confirm-email";
const LINK_IS_OVER = "This link is no longer valid. Ask for a new one where you sign in.";
const NOT_THE_LAST_PASSWORD =
  "This is not the password of the last sign-up with this address. Sign up again, and open the newest link.";

/** It is sent to the address that the page has, with the link's code. */
const sendPasswordForm = (reply: FastifyReply, text: string) =>
  sendPage(
    reply,
    text,
    `<form method="post">
  <label>Password <input name="password" type="password" required autofocus autocomplete="current-password"></label>
  <button>Confirm</button>
</form>`,
  );

/** The way in with a password; the one through the account service is in `google.ts`. */
export function signInRoutes(server: Server): void {
  const { routes, data, files, settings, write, now, print, ownUrl } = server;
  const captchas = openCaptchas(now);
  const guesses = openGuesses(now);
  const newcomers = openNewcomers(now);
  const isCaptchaAsked = (request: FastifyRequest) =>
    settings.captcha === "always" || (settings.captcha === "sometimes" && newcomers.areMany(request));
  const checkCaptcha = (request: FastifyRequest, body: Parameters<typeof captchas.check>[0]) => {
    if (isCaptchaAsked(request)) captchas.check(body);
  };

  function sendConfirmation({ id: clientId, email }: Account, request: FastifyRequest): void {
    const { secret, id } = createSecret();
    data.confirmations.remove({ clientId });
    data.confirmations.put({ id, clientId, expiresAt: now() + CONFIRMATION_MS });
    // This server sends no mail: whoever runs it passes the link on.
    print(`${email} confirms the address at ${ownUrl(request)}${CONFIRMATION_PATH}?code=${secret}`);
  }

  function findUnconfirmed(code = ""): Account | undefined {
    const confirmation = data.confirmations.find({ id: digest(code) });
    if (!confirmation || confirmation.expiresAt <= now()) return undefined;
    return data.accounts.find({ id: confirmation.clientId });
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
        const check = () => {
          guesses.count(guessed, reply);
          return isPassword(body.password, account?.passwordHash);
        };
        const isRight = await hashInTurn(reply, check, guesses.isAtHome(guessed, reply));
        if (!account || !isRight) throw refuse("AUTH_INVALID_CREDENTIALS");
        guesses.forgive(guessed, reply);
        if (!account.emailConfirmed) throw refuse("AUTH_EMAIL_NOT_VERIFIED");
        captchas.spend(body);
        return write(() => {
          requireSamePassword(server, account);
          return signIn(server, account, baseUrl);
        }, true);
      },

      "POST /api/auth/register": async ({ body, baseUrl, reply }) => {
        const { request } = reply;
        checkCaptcha(request, body);
        const person = readNewPerson(body);
        const avatar = readAvatar(body.avatar);
        const password = readNewPassword(body.password);
        const passwordHash = await hashInTurn(reply, () => hashPassword(password));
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
          if (emailConfirmed) {
            guesses.forgive(account.id, reply);
            return signIn(server, account, baseUrl);
          }
          sendConfirmation(account, request);
          return {
            requiresEmailVerification: true,
            email: account.email,
            message: "Check your email to confirm your account before signing in.",
          };
        });
      },

      "POST /api/auth/resend-verification": ({ body, reply: { request } }) => {
        checkCaptcha(request, body);
        const account = data.accounts.find({ email: trimmedText(body.email).toLowerCase() });
        if (account && !account.emailConfirmed) sendConfirmation(account, request);
        captchas.spend(body);
        newcomers.count(request);
        // The same for every address: the answer must not tell who has an account.
        return { ok: true, message: "Verification email sent." };
      },

      // Anybody can sign up with somebody else's address, and the link reaches its owner all the same.
      "GET /api/auth/confirm-email": ({ query, reply }) => {
        const account = findUnconfirmed(query.code);
        if (!account) return sendPage(reply, LINK_IS_OVER);
        return sendPasswordForm(
          reply,
          `Is ${account.email} yours? Confirm it with the password that you chose.`,
        );
      },

      "POST /api/auth/confirm-email": async ({ query, body, reply }) => {
        const account = findUnconfirmed(query.code);
        if (!account) return sendPage(reply, LINK_IS_OVER);
        const isRight = await hashInTurn(reply, () => {
          guesses.count(account.id, reply);
          return isPassword(body.password, account.passwordHash);
        });
        if (!isRight) return sendPasswordForm(reply, NOT_THE_LAST_PASSWORD);
        write(() => {
          requireSamePassword(server, account);
          changeAccount(server, account.id, { emailConfirmed: true });
          data.confirmations.remove({ clientId: account.id });
        });
        return sendPage(reply, "Your email address is confirmed. You can sign in now.");
      },
    },
    {
      "POST /api/auth/login": { waits: true },
      "POST /api/auth/register": { waits: true, large: true },
      "POST /api/auth/confirm-email": { waits: true, form: true },
    },
  );
}
