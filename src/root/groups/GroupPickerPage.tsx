import { useState } from "react";
import { Button, useStore } from "../../kit";
import { openAccountDrawer } from "../navigation/drawer";
import { session } from "../session/session";
import { switchOrganization } from "../session/signIn";
import { enterWorkspace } from "../workspace/load";

export function GroupPickerPage() {
  const current = useStore(session);
  const [error, setError] = useState("");
  const open = async (orgId: string) => {
    try {
      await switchOrganization(orgId);
      enterWorkspace();
    } catch (failure) {
      setError((failure as Error).message || "Failed to open group.");
    }
  };
  return (
    <main className="m-auto flex w-105 flex-col gap-3 rounded-l bg-panel p-6">
      <h1 className="font-semibold font-title text-l">Pick a group</h1>
      {error && <p className="text-danger">{error}</p>}
      {current?.groups.map(({ id, name }) => (
        <Button key={id} aria-label={`Jump into ${name}`} onClick={() => open(id)}>
          {name}
        </Button>
      ))}
      <Button kind="quiet" onClick={openAccountDrawer}>
        Account & settings
      </Button>
    </main>
  );
}
