/**
 * Who is signed in, and where. Every request asks for it, so it is held in memory and read at once. The window calls
 * `restoreAuthSession` before it first paints; from then on each change is written through to where it outlives the
 * window: the access token to the desktop's credential store, all else to the page's storage, which anyone who gets
 * at the device can read. What cannot be written lasts until the window closes.
 */

import { API_ERROR_MESSAGES } from "#lib/backend/errorTexts";
import { isOnServer, normalizeServerUrl } from "#lib/backend/serverUrl";
import { memberRoleLabel } from "#lib/people/groupRoles";
import type { Group } from "#lib/records/groups";
import type { AuthSession } from "#lib/records/session";
import { deviceStorage, readStoredJson, removeStored, writeStoredJson } from "#lib/storage";
import { asList, asRecord, isFiniteNumber, isRecord, trimmedText } from "#lib/values";
import { credentialStore, onWindowEvent, windowEvents } from "./environment";
import { fromStoredServerUrl, toStoredServerUrl } from "./localServer";

export const AUTH_SESSION_KEY = "kestrova.auth.v1";
/** Sent to the window after every change, before the operation that made it returns. */
export const AUTH_UPDATED_EVENT = "kestrova:auth-updated";

let current: AuthSession | null = null;
let endedBecause = "";

const ignoreFailure = () => {};

/** A session from whatever is known of it; what is missing is empty. */
function readSession(value: unknown): AuthSession {
  const fields = asRecord(value);
  const username = trimmedText(fields.username);
  const email = trimmedText(fields.email);
  return {
    username: username || email,
    email: email || username,
    fullName: trimmedText(fields.fullName),
    clientId: trimmedText(fields.clientId),
    serverUrl: normalizeServerUrl(trimmedText(fields.serverUrl)),
    accessToken: trimmedText(fields.accessToken),
    orgId: trimmedText(fields.orgId),
    groups: asList(fields.groups) as Group[],
    expiresAt: isFiniteNumber(fields.expiresAt) ? fields.expiresAt : null,
    hasAvatar: fields.hasAvatar === true,
    avatarUpdatedAt: isFiniteNumber(fields.avatarUpdatedAt) ? fields.avatarUpdatedAt : null,
  };
}

/**
 * The token is kept together with whom it is for: after a crash the two stores may hold different sign-ins, and a
 * token must never reach another server than its own.
 */
type Credential = Pick<AuthSession, "clientId" | "serverUrl" | "accessToken">;

function writeCredential({ clientId, serverUrl, accessToken }: Credential): string {
  const stored: Credential = { clientId, serverUrl: toStoredServerUrl(serverUrl), accessToken };
  return JSON.stringify(stored);
}

async function readCredential(): Promise<Partial<Credential>> {
  try {
    return asRecord(JSON.parse((await credentialStore()?.getAccessToken()) ?? "null"));
  } catch {
    // The user signs in again.
    return {};
  }
}

function readStoredAuth(): AuthSession | null {
  const stored = readStoredJson(AUTH_SESSION_KEY, deviceStorage());
  if (!isRecord(stored)) return null;
  const session = readSession(stored);
  return { ...session, serverUrl: fromStoredServerUrl(session.serverUrl) };
}

export async function restoreAuthSession(): Promise<void> {
  const session = readStoredAuth();
  if (!session) return;
  if (session.accessToken) {
    // The token stands in the record itself, and belongs in the credential store.
    storeAuthSession(session);
    return;
  }
  const { clientId, serverUrl = "", accessToken = "" } = await readCredential();
  const isItsOwn = clientId === session.clientId && fromStoredServerUrl(serverUrl) === session.serverUrl;
  if (isItsOwn) current = { ...session, accessToken };
}

const hasExpired = ({ expiresAt }: AuthSession, now: number) =>
  expiresAt !== null && expiresAt > 0 && expiresAt <= now;

/** Null when nobody is signed in or the session has expired. */
export function getAuthSession(now = Date.now()): AuthSession | null {
  if (!current) return null;
  const { username, clientId, serverUrl, accessToken } = current;
  return username && clientId && serverUrl && accessToken && !hasExpired(current, now) ? current : null;
}

