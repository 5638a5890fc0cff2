import { trimmedText } from "../../../src/lib/values";
import type { Account } from "../../data";
import { readAvatar, sendFile } from "../../frame/files";
import { createSecret, digest, memberOf, replaceSession } from "../../frame/identity";
import { sendPage } from "../../frame/page";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { openCaptchas } from "./captcha";
import { hashPassword, isPassword, readNewPassword } from "./passwords";
import { addAccount, changeAccount, readNewPerson, sessionReply, signIn } from "./records";
import { mergeSettings } from "./settings";

const CONFIRMATION_MS = 24 * 60 * 60 * 1000;

export function accountRoutes(server: Server): void {
  const { routes, data, files, live, settings, write, now, print } = server;
  const captchas = openCaptchas(now);
  const checkCaptcha = (body: Record<string, unknown>) => {
    if (settings.captcha) captchas.check(body);
  };

  // Getting in

  routes.open("GET /api/auth/captcha", () => ({
    ok: true,
    ...(settings.captcha ? captchas.create() : { disabled: true }),
  }));

  /** Checking a password takes a while, and another may have been chosen meanwhile. */
  const requireSamePassword = ({ id, passwordHash }: Account) => {
    if (data.accounts.find({ id })?.passwordHash !== passwordHash) throw refuse("AUTH_INVALID_CREDENTIALS");
  };

  routes.open(
    "POST /api/auth/login",
    async ({ body, baseUrl }) => {
      checkCaptcha(body);
      const email = trimmedText(body.email).toLowerCase();
      const username = trimmedText(body.username).toLowerCase();
      const account = data.accounts.find(email ? { email } : { username });
      const isRight = await isPassword(body.password, account?.passwordHash);
      if (!account || !isRight) throw refuse("AUTH_INVALID_CREDENTIALS");
      if (!account.emailConfirmed) throw refuse("AUTH_EMAIL_NOT_VERIFIED");
      captchas.spend(body);
      return write(() => {
        requireSamePassword(account);
        return signIn(server, account, baseUrl);
      });
    },
    { waits: true },
  );

  routes.open(
    "POST /api/auth/register",
    async ({ body, baseUrl }) => {
      checkCaptcha(body);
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
        captchas.spend(body);
        if (emailConfirmed) return signIn(server, account, baseUrl);
        sendConfirmation(account, baseUrl);
        return {
          requiresEmailVerification: true,
          email: account.email,
          message: "Check your email to confirm your account before signing in.",
        };
      });
    },
    { waits: true },
  );

  function sendConfirmation({ id: clientId, email }: Account, baseUrl: string): void {
    const { secret, id } = createSecret();
    data.confirmations.remove({ clientId });
    data.confirmations.put({ id, clientId, expiresAt: now() + CONFIRMATION_MS });
    // This server sends no mail: whoever runs it passes the link on.
    print(`${email} confirms the address at ${baseUrl}/api/auth/confirm-email?code=${secret}`);
  }

  routes.open("POST /api/auth/resend-verification", ({ body, baseUrl }) => {
    checkCaptcha(body);
    const account = data.accounts.find({ email: trimmedText(body.email).toLowerCase() });
    if (account && !account.emailConfirmed) sendConfirmation(account, baseUrl);
    captchas.spend(body);
    // The same for every address: the answer must not tell who has an account.
    return { ok: true, message: "Verification email sent." };
  });

  routes.open("GET /api/auth/confirm-email", ({ query, reply }) => {
    const confirmation = data.confirmations.find({ id: digest(query.code ?? "") });
    if (!confirmation || confirmation.expiresAt <= now()) {
      return sendPage(reply, "This link is no longer valid. Ask for a new one where you sign in.");
    }
    write(() => {
      changeAccount(server, confirmation.clientId, { emailConfirmed: true });
      data.confirmations.remove({ id: confirmation.id });
    });
    return sendPage(reply, "Your email address is confirmed. You can sign in now.");
  });

  // The session

  routes.account("POST /api/auth/switch-organization", ({ account, session, body, baseUrl }) => {
    const { orgId } = memberOf(data, trimmedText(body.orgId), account.id);
    changeAccount(server, account.id, { orgId });
    const next = replaceSession(data, session, orgId, now());
    return { ok: true, ...sessionReply(server, next.token, next.session, baseUrl) };
  });

  routes.account("POST /api/auth/logout", ({ session }) => {
    data.sessions.remove({ id: session.id });
    live.cutOff(({ sessionId }) => sessionId === session.id);
  });

  // The account

  routes.account(
    "POST /api/auth/change-password",
    async ({ account, session, body }) => {
      if (!account.passwordHash) throw refuse(400, "This account signs in with Google and has no password.");
      const isRight = await isPassword(body.currentPassword, account.passwordHash);
      if (!isRight) throw refuse(400, "Your current password is not correct.");
      const passwordHash = await hashPassword(readNewPassword(body.newPassword));
      write(() => {
        requireSamePassword(account);
        changeAccount(server, account.id, { passwordHash });
        // Whoever else is signed in may be the reason for the change.
        for (const { id } of data.sessions.list({ clientId: account.id })) {
          if (id !== session.id) data.sessions.remove({ id });
        }
        live.cutOff(({ clientId, sessionId }) => clientId === account.id && sessionId !== session.id);
      });
    },
    { waits: true },
  );

  routes.account("PATCH /api/auth/profile", ({ account, body }) => {
    const avatarUpdatedAt = now();
    files.put(`avatar:${account.id}`, readAvatar(body.avatar));
    changeAccount(server, account.id, { avatarUpdatedAt });
    const profile = { full_name: account.fullName, has_avatar: true, updated_at: avatarUpdatedAt };
    return { ok: true, profile };
  });

  routes.account("GET /api/auth/avatar", ({ account, reply }) =>
    sendFile(reply, files.find(`avatar:${account.id}`)),
  );

  routes.account("GET /api/auth/settings", ({ account }) => ({ ok: true, settings: account.settings }));

  routes.account("PATCH /api/auth/settings", ({ account, body }) => {
    const settings = mergeSettings(account.settings, body);
    changeAccount(server, account.id, { settings });
    return { ok: true, settings };
  });
}
