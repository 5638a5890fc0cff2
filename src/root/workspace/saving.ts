/** Saves the way somebody works, on the server and on this device, some time after the last change. */
import { callServer } from "#client/backend/callServer";
import { patchLocalUiPrefs } from "#client/ui/localUiState";
import { apiErrorStatus } from "#lib/backend/errors";
import { derive, onChange, together } from "#lib/store";
import { commitAppliedStatesNow } from "../jobs/actions/applied";
import { shownView } from "../navigation/navigation";
import { outside } from "../outside";
import { createSaver } from "../saver";
import { type WorkspaceTarget, workspaceTarget } from "../session/connection";
import { workspaceIdentity } from "../session/session";
import { showFailure } from "../toast";
import { localUiPrefs, type WorkspaceAppState, workspaceAppState } from "./appState";
import { appDataHydrated, workspacePhase } from "./phase";

const APP_STATE_DELAY_MS = 2000;
/** The device's copy holds all prompts: written at each step of a drag, it would keep drafts from the disk. */
const LOCAL_UI_DELAY_MS = 700;

/** With the workspace that it belongs to: the person may be in another one when it is sent. */
type SavedAppState = WorkspaceTarget & WorkspaceAppState;

const saver = createSaver<SavedAppState>(APP_STATE_DELAY_MS, workspaceIdentity, async (record, known) => {
  const { serverUrl, clientId, orgId, ...state } = record;
  const { serverUrl: _, clientId: _client, orgId: _org, ...base } = known;
  try {
    await callServer({ serverUrl, clientId, orgId }, "PUT /api/app-state", {
      query: { response: "minimal" },
      // Nobody pressed anything: of two values for one thing the later stays.
      body: { state, base: { state: base }, replace: true },
    });
  } catch (error) {
    // A group that the person was taken out of remembers nothing for them, and they know of it.
    if (apiErrorStatus(error) === 403) return;
    showFailure(error, "Backend app-state save failed.");
    throw error;
  }
});

/** What the server sent is not sent back. */
export function markAppStateSaved(): void {
  const target = workspaceTarget();
  if (target) saver.markSaved({ ...target, ...workspaceAppState.get() });
}

const backendStateLoaded = () => workspacePhase.get().load === "done";

/** Notes a change; only of a workspace whose stored state has been loaded, for else defaults would replace it. */
function noteAppState(): void {
  const target = workspaceTarget();
  if (target && backendStateLoaded()) saver.change({ ...target, ...workspaceAppState.get() });
}

/** For whoever is about to leave the workspace, or to read what was saved of it. */
export async function saveAppStateNow(): Promise<void> {
  noteAppState();
  await Promise.all([saver.flush(), commitAppliedStatesNow()]);
}

/** Whoever edits profiles is left alone: what changes meanwhile is sent when they turn to another view. */
const isSettled = derive(
  [workspacePhase, shownView],
  ({ load }, view) => load === "done" && view !== "profiles",
);

export function followAppState(): () => void {
  const follow = () => {
    noteAppState();
    if (!isSettled.get()) saver.stop();
  };
  const saveLocally = () => patchLocalUiPrefs(localUiPrefs.get(), outside.storage);
  let cancelLocalSave = () => {};
  return together(
    onChange(isSettled, follow),
    onChange(workspaceAppState, follow),
    onChange(localUiPrefs, () => {
      cancelLocalSave();
      if (appDataHydrated.get()) cancelLocalSave = outside.after(LOCAL_UI_DELAY_MS, saveLocally);
    }),
    saver.stop,
    () => cancelLocalSave(),
  );
}