/** Of whoever signed in last and did not sign out; "" when nobody did. */
export function rememberedEmail(): string {
  return readStoredAuth()?.email ?? "";
}

export function storeAuthSession(session: AuthSession): void {
  endedBecause = "";
  const known = current && writeCredential(current);
  current = readSession(session);
  const { accessToken: _, ...record } = current;
  const stored = { ...record, serverUrl: toStoredServerUrl(record.serverUrl) };
  writeStoredJson(AUTH_SESSION_KEY, stored, deviceStorage());
  const credential = writeCredential(current);
  if (credential !== known) credentialStore()?.setAccessToken(credential).catch(ignoreFailure);
  announceChange();
}

/** Null when nobody is signed in; then nothing changes. */
export function patchAuthSession(fields: Partial<AuthSession>): AuthSession | null {
  const session = getAuthSession();
  if (!session) return null;
  storeAuthSession({ ...session, ...fields });
  return getAuthSession();
}

function forgetToken(): void {
  current = null;
  credentialStore()?.clearAccessToken().catch(ignoreFailure);
  announceChange();
}

/** The sign-out. */
export function clearAuthSession(): void {
  // A token that stays behind belongs to no stored session, so nothing uses it.
  removeStored(AUTH_SESSION_KEY, deviceStorage());
  forgetToken();
}

/** The person did not sign out, and may look at a call: who it was and why stays known to the sign-in page. */
function endSession(): void {
  endedBecause = API_ERROR_MESSAGES.AUTH_TOKEN_EXPIRED!;
  forgetToken();
}

/** Why somebody has to sign in again who did not sign out; else "". */
export const sessionEndText = () => endedBecause;

const SESSION_REFUSALS = ["AUTH_INVALID_TOKEN", "AUTH_TOKEN_EXPIRED"];

/** A server may say at the sign-in when the session ends, and leaves its end to the window then. */
export function endExpiredSession(now: number): void {
  if (current && hasExpired(current, now)) endSession();
}

/**
 * Servers end sessions: when the password changes elsewhere, for one. Then the person has to sign in again. A
 * refusal that a former token earned says nothing of the present one.
 */
export function endRefusedSession(sent: Headers, code = ""): void {
  const isPresent = sent.get("Authorization") === `Bearer ${current?.accessToken}`;
  if (isPresent && SESSION_REFUSALS.includes(code)) endSession();
}

function announceChange(): void {
  windowEvents().dispatchEvent(new Event(AUTH_UPDATED_EVENT));
}

/** Returns what ends the subscription. */
export const subscribeAuthSession = (listener: () => void) => onWindowEvent(AUTH_UPDATED_EVENT, listener);

export const isSignedIn = () => getAuthSession() !== null;
export const getAccessToken = () => getAuthSession()?.accessToken ?? null;
export const getSessionOrgId = () => getAuthSession()?.orgId ?? "";
export const getSessionGroups = (session: AuthSession | null): readonly Group[] => session?.groups ?? [];

/** The session that may speak to this address: its token goes to its own server alone. */
export function sessionFor(url: string): AuthSession | null {
  const session = getAuthSession();
  return session && isOnServer(url, session.serverUrl) ? session : null;
}

/** For requests that carry the token and say nothing else of the user. */
export function authorizationFor(url: string): { Authorization?: string } {
  const session = sessionFor(url);
  return session ? { Authorization: `Bearer ${session.accessToken}` } : {};
}

// The group whose workspace is open

export function getCurrentSessionGroup(session = getAuthSession()): Group | undefined {
  return session?.orgId ? session.groups.find(({ id }) => id === session.orgId) : undefined;
}

/** What the person is in it, in words. */
export function getCurrentSessionRoleLabel(session = getAuthSession()): string {
  const group = getCurrentSessionGroup(session);
  if (!group) return "";
  const role = group.role || (group.isManager ? "owner" : "application_support");
  return memberRoleLabel(role, session?.clientId, group.managerClientId);
}
