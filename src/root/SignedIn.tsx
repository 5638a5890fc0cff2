/*
 * Shows the group picker until a workspace is entered, then the workspace. The drawer is a sibling
 * of both, so it stays mounted through the change.
 */
import { useStore } from "#kit";
import { GroupPickerPage } from "./groups/GroupPickerPage";
import { AccountDrawer } from "./shell/AccountDrawer";
import { Workspace } from "./shell/Workspace";
import { workspacePhase } from "./workspace/phase";

/** All that only somebody who is signed in sees. */
export function SignedIn() {
  const workspaceEntered = useStore(workspacePhase, (phase) => phase.workspaceEntered);
  return (
    <>
      {workspaceEntered ? <Workspace /> : <GroupPickerPage />}
      <AccountDrawer />
    </>
  );
}
