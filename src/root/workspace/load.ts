/** Entering a workspace: its settings and its profiles are loaded together, and all else by the view that shows it. */

import { callServer } from "#client/backend/callServer";
import { isValidUserSettings } from "#client/backend/signIn";
import { latest } from "#client/latest";
import { isApiClientError } from "#lib/backend/errors";
import { pickDefaultProfileId } from "#lib/profiles/shares";
import { onChange, patchStore, together } from "#lib/store";
import { applyServerProfiles, profileQuota, profiles, selectProfiles } from "../profiles/profiles";
import { applyServerPrompts, prompts } from "../prompts/prompts";
import { declineQuestion } from "../question";
import {
  connection,
  doubtWhileWaiting,
  noteConnectionFailure,
  recordFailure,
  recordSuccess,
  type WorkspaceTarget,
  workspaceTarget,
} from "../session/connection";
import { clientId, workspaceIdentity } from "../session/session";
import { saveSettingsNow, takeServerSettings } from "../settings/settings";
import { emptyWorkspaceStores } from "../stores";
import { showFailure } from "../toast";
import { withUnsaved } from "../unsaved";
import { applyServerAppState } from "./appState";
import { finishBeforeLeaving, mayLeave } from "./leaving";
import { enteredWorkspace, loadWorkspaceAgain, OUTSIDE, workspacePhase } from "./phase";
import { markAppStateSaved, saveAppStateNow } from "./saving";

export function enterWorkspace(): void {
  if (workspaceTarget()) patchStore(workspacePhase, { workspaceEntered: true });
}

/** Back to the picker, when the person wants to go there. */
export async function goToPicker(): Promise<void> {
  if (await mayLeave()) leaveWorkspace();
}

/** Back to the picker. */
export function leaveWorkspace(): void {
  const leave = () => {
    void saveAppStateNow();
    workspacePhase.set(OUTSIDE);
  };
  const finishing = finishBeforeLeaving();
  if (finishing) void finishing.then(leave);
  else leave();
}

/** Forgets all that belongs to the workspace. Whoever is in one sees it load anew. */
export function resetWorkspaceForOrganization(): void {
  const { workspaceEntered } = workspacePhase.get();
  declineQuestion();
  // From here on nothing is saved, so that the emptied state does not replace the stored one.
  workspacePhase.set(OUTSIDE);
  emptyWorkspaceStores();
  patchStore(workspacePhase, { workspaceEntered: workspaceEntered && workspaceIdentity.get() !== "" });
}

const request = latest();

async function fetchWorkspace(target: WorkspaceTarget, signal: AbortSignal) {
  // Whoever comes straight back finds what they have just left.
  await Promise.all([saveAppStateNow(), saveSettingsNow()]);
  const [settings, people] = await Promise.all([
    callServer(target, "GET /api/app-state/settings", { signal }),
    callServer(target, "GET /api/workspace/profiles", { signal }),
  ]);
  return { settings: settings.state ?? {}, profilesState: people.state ?? {} };
}

type LoadedWorkspace = Awaited<ReturnType<typeof fetchWorkspace>>;

function takeWorkspace({ settings, profilesState }: LoadedWorkspace): void {
  applyServerProfiles({ profiles: [], ...profilesState });
  const selected = pickDefaultProfileId(profiles.get(), profilesState, clientId.get());
  selectProfiles({ selectedProfileId: selected, selectedProfileIds: selected ? [selected] : [] });
  applyServerPrompts(settings);
  patchStore(prompts, { gptPromptSessionUnlocked: false });
  applyServerAppState(settings);
  if (isValidUserSettings(settings)) takeServerSettings(settings);
}

/** The selected profiles are among the settings that are saved, and come back with the profiles. */
function withChanges({ settings, profilesState }: LoadedWorkspace, changes: object): LoadedWorkspace {
  return { settings: { ...settings, ...changes }, profilesState: { ...profilesState, ...changes } };
}

/** A load that is still under way is called off. */
async function loadBackendAppState(): Promise<void> {
  request.end();
  const target = workspaceTarget();
  if (!enteredWorkspace.get() || !target) return;
  const signal = request.begin();
  const isRepeat = workspacePhase.get().load === "again";
  patchStore(workspacePhase, { load: "running" });
  profiles.set([]);
  profileQuota.set(null);
  try {
    const loaded = await doubtWhileWaiting(fetchWorkspace(target, signal));
    if (signal.aborted) return;
    takeWorkspace(loaded);
    markAppStateSaved();
    const changed = withUnsaved(workspaceIdentity.get(), loaded.settings);
    if (changed !== loaded.settings) takeWorkspace(withChanges(loaded, changed));
    recordSuccess();
    patchStore(workspacePhase, { load: "done" });
  } catch (error) {
    if (signal.aborted) return;
    patchStore(workspacePhase, { load: "failed" });
    // A server that is there and fails at this alone must not keep the person out for good.
    const isServerThere = isRepeat && isApiClientError(error) && error.kind === "http";
    if (!isServerThere) noteConnectionFailure(error);
    showFailure(error, "Could not load backend app state.");
    recordFailure(error, "Could not load backend app state.");
  }
}

export function followWorkspace(): () => void {
  return together(
    onChange(workspaceIdentity, resetWorkspaceForOrganization),
    onChange(enteredWorkspace, loadBackendAppState),
    onChange(workspacePhase, ({ load }) => {
      if (load === "again") void loadBackendAppState();
    }),
    onChange(connection, ({ isLost }, before) => {
      const isBack = before.isLost && !isLost;
      // One that is still running waits for an answer of before.
      if (isBack && ["failed", "running"].includes(workspacePhase.get().load)) loadWorkspaceAgain();
    }),
    request.end,
  );
}
