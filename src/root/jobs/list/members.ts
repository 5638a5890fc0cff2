import { askGroups } from "#client/backend/askGroups";
import type { GroupMember } from "#lib/records/groups";
import { derive, onChange, together } from "#lib/store";
import { workspaceTarget } from "../../session/connection";
import { workspaceStore } from "../../stores";
import { appDataHydrated, rememberWorkspace } from "../../workspace/phase";
import { rows } from "../records/workingCopies";

/** With whom the jobs are shared. Nobody is named until they are loaded, nor when that fails. */
export const orgMembers = workspaceStore<readonly GroupMember[]>(() => []);

/** Then a job came from somebody who has joined since the members were loaded. */
const hasUnknownOwner = derive([orgMembers, rows], (members, held) => {
  const known = new Set(members.map(({ clientId }) => clientId));
  return known.size > 0 && held.some(({ ownerClientId }) => ownerClientId && !known.has(ownerClientId));
});

async function loadMembers(): Promise<void> {
  const target = workspaceTarget();
  if (!target || !appDataHydrated.get()) return;
  const isSameWorkspace = rememberWorkspace();
  const { members } = await askGroups("GET /api/groups/:orgId/members", { orgId: target.orgId }).catch(
    () => ({ members: undefined }),
  );
  if (members && isSameWorkspace()) orgMembers.set(members);
}

export function followGroupMembers(): () => void {
  return together(
    onChange(appDataHydrated, loadMembers),
    onChange(hasUnknownOwner, (isUnknown) => isUnknown && loadMembers()),
  );
}
