/*
 * Shows the version and either the sign-in page or a card for the person signed in. The stored
 * auth session is the only switch: signing in stores it, signing out clears it, and the
 * subscription then swaps the page.
 */
import { useSyncExternalStore } from "react";
import packageInfo from "../../package.json";
import { SignInPage } from "../auth/SignInPage";
import { Button, UserAvatar } from "../kit";
import { logout } from "../lib/backend/requests/account";
import {
  clearAuthSession,
  getAuthSession,
  storeAuthSession,
  subscribeAuthSession,
} from "../lib/backend/session";
import { resolveSyncConfig } from "../lib/backend/syncConfig";
import type { AuthSession } from "../lib/records/session";

export function FirstPage() {
  // React compares snapshots by identity, so getAuthSession has to return the same object until
  // the session changes.
  const session = useSyncExternalStore(subscribeAuthSession, getAuthSession);
  return (
    <>
      <p className="fixed top-2 left-4 z-1 text-faint text-xs">Kestrova v{packageInfo.version}</p>
      {session ? (
        <SignedInPage session={session} />
      ) : (
        <SignInPage serverUrl={resolveSyncConfig().serverUrl} onLoginSuccess={storeAuthSession} />
      )}
    </>
  );
}

function SignedInPage({ session }: { session: AuthSession }) {
  // The session is cleared only after the request has settled, and also when it failed, so an
  // unreachable server keeps nobody signed in here.
  const signOut = () => void logout(session.serverUrl).finally(clearAuthSession);
  return (
    <main className="grid h-full place-items-center">
      <section className="flex w-105 flex-col items-center gap-2 rounded-l bg-panel p-8 shadow-float">
        <UserAvatar {...session} size="md" />
        <h1 className="mt-2 font-semibold font-title text-l">{session.fullName || session.username}</h1>
        <p className="text-muted">{session.email}</p>
        <Button className="mt-4" onClick={signOut}>
          Sign out
        </Button>
      </section>
    </main>
  );
}
