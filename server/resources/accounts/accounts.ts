import type { AccountApi } from "#lib/api/account";
import type { AccountSettingsApi } from "#lib/api/settings";
import { asRecord, trimmedText } from "#lib/values";
import { settleEdits } from "../../frame/edits";
import { readAvatar, sendFile } from "../../frame/files";
import { memberOf, replaceSession } from "../../frame/identity";
import { limitSize, refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { changeAccount, requireSamePassword, sessionReply } from "./accountRecords";
import { openGuesses } from "./guesses";
import { hashInTurn, hashPassword, isPassword, readNewPassword } from "./passwords";
import { mergeSettings } from "./settings";

/** A window's have a tenth of it. */
const LONGEST_SETTINGS = 10_000;

/** What somebody who is signed in does with the session and the account. */
export function accountRoutes(server: Server): void {
  const { routes, data, files, live, write, now } = server;
  const guesses = openGuesses(now);

  routes.account<AccountApi>(
    {
      "POST /api/auth/switch-organization": ({ account, session, body, baseUrl }) => {
        const { orgId } = memberOf(data, trimmedText(body.orgId), account.id);
        changeAccount(server, account.id, { orgId });
        const next = replaceSession(data, session, orgId, now());
        return { ok: true, ...sessionReply(server, next.token, next.session, baseUrl) };
      },

      "POST /api/auth/logout": ({ session }) => {
        data.sessions.remove({ id: session.id });
        live.cutOff(({ sessionId }) => sessionId === session.id);
      },

      "POST /api/auth/change-password": async ({ account: { id }, session, body, reply }) => {
        const change = async () => {
          const account = data.accounts.find({ id });
          if (!account?.passwordHash)
            throw refuse(400, "This account signs in with Google and has no password.");
          guesses.count(id, reply);
          // When a line breaks before the answer, the same is sent again, and finds what the first has changed.
          const isRight =
            (await isPassword(body.currentPassword, account.passwordHash)) ||
            (await isPassword(body.newPassword, account.passwordHash));
          if (!isRight) throw refuse(400, "Your current password is not correct.");
          guesses.forgive(id, reply);
          const passwordHash = await hashPassword(readNewPassword(body.newPassword));
          write(() => {
            requireSamePassword(server, account);
            changeAccount(server, id, { passwordHash });
            // Whoever else is signed in may be the reason for the change.
            for (const other of data.sessions.list({ clientId: id })) {
              if (other.id !== session.id) data.sessions.remove({ id: other.id });
            }
            live.cutOff(({ clientId, sessionId }) => clientId === id && sessionId !== session.id);
          });
        };
        await hashInTurn(reply, change, true);
      },

      "PATCH /api/auth/profile": ({ account, body }) => {
        const avatarUpdatedAt = now();
        files.put(`avatar:${account.id}`, readAvatar(body.avatar));
        changeAccount(server, account.id, { avatarUpdatedAt });
        const profile = { full_name: account.fullName, has_avatar: true, updated_at: avatarUpdatedAt };
        return { ok: true, profile };
      },

      "GET /api/auth/avatar": ({ account, reply }) => sendFile(reply, files.open(`avatar:${account.id}`)),
    },
    {
      "POST /api/auth/switch-organization": { vital: true },
      "POST /api/auth/logout": { vital: true },
      "POST /api/auth/change-password": { waits: true },
    },
  );

  routes.account<AccountSettingsApi>(
    {
      "GET /api/auth/settings": ({ account }) => ({ ok: true, settings: account.settings }),

      "PATCH /api/auth/settings": ({ account, body: { base, replace, ...sent } }) => {
        const seen = mergeSettings(account.settings, asRecord(base));
        const edits = { base: seen, edited: mergeSettings(seen, sent) };
        const settings = settleEdits(edits, account.settings, replace);
        // They are read with each of the person's requests.
        limitSize(settings, LONGEST_SETTINGS, "These settings are too long to be saved.");
        changeAccount(server, account.id, { settings });
        return { ok: true, settings };
      },
    },
    {
      "PATCH /api/auth/settings": { most: { copilotAnswerDisplay: 500 } },
    },
  );
}
