import type { Person } from "../../../src/lib/records/groups";
import type { Account } from "../../data";
import type { Server } from "../../frame/server";

export function personOf({ id, username, email, fullName, avatarUpdatedAt }: Account): Person {
  return { clientId: id, username, email, fullName, hasAvatar: avatarUpdatedAt !== null, avatarUpdatedAt };
}

export function findPerson({ data }: Server, clientId: string): Person | undefined {
  const account = data.accounts.find({ id: clientId });
  return account && personOf(account);
}
