import { useEffect, useState } from "react";
import { getSessionGroups } from "#client/backend/session";
import { useStore } from "#kit";
import { refreshOwnGroups } from "../groups/groups";
import { railUnreadCountByOrgId } from "../notifications/inbox";
import { session } from "../session/session";
import { switchOrganization } from "../session/signIn";
import { enterWorkspace } from "../workspace/load";
import { workspacePhase } from "../workspace/phase";
import { GroupRail } from "./GroupRail";
import { GroupRailFooter } from "./GroupRailFooter";

/** Leads to the workspace of each group, from another one or from the picker. */
export function GroupSwitcherRail({ onAdd }: { onAdd: () => void }) {
  const groups = useStore(session, getSessionGroups);
  const clientId = useStore(session, (current) => current?.clientId);
  const openOrgId = useStore(session, (current) => current?.orgId);
  const isInWorkspace = useStore(workspacePhase, ({ workspaceEntered }) => workspaceEntered);
  const unread = useStore(railUnreadCountByOrgId);
  const [isSwitching, setSwitching] = useState(false);
  const highlightedOrgId = isInWorkspace ? openOrgId : undefined;

  useEffect(() => {
    // The picker loads the groups itself.
    if (clientId && isInWorkspace) void refreshOwnGroups();
  }, [clientId, isInWorkspace]);

  const select = async (groupId: string) => {
    setSwitching(true);
    try {
      await switchOrganization(groupId);
      enterWorkspace();
    } catch {
      // The person stays where they are.
    } finally {
      setSwitching(false);
    }
  };

  return (
    <GroupRail
      groups={groups}
      activeOrgId={highlightedOrgId}
      unreadCountByOrgId={unread}
      busy={isSwitching}
      onSelect={select}
      onAdd={onAdd}
      footer={<GroupRailFooter busy={isSwitching} />}
    />
  );
}
