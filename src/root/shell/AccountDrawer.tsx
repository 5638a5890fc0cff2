import { useState } from "react";
import { Button, Drawer, TabPanel, Tabs, useStore } from "../../kit";
import { AccountSettings } from "../account/AccountSettings";
import { GeneralSettings } from "../account/GeneralSettings";
import { ServiceSettings } from "../account/ServiceSettings";
import { accountDrawer, closeAccountDrawer } from "../navigation/drawer";
import { session } from "../session/session";
import { signOut } from "../session/signIn";
import { leaveWorkspace } from "../workspace/load";
import { workspacePhase } from "../workspace/phase";

export function AccountDrawer() {
  const isOpen = useStore(accountDrawer, (state) => state.isOpen);
  const isEntered = useStore(workspacePhase, (phase) => phase.isEntered);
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
          {isEntered && <Button onClick={closeAnd(leaveWorkspace)}>Switch group</Button>}
          <Button onClick={closeAnd(signOut)}>Sign out</Button>
        </>
      }
    >
      <SettingsPage />
    </Drawer>
  );
}

const TABS = [
  { id: "account", label: "Account" },
  { id: "service", label: "Service" },
  { id: "general", label: "General" },
] as const;

function SettingsPage() {
  const [tab, setTab] = useState<(typeof TABS)[number]["id"]>("general");
  const person = useStore(session);
  return (
    <div className="flex flex-col gap-8">
      <div className="sticky top-0 z-1 -mb-3 bg-panel pb-3">
        <Tabs label="Settings sections" tabs={TABS} active={tab} onChange={setTab} className="flex w-full" />
      </div>
      <TabPanel tab={tab} className="contents">
        {tab === "account" && person && <AccountSettings person={person} />}
        {tab === "service" && <ServiceSettings />}
        {tab === "general" && <GeneralSettings />}
      </TabPanel>
    </div>
  );
}
