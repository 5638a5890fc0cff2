import { askGroups } from "#client/backend/askGroups";
import { callServer } from "#client/backend/callServer";
import { clearAuthSession, patchAuthSession, storeAuthSession } from "#client/backend/session";
import { loadLocalUiPrefs, saveLocalUiPrefs } from "#client/ui/localUiState";
import type { AuthSession } from "#lib/records/session";
import { saveChangesNow } from "../closing";
import { outside } from "../outside";
import { beginPersonStores } from "../stores";
import { finishBeforeLeaving, mayLeave } from "../workspace/leaving";
import { saveAppStateNow } from "../workspace/saving";
import { syncState } from "./connection";
import { session } from "./session";

/** The way somebody works is theirs alone: another person begins with the defaults. */
function forgetAnotherPerson(clientId: string): void {
  const { storage } = outside;
  if (loadLocalUiPrefs(storage).clientId === clientId) return;
  saveLocalUiPrefs({ clientId }, storage);
  beginPersonStores();
}

/** The picker follows, as after every sign-in. */
export function handleLoginSuccess(signedIn: AuthSession): void {
  forgetAnotherPerson(signedIn.clientId);
  storeAuthSession(signedIn);
}

/** Opens another of the person's groups; false when they would rather stay. The failure is the caller's to tell. */
export async function switchOrganization(orgId: string): Promise<boolean> {
  if (!orgId || orgId === session.get()?.orgId) return true;
  if (!(await mayLeave())) return false;
  await finishBeforeLeaving();
  void saveAppStateNow();
  const {
    ok,
    token,
    orgId: opened,
    groups = [],
    expiresAt = null,
  } = await askGroups("POST /api/auth/switch-organization", { body: { orgId } });
  if (!ok || !token || !opened) throw new Error("Could not switch organization.");
  patchAuthSession({ orgId: opened, groups, expiresAt, accessToken: token });
  return true;
}

/** A server that does not answer must not keep anybody signed in. */
const LONGEST_WAIT_MS = 3000;

async function waitFor(work: Promise<void>): Promise<void> {
  await Promise.race([work, new Promise<void>((resolve) => outside.after(LONGEST_WAIT_MS, resolve))]);
}

export async function signOut(): Promise<void> {
  if (!(await mayLeave())) return;
  await finishBeforeLeaving();
  await waitFor(saveChangesNow());
  const { serverUrl } = syncState.get();
  // The person leaves whether or not the server hears of it.
  const ignore = () => {};
  await waitFor(callServer({ serverUrl }, "POST /api/auth/logout", { body: {} }).then(ignore, ignore));
  clearAuthSession();
  outside.reload();
}
