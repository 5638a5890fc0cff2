import { onWindowEvent } from "#client/backend/environment";
import {
  endExpiredSession,
  getAuthSession,
  getCurrentSessionGroup,
  getCurrentSessionRoleLabel,
  subscribeAuthSession,
} from "#client/backend/session";
import type { AuthSession } from "#lib/records/session";
import { derive, together } from "#lib/store";
import { outside } from "../outside";
import { windowStore } from "../stores";

/** Who is signed in; null when nobody is, or no longer. */
export const session = windowStore<AuthSession | null>(() => getAuthSession(outside.now()));

export const clientId = derive([session], (current) => current?.clientId ?? "");

/** The group whose workspace is open. */
export const sessionGroup = derive([session], getCurrentSessionGroup);
export const orgRole = derive([sessionGroup], (group) => group?.role);
export const roleLabel = derive([session], getCurrentSessionRoleLabel);

/** Another person, organisation or server means other data; "" while nobody is signed in. */
export const workspaceIdentity = derive([session], (current) =>
  current ? JSON.stringify([current.clientId, current.orgId, current.serverUrl]) : "",
);

/** A timer doesn't run while the device sleeps, and is late by that much. */
const LONGEST_WAIT_MS = 60 * 1000;

/** Follows the stored session, and notices when it expires. Returns what ends it. */
export function followSession(): () => void {
  let cancelTimer = () => {};
  const read = () => {
    cancelTimer();
    endExpiredSession(outside.now());
    const current = getAuthSession(outside.now());
    session.set(current);
    const expiresAt = current?.expiresAt ?? 0;
    if (expiresAt > 0) {
      cancelTimer = outside.after(Math.min(LONGEST_WAIT_MS, expiresAt - outside.now()), read);
    }
  };
  read();
  return together(subscribeAuthSession(read), onWindowEvent("focus", read), () => cancelTimer());
}
