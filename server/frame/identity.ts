import { createHash, randomBytes } from "node:crypto";
import { trimmedText } from "#lib/values";
import type { Account, Data, Member, Session } from "../data";
import { refuse } from "./refusals";
import type { Store } from "./store";

const DAY_MS = 24 * 60 * 60 * 1000;
/** From its last use on. */
const SESSION_MS = 30 * DAY_MS;
/** Requests that were under way when a token was replaced still arrive with the old one. */
const REPLACED_SESSION_MS = 60 * 1000;

export interface Caller {
  account: Account;
  session: Session;
}

/** Secrets that we give out and recognise later: kept as a digest, so nobody who reads the data can use them. */
export function createSecret(): { secret: string; id: string } {
  const secret = randomBytes(32).toString("base64url");
  return { secret, id: digest(secret) };
}

export function digest(secret: string): string {
  return createHash("sha256").update(secret).digest("base64url");
}

export function startSession(data: Data, clientId: string, orgId: string, now: number) {
  for (const old of data.sessions.list({ clientId })) {
    if (old.expiresAt <= now) data.sessions.remove({ id: old.id });
  }
  const { secret, id } = createSecret();
  const session = data.sessions.put({ id, clientId, orgId, expiresAt: now + SESSION_MS });
  return { token: secret, session };
}

export function replaceSession(data: Data, session: Session, orgId: string, now: number) {
  const expiresAt = Math.min(session.expiresAt, now + REPLACED_SESSION_MS);
  data.sessions.put({ ...session, expiresAt, isReplaced: true });
  return startSession(data, session.clientId, orgId, now);
}

/** Whoever goes on working stays signed in. That is written once a day, not with each request. */
export function prolongSession(data: Data, write: Store["write"], session: Session, now: number): void {
  if (session.isReplaced || session.expiresAt >= now + SESSION_MS - DAY_MS) return;
  try {
    write(() => data.sessions.put({ ...session, expiresAt: now + SESSION_MS }));
  } catch {
    // On a full disk people still read. A later request tries again.
  }
}

/** Who asks. The token alone says so; what the request calls its client is not believed. */
export function callerOf(data: Data, authorization: string | undefined, now: number): Caller {
  const token = /^Bearer (.+)$/i.exec(trimmedText(authorization))?.[1];
  if (!token) throw refuse("AUTH_REQUIRED");
  const session = data.sessions.find({ id: digest(token) });
  const account = session && data.accounts.find({ id: session.clientId });
  if (!account || session.expiresAt <= now) throw refuse("AUTH_TOKEN_EXPIRED");
  return { account, session };
}

export function memberOf(data: Data, orgId: string, clientId: string): Member {
  const member = data.members.find({ orgId, clientId });
  if (!member) throw refuse(403, "You are not a member of this group.");
  return member;
}
