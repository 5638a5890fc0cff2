/*
 * Draws the window's frame: a title bar over either the signed-in screens or the sign-in page,
 * chosen by whether the session store holds a session. The other parts read their own stores and
 * lie over both screens. The toast and the question render what their store holds, while the two
 * overlay parts render nothing and only hand an entry, or null, to the global overlay.
 */
import { ConfirmDialog, late, Toast, useGlobalOverlayEntry, useStore } from "#kit";
import { SignInPage } from "../auth/SignInPage";
import { openQuestion } from "./question";
import { applyServerUrl, connection, offeredServerUrl, syncState } from "./session/connection";
import { session } from "./session/session";
import { handleLoginSuccess } from "./session/signIn";
import { WindowTitleBar } from "./shell/WindowTitleBar";
import { dismissToast, toast } from "./toast";
import { appDataHydrated, workspacePhase } from "./workspace/phase";
import "./navigation/transitions.css";

const SignedIn = late(async () => (await import("./SignedIn")).SignedIn);

/** The window: one of three screens, and what may lie over each of them. */
export function AppRoot() {
  // A session replaced directly by another leaves this true, so SignedIn stays mounted.
  const isSignedIn = useStore(session, (current) => current !== null);
  return (
    <div className="flex h-full flex-col">
      <WindowTitleBar />
      {isSignedIn ? <SignedIn /> : <SignIn />}
      <Notices />
      <AskedQuestion />
      <LoadingOverlay />
      <ConnectionOverlay />
    </div>
  );
}

function SignIn() {
  const serverUrl = useStore(syncState, (state) => state.serverUrl);
  const isServerLost = useStore(connection, ({ isLost }) => isLost);
  return <SignInPage serverUrl={serverUrl} isServerLost={isServerLost} onLoginSuccess={handleLoginSuccess} />;
}

function Notices() {
  const shown = useStore(toast);
  // Spreading a null toast adds nothing, so message stays null; a present toast overrides it.
  return <Toast message={null} {...shown} onDismiss={dismissToast} />;
}

function AskedQuestion() {
  const question = useStore(openQuestion);
  if (!question) return null;
  const { text, answer, ...dialog } = question;
  return (
    <ConfirmDialog open {...dialog} onConfirm={() => answer(true)} onCancel={() => answer(false)}>
      <span className="whitespace-pre-line">{text}</span>
    </ConfirmDialog>
  );
}

function LoadingOverlay() {
  const workspaceEntered = useStore(workspacePhase, (phase) => phase.workspaceEntered);
  const isOpen = useStore(appDataHydrated);
  // It lies above the other, which has more to say then.
  const isServerLost = useStore(connection, ({ isLost }) => isLost);
  const entry = {
    title: "Loading workspace…",
    detail: "Restoring your profiles, jobs, and settings from the server.",
    priority: 200,
  };
  // The hook runs on every render, as hooks must, and null stands for no entry. While the server
  // is lost, priority 200 would otherwise beat the connection entry's 100.
  useGlobalOverlayEntry("app-startup", workspaceEntered && !isOpen && !isServerLost ? entry : null);
  return null;
}

const LOST_REASON =
  "The centralized jobs API is unavailable. The app will keep retrying and resume once the backend responds.";

function ConnectionOverlay() {
  const { isLost, connectionRetrying, connectionRetryMessage, triedUrl } = useStore(connection);
  const serverUrl = useStore(syncState, (state) => state.serverUrl);
  const workspaceEntered = useStore(workspacePhase, (phase) => phase.workspaceEntered);
  // An address being tried comes first. Before a workspace is entered the offered address is
  // shown, and if that differs from serverUrl, retryBusy stays false even during a retry, because
  // the retry is for the other address.
  const shownUrl = triedUrl ?? (workspaceEntered ? serverUrl : offeredServerUrl());
  const entry = {
    kind: "connection" as const,
    title: "Connection lost... Retrying...",
    detail: "Kestrova cannot reach the backend right now.",
    reason: connectionRetryMessage ?? LOST_REASON,
    priority: 100,
    connection: {
      serverUrl: shownUrl,
      retryBusy: connectionRetrying && shownUrl === (triedUrl ?? serverUrl),
      onApplyAndRetry: applyServerUrl,
    },
  };
  useGlobalOverlayEntry("connection-retry", isLost ? entry : null);
  return null;
}
