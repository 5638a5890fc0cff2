import { derive, patchStore } from "#lib/store";
import { workspaceIdentity } from "../session/session";
import { windowStore } from "../stores";

interface WorkspacePhase {
  /** The person went in from the picker. */
  workspaceEntered: boolean;
  /**
   * What the server keeps of the workspace: after "failed" the views are shown all the same, but nothing is saved.
   * "again" asks for another try.
   */
  load: "none" | "again" | "running" | "done" | "failed";
}

export const OUTSIDE: Readonly<WorkspacePhase> = { workspaceEntered: false, load: "none" };

export const workspacePhase = windowStore<WorkspacePhase>(() => OUTSIDE);

export function loadWorkspaceAgain(): void {
  patchStore(workspacePhase, { load: "again" });
}

/** Until then no view is there, so that none acts on half a workspace. */
export const appDataHydrated = derive([workspacePhase], ({ load }) => load === "done" || load === "failed");

/** The workspace that the person is in; "" while there is none. */
export const enteredWorkspace = derive(
  [workspacePhase, workspaceIdentity],
  ({ workspaceEntered }, identity) => (workspaceEntered ? identity : ""),
);

/** Answers whether the workspace of now is still the same later: a late reply of another one is dropped. */
export function rememberWorkspace(): () => boolean {
  const identity = workspaceIdentity.get();
  return () => workspaceIdentity.get() === identity;
}
