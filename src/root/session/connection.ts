/** The server that the window works with, and whether it answers. */

import { callServer, type Reply, type Sent } from "#client/backend/callServer";
import { patchAuthSession } from "#client/backend/session";
import { resolveSyncConfig, saveSyncConfig, setSyncConfigOverride } from "#client/backend/syncConfig";
import type { Api } from "#lib/api/api";
import { backendRetryMessage, CANCELLED_TEXT, isLostConnection, userFacingError } from "#lib/backend/errors";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { SyncConfig, SyncTarget } from "#lib/records/session";
import { derive, onChange, patchStore, together } from "#lib/store";
import { outside } from "../outside";
import { windowStore } from "../stores";
import { enteredWorkspace, rememberWorkspace, workspacePhase } from "../workspace/phase";
import { session, workspaceIdentity } from "./session";

export const syncState = windowStore<SyncConfig>(resolveSyncConfig);

export function recordSuccess(): void {
  patchStore(syncState, { lastSuccessAt: outside.now(), lastError: null });
}

export function recordFailure(error: unknown, fallback: string): void {
  const lastError = userFacingError(error, fallback);
  if (lastError) patchStore(syncState, { lastError });
}

export interface WorkspaceTarget extends SyncTarget {
  orgId: string;
}

/** Where the requests of the open group go, and in whose name; null when nobody is signed in to one. */
export function workspaceTarget(): WorkspaceTarget | null {
  const { clientId = "", serverUrl = "", orgId = "" } = session.get() ?? {};
  return orgId ? { clientId, serverUrl, orgId } : null;
}

// The watch: after a call that failed for want of a server, it is asked again and again until it answers

export interface Connection {
  isLost: boolean;
  connectionRetrying: boolean;
  connectionRetryMessage: string | null;
  /** Where the server is looked for now; null while that is its usual address. */
  triedUrl: string | null;
}

const CONNECTED: Readonly<Connection> = {
  isLost: false,
  connectionRetrying: false,
  connectionRetryMessage: null,
  triedUrl: null,
};
export const CONNECTION_RETRY_DELAY_MS = 5000;

export const connection = windowStore<Connection>(() => CONNECTED);

/** For what the device keeps until the server has it: once the workspace is loaded, and when the server is back. */
export const followServer = (send: () => void): (() => void) =>
  together(
    onChange(workspacePhase, ({ load }) => load === "done" && send()),
    onChange(connection, ({ isLost }, before) => {
      if (before.isLost && !isLost && workspacePhase.get().load === "done") send();
    }),
  );

let cancelRetry = () => {};
/** The probe under way; another one, or none, once its answer no longer counts. */
let currentProbe: object | null = null;
let lastAnswerAt = Number.NEGATIVE_INFINITY;

function forgetLoss(): void {
  cancelRetry();
  currentProbe = null;
  connection.set(CONNECTED);
}

function retryLater(): void {
  cancelRetry();
  cancelRetry = outside.after(CONNECTION_RETRY_DELAY_MS, retryConnectionNow);
}

/** Tells the watch of a failed call. Answers whether it takes the server for lost. */
export function noteConnectionFailure(error: unknown): boolean {
  if (!enteredWorkspace.get() || !isLostConnection(error)) return false;
  const wasLost = connection.get().isLost;
  patchStore(connection, { isLost: true, connectionRetryMessage: backendRetryMessage(error) });
  if (wasLost) return true;
  // A server may answer the probe and still fail at everything else. It must not be asked without a pause.
  if (outside.now() - lastAnswerAt < CONNECTION_RETRY_DELAY_MS) retryLater();
  else void retryConnectionNow();
  return true;
}

const DOUBT_AFTER_MS = 10_000;
const DOUBT_PATIENCE_MS = 10_000;

/** A server can stop answering without closing a connection. Asks whether it is there, for the watch to know. */
export async function doubtConnection(): Promise<void> {
  const target = workspaceTarget();
  if (!target || connection.get().isLost) return;
  const isSameWorkspace = rememberWorkspace();
  try {
    await askHealth(target.serverUrl, DOUBT_PATIENCE_MS);
  } catch (error) {
    if (isSameWorkspace()) noteConnectionFailure(error);
  }
}

/** While somebody waits longer than usual for an answer, the server is asked whether it is still there. */
export async function doubtWhileWaiting<Result>(answer: Promise<Result>): Promise<Result> {
  const doubtLater = (): (() => void) =>
    outside.after(DOUBT_AFTER_MS, () => {
      void doubtConnection();
      cancel = doubtLater();
    });
  let cancel = doubtLater();
  return answer.finally(() => cancel());
}

/** Makes a call of the open workspace under the watch. Its failure still reaches the caller. */
export async function watchConnection<Result>(call: () => Promise<Result>): Promise<Result> {
  try {
    return await doubtWhileWaiting(call());
  } catch (error) {
    noteConnectionFailure(error);
    throw error;
  }
}

/**
 * Makes a call for the open workspace, under the watch. An answer that comes when another workspace is open counts as
 * cancelled, be it good or bad.
 */
