/*
 * Splits the settings into tabs and hands each section only the inputs it uses. The open tab is
 * local state, so the page starts at "general" whenever it is mounted anew.
 */
import { useState } from "react";
import { TabPanel, Tabs, useStore } from "#kit";
import { AccountSettingsSection } from "./AccountSettingsSection";
import { GeneralSettings } from "./GeneralSettings";
import { ServiceSettings } from "./ServiceSettings";
import type { SettingsInputs } from "./settingsInputs";

/**
 * Constant, so that the ids stay literal and type the state below. A tab added here also needs its
 * branch in the panel, which is otherwise empty.
 */
const TABS = [
  { id: "account", label: "Account" },
  { id: "service", label: "Service" },
  { id: "general", label: "General" },
] as const;

export function SettingsPage({ settings }: { settings: SettingsInputs }) {
  const [tab, setTab] = useState<(typeof TABS)[number]["id"]>("general");
  // Without a session the account tab stays empty, as its section needs a person.
  const person = useStore(settings.session);
  return (
    <div className="flex flex-col gap-8">
      <div className="sticky top-0 z-1 -mb-3 bg-panel pb-3">
        <Tabs label="Settings sections" tabs={TABS} active={tab} onChange={setTab} className="flex w-full" />
      </div>
      <TabPanel tab={tab} className="contents">
        {tab === "account" && person && (
          <AccountSettingsSection person={person} onSignOut={settings.signOut} />
        )}
        {tab === "service" && <ServiceSettings updates={settings.updates} />}
        {tab === "general" && <GeneralSettings look={settings.look} saveTimeZone={settings.saveTimeZone} />}
      </TabPanel>
    </div>
  );
}
