import type { Person } from "#lib/records/groups";
import { trimmedText } from "#lib/values";
import type { Account } from "../../data";
import type { Server } from "../../frame/server";

export function personOf({ id, username, email, fullName, avatarUpdatedAt }: Account): Person {
  return { clientId: id, username, email, fullName, hasAvatar: avatarUpdatedAt !== null, avatarUpdatedAt };
}

export function findPerson({ data }: Server, clientId: string): Person | undefined {
  const account = data.accounts.find({ id: clientId });
  return account && personOf(account);
}

/** For people who look for somebody by a part of the name, the address or the user name; with "", everybody. */
export function isFoundBy(search: unknown): (person: Person) => boolean {
  const wanted = trimmedText(search).toLowerCase();
  return ({ fullName, email, username }) =>
    `${fullName}\n${email}\n${username}`.toLowerCase().includes(wanted);
}