export async function inWorkspace<Result>(
  call: (target: WorkspaceTarget) => Promise<Result>,
): Promise<Result> {
  const target = workspaceTarget();
  if (!target) throw new Error("Backend sync is not configured.");
  const isSameWorkspace = rememberWorkspace();
  const answer = watchConnection(() => call(target));
  await answer.catch(() => {});
  if (!isSameWorkspace()) throw new Error(CANCELLED_TEXT);
  return answer;
}

/** Asks the server of the open workspace. */
export const askWorkspace = <Address extends keyof Api>(
  address: Address,
  ...sent: Sent<Address>
): Promise<Reply<Address>> => inWorkspace((target) => callServer(target, address, ...sent));

/** The address may be a stranger's, so it is not told who asks. */
const askHealth = (serverUrl: string, timeoutMs?: number) =>
  callServer({ serverUrl }, "GET /health", { skipAuth: true, timeoutMs });

const TYPED_PATIENCE_MS = 10_000;

/** Whether one of our servers answers there, and not another program's. */
async function isOurs(serverUrl: string): Promise<boolean> {
  const health = await askHealth(serverUrl, TYPED_PATIENCE_MS).catch(() => null);
  return health?.server === "Kestrova";
}

/** People leave out what a browser would add by itself. */
const meantUrls = (typedUrl: string) =>
  /^https?:\/\//i.test(typedUrl) ? [typedUrl] : [`https://${typedUrl}`, `http://${typedUrl}`];

/** Where the server answers: at the address that was typed, if it is one of ours, or at the usual one after all. */
async function findServer(typedUrl: string | null): Promise<string> {
  for (const url of typedUrl ? meantUrls(typedUrl) : []) {
    if (await isOurs(url)) return url;
  }
  const { serverUrl } = syncState.get();
  await askHealth(serverUrl);
  return serverUrl;
}

function lossText(error: unknown): string {
  const { triedUrl } = connection.get();
  if (triedUrl) return `No server of Kestrova answers at ${triedUrl}.`;
  if (enteredWorkspace.get()) return backendRetryMessage(error);
  const { serverUrl } = syncState.get();
  return `No server answers at ${serverUrl}. Start one on this machine, or type the address of your team's.`;
}

/** With the address, the server there is given the session too. One that does not know it asks for a new sign-in. */
function moveTo(serverUrl: string): void {
  if (serverUrl === syncState.get().serverUrl) return;
  if (!patchAuthSession({ serverUrl })) patchStore(syncState, { serverUrl });
}

export async function retryConnectionNow(): Promise<void> {
  const { isLost, connectionRetrying, triedUrl } = connection.get();
  if (!isLost || connectionRetrying) return;
  cancelRetry();
  const probe = {};
  currentProbe = probe;
  patchStore(connection, { connectionRetrying: true });
  try {
    const serverUrl = await findServer(triedUrl);
    if (currentProbe !== probe) return;
    lastAnswerAt = outside.now();
    moveTo(serverUrl);
    forgetLoss();
  } catch (error) {
    if (currentProbe !== probe) return;
    patchStore(connection, { connectionRetrying: false, connectionRetryMessage: lossText(error) });
    retryLater();
  }
}

/** A server that is started together with the window needs a moment. */
const FIRST_TRIES = 5;
const FIRST_TRY_MS = 1000;

/** Where a person signs in or picks a group, no call of the workspace tells that the server is away. */
async function meetServer(triesLeft = FIRST_TRIES): Promise<void> {
  if (enteredWorkspace.get()) return;
  const probe = {};
  currentProbe = probe;
  try {
    await askHealth(syncState.get().serverUrl);
  } catch (error) {
    if (currentProbe !== probe) return;
    if (triesLeft > 1) {
      cancelRetry = outside.after(FIRST_TRY_MS, () => void meetServer(triesLeft - 1));
      return;
    }
    patchStore(connection, { isLost: true, connectionRetryMessage: lossText(error) });
    retryLater();
  }
}

/** Looks for the server at another address, which is kept once it answers there. Nobody waits for the last one any more. */
export function applyServerUrl(typedUrl: string): void {
  patchStore(connection, { triedUrl: normalizeServerUrl(typedUrl) || null, connectionRetrying: false });
  void retryConnectionNow();
}

/** For whoever cannot reach a server yet: the one that the environment names, though another was used here before. */
export const offeredServerUrl = () =>
  outside.bridge.bootstrapSyncConfig?.namedServerUrl || syncState.get().serverUrl;

export function followConnection(): () => void {
  const target = derive([syncState], ({ clientId, serverUrl }) => ({ clientId, serverUrl }));
  const remember = (current: SyncTarget) => {
    saveSyncConfig(current);
    setSyncConfigOverride(current);
  };
  remember(target.get());
  lastAnswerAt = Number.NEGATIVE_INFINITY;
  void meetServer();
  return together(
    onChange(target, remember),
    onChange(workspaceIdentity, () => syncState.set(resolveSyncConfig())),
    onChange(enteredWorkspace, () => {
      forgetLoss();
      void meetServer();
    }),
    forgetLoss,
  );
}
