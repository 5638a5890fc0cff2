import type { SignedIn } from "#lib/api/signIn";
import { countryByCode, countryHasRegions, getRegionFieldLabel } from "#lib/countries/countries";
import { createId } from "#lib/ids";
import { looksLikeEmail } from "#lib/people/displayNames";
import { isKnownTimeZone } from "#lib/time/zonedDates";
import { trimmedText } from "#lib/values";
import type { Account, Session } from "../../data";
import { startSession } from "../../frame/identity";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { createWorkspace, groupsOf } from "../groups/groupRecords";
import { personOf } from "./people";
import { firstSettings } from "./settings";

export type NewPerson = Pick<Account, "email" | "fullName" | "nationalityCode" | "location" | "settings">;

/** The sign-up form, with the checks that the form makes too. */
export function readNewPerson(body: Record<string, unknown>): NewPerson {
  const text = (field: string) => trimmedText(body[field]);
  const demand = (isGiven: boolean, error: string) => {
    if (!isGiven) throw refuse(400, error);
  };

  const email = text("email").toLowerCase();
  demand(isNewEmail(email), "Enter a valid email address.");
  const fullName = text("fullName");
  demand(fullName.length >= 2 && fullName.length <= 200, "Enter your full name.");
  const countryCode = text("locationCountryCode").toUpperCase();
  demand(countryByCode(countryCode) !== null, "Select your country.");
  const regionCode = text("locationRegionCode");
  const regionLabel = getRegionFieldLabel(countryCode).toLowerCase();
  demand(regionCode !== "" || !countryHasRegions(countryCode), `Select your ${regionLabel}.`);
  const city = text("locationCity");
  demand(city.length >= 2, "Enter your city.");
  const timeZone = text("calendarTimezone");
  demand(isKnownTimeZone(timeZone), "Select your timezone.");

  return {
    email,
    fullName,
    nationalityCode: text("nationalityCode").toUpperCase() || countryCode,
    location: { countryCode, regionCode, city },
    settings: firstSettings(timeZone),
  };
}

/** As strict as the form's own field: the address is printed and becomes a user name. */
export function isNewEmail(email: string): boolean {
  return looksLikeEmail(email) && email.length <= 254 && /^[\w.!#$%&'*+/=?^`{|}~-]+@[\w.-]+$/.test(email);
}

export function addAccount(
  server: Server,
  account: NewPerson & Pick<Account, "passwordHash" | "emailConfirmed" | "avatarUpdatedAt">,
): Account {
  const { accounts, confirmations } = server.data;
  const known = accounts.find({ email: account.email });
  if (known?.emailConfirmed) {
    throw refuse(409, "There is an account with this email address already. Sign in instead.");
  }
  // Nobody has ever been in: its link is lost, or somebody else has typed the address.
  if (known) {
    accounts.remove({ id: known.id });
    confirmations.remove({ clientId: known.id });
    server.files.remove(`avatar:${known.id}`);
  }
  const wanted = account.email.slice(0, account.email.indexOf("@"));
  let username = wanted;
  for (let number = 2; accounts.find({ username }); number++) username = `${wanted}${number}`;

  return accounts.put({ id: createId(), username, orgId: "", ...account });
}

export function changeAccount({ data }: Server, id: string, changes: Partial<Account>): void {
  const account = data.accounts.find({ id });
  if (account) data.accounts.put({ ...account, ...changes });
}

/** Checking a password takes a while, and another may have been chosen meanwhile. */
export function requireSamePassword({ data }: Server, { id, passwordHash }: Account): void {
  if (data.accounts.find({ id })?.passwordHash !== passwordHash) throw refuse("AUTH_INVALID_CREDENTIALS");
}

/** What the window needs to start: who it is, where it is, and the token it speaks with. */
export function signIn(server: Server, account: Account, baseUrl: string): SignedIn {
  const { data, now } = server;
  const memberships = data.members.list({ clientId: account.id });
  const last = memberships.find(({ orgId }) => orgId === account.orgId) ?? memberships[0];
  // At the first sign-in, and after somebody was removed from their last group: without one nothing can be opened.
  const orgId = last?.orgId ?? createWorkspace(server, account).id;
  const { token, session } = startSession(data, account.id, orgId, now());
  return {
    ok: true,
    ...personOf(account),
    settings: account.settings,
    serverTime: now(),
    ...sessionReply(server, token, session, baseUrl),
  };
}

export function sessionReply(server: Server, token: string, session: Session, baseUrl: string) {
  const { clientId, orgId } = session;
  return { token, orgId, expiresAt: null, groups: groupsOf(server, clientId, baseUrl) };
}
