import { Alert, ConfirmDialog, SkeletonRows } from "../../kit";
import type { Group } from "../../lib/records/groups";
import { BackToGroupsButton, GroupWorkspaceHeader } from "./GroupWorkspaceHeader";
import { GroupCapacitySection } from "./manager/GroupCapacitySection";
import { GroupProfileSection } from "./manager/GroupProfileSection";
import { JoinRequestsSection } from "./manager/JoinRequestsSection";
import { MembersSection } from "./manager/MembersSection";
import { RolePermissionsSection } from "./manager/RolePermissionsSection";
import { type GroupManagementHost, useGroupManagement } from "./manager/useGroupManagement";

export interface GroupManagerProps extends GroupManagementHost {
  group: Group;
  /** The person at the screen. */
  clientId: string;
  isRefreshing: boolean;
}

/** Where the owner of a group runs it. The server decides what they may do. */
export function GroupManager({ group, clientId, isRefreshing, ...host }: GroupManagerProps) {
  const { management, outcome, question, answer, ...tools } = useGroupManagement(group.id, host);
  const { isBusy, perform } = tools;
  return (
    <>
      <GroupWorkspaceHeader
        title={group.name}
        subtitle="Group manager"
        busy={isBusy || isRefreshing}
        leading={<BackToGroupsButton onClick={host.onBack} />}
      />
      {outcome && (
        <Alert tone={outcome.isFailure ? "danger" : "success"} className="mx-5.5 mb-4 shrink-0">
          {outcome.text}
        </Alert>
      )}
      <div className="flex min-h-0 flex-1 flex-col gap-8 overflow-y-auto px-5.5 pb-8">
        <div className="grid shrink-0 gap-x-14 gap-y-8 xl:grid-cols-2">
          <GroupProfileSection group={group} isBusy={isBusy} perform={perform} />
          <GroupCapacitySection group={group} management={management} isBusy={isBusy} perform={perform} />
        </div>
        <RolePermissionsSection />
        {management && management.joinRequests.length > 0 && (
          <JoinRequestsSection
            groupId={group.id}
            requests={management.joinRequests}
            isBusy={isBusy}
            perform={perform}
          />
        )}
        {management ? (
          <MembersSection
            group={group}
            clientId={clientId}
            management={management}
            isBusy={isBusy}
            perform={perform}
          />
        ) : (
          isBusy && <SkeletonRows />
        )}
      </div>
      <ConfirmDialog
        open={question !== undefined}
        danger
        title={question?.title ?? ""}
        confirmLabel={question?.confirmLabel ?? ""}
        onConfirm={() => answer(true)}
        onCancel={() => answer(false)}
      >
        {question?.detail}
      </ConfirmDialog>
    </>
  );
}
