import { Button, Drawer, useStore } from "../../kit";
import { accountDrawer, closeAccountDrawer } from "../navigation/drawer";
import { session } from "../session/session";
import { signOut } from "../session/signIn";
import { leaveWorkspace } from "../workspace/load";
import { workspacePhase } from "../workspace/phase";

export function AccountDrawer() {
  const isOpen = useStore(accountDrawer, (state) => state.isOpen);
  const isEntered = useStore(workspacePhase, (phase) => phase.isEntered);
  const email = useStore(session, (current) => current?.email);
  const closeAnd = (action: () => void) => () => {
    closeAccountDrawer();
    action();
  };
  return (
    <Drawer
      open={isOpen}
      title="Account & settings"
      onClose={closeAccountDrawer}
      footer={
        <>
          {isEntered && <Button onClick={closeAnd(leaveWorkspace)}>Switch group</Button>}
          <Button onClick={closeAnd(signOut)}>Sign out</Button>
        </>
      }
    >
      <p className="text-muted">{email}</p>
    </Drawer>
  );
}
