import { fetchGroupMembers } from "../../../lib/backend/requests/groups";
import type { GroupMember } from "../../../lib/records/groups";
import { onChange } from "../../../lib/store";
import { workspaceTarget } from "../../session/connection";
import { workspaceStore } from "../../stores";
import { isWorkspaceOpen, rememberWorkspace } from "../../workspace/phase";

/** With whom the jobs are shared. Nobody is named until they are loaded, nor when that fails. */
export const groupMembers = workspaceStore<readonly GroupMember[]>(() => []);

export function followGroupMembers(): () => void {
  return onChange(isWorkspaceOpen, async (isOpen) => {
    const target = workspaceTarget();
    if (!isOpen || !target) return;
    const isSameWorkspace = rememberWorkspace();
    const members = await fetchGroupMembers(target.orgId).catch(() => []);
    if (isSameWorkspace()) groupMembers.set(members);
  });
}
