import { Button, Drawer, useStore } from "#kit";
import { SettingsPage } from "../../notifications/settings/SettingsPage";
import { accountDrawer, closeAccountDrawer } from "../navigation/drawer";
import { signOut } from "../session/signIn";
import { settingsInputs } from "../settings/forSettings";
import { goToPicker } from "../workspace/load";
import { workspacePhase } from "../workspace/phase";

export function AccountDrawer() {
  const isOpen = useStore(accountDrawer, (state) => state.isOpen);
  const workspaceEntered = useStore(workspacePhase, (phase) => phase.workspaceEntered);
  const closeAnd = (action: () => void) => () => {
    closeAccountDrawer();
    action();
  };
  return (
    <Drawer
      open={isOpen}
      title="Account & settings"
      label="Account and settings"
      onClose={closeAccountDrawer}
      footer={
        <>
          {workspaceEntered && <Button onClick={closeAnd(goToPicker)}>Switch group</Button>}
          <Button onClick={closeAnd(signOut)}>Sign out</Button>
        </>
      }
    >
      <SettingsPage settings={settingsInputs} />
    </Drawer>
  );
}
