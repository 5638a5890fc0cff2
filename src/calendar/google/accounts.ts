/** The person's linked accounts: reading them, linking one in the system's browser, and letting one go. */

import { openExternalLink } from "#client/externalLinks";
import { userFacingError } from "#lib/backend/errors";
import type { GoogleIntegrationStatus } from "#lib/records/google";
import type { SyncTarget } from "#lib/records/session";
import { createStore, patchStore, type Readable } from "#lib/store";
import {
  cancelGoogleConnect,
  disconnectGoogleAccount,
  fetchGoogleIntegrationStatus,
  pollGoogleConnect,
  startGoogleConnect,
} from "./client";
import { readGoogleStatusCache, writeGoogleStatusCache } from "./memory";

const CONNECT_POLL_MS = 1500;
const CONNECT_GIVE_UP_MS = 180_000;

interface CardState {
  isRefreshing: boolean;
  work: "connecting" | "disconnecting" | null;
  error: string | null;
}

interface Handshake {
  state?: string;
  poll?: ReturnType<typeof setInterval>;
  giveUp: ReturnType<typeof setTimeout>;
}

export function createGoogleAccounts(person: Readable<SyncTarget>) {
  const status = createStore<GoogleIntegrationStatus>(
    readGoogleStatusCache(person.get()) ?? { connected: false, accounts: [] },
  );
  const card = createStore<CardState>({ isRefreshing: false, work: null, error: null });
  let handshake: Handshake | null = null;

  async function loadStatus(): Promise<void> {
    const asking = person.get();
    const loaded = await fetchGoogleIntegrationStatus(asking.serverUrl);
    writeGoogleStatusCache(asking, loaded);
    status.set(loaded);
  }

  async function refresh(): Promise<void> {
    patchStore(card, { isRefreshing: true, error: null });
    const error = await loadStatus().then(
      () => null,
      (failure) => userFacingError(failure, "Could not load Google status."),
    );
    patchStore(card, { isRefreshing: false, error });
  }

  function endHandshake(error: string | null = null): void {
    clearInterval(handshake?.poll);
    clearTimeout(handshake?.giveUp);
    handshake = null;
    patchStore(card, { work: null, error });
  }

  async function connect(): Promise<void> {
    endHandshake();
    const { serverUrl } = person.get();
    const own: Handshake = {
      giveUp: setTimeout(() => endHandshake("Google connect timed out. Try again."), CONNECT_GIVE_UP_MS),
    };
    handshake = own;
    patchStore(card, { work: "connecting" });
    const fail = (error: unknown) => {
      if (handshake === own) endHandshake(userFacingError(error, "Google connect failed."));
    };
    const poll = async (state: string) => {
      if (!(await pollGoogleConnect(serverUrl, state))) return;
      if (handshake === own) endHandshake();
      await refresh();
    };
    try {
      const { authUrl, state } = await startGoogleConnect(serverUrl, {
        addAccount: status.get().accounts.length > 0,
      });
      if (handshake !== own) return;
      own.state = state;
      own.poll = setInterval(() => poll(state).catch(fail), CONNECT_POLL_MS);
      await openExternalLink(authUrl);
    } catch (error) {
      fail(error);
    }
  }

  function cancelConnect(): void {
    // A server that is not told forgets the attempt by itself.
    if (handshake?.state) cancelGoogleConnect(person.get().serverUrl, handshake.state).catch(() => {});
    endHandshake("Google connect was canceled.");
  }

  async function disconnect(integrationId: string): Promise<void> {
    patchStore(card, { work: "disconnecting", error: null });
    try {
      await disconnectGoogleAccount(person.get().serverUrl, integrationId);
      await refresh();
    } catch (error) {
      patchStore(card, { error: userFacingError(error, "Could not disconnect Google account.") });
    }
    patchStore(card, { work: null });
  }

  return {
    status,
    card,
    loadStatus,
    refresh,
    connect,
    cancelConnect,
    disconnect,
    stop: () => endHandshake(),
  };
}
