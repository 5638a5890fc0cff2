import { Alert, ConfirmDialog, ErrorState, SkeletonRows, SkeletonText } from "#kit";
import type { Group } from "#lib/records/groups";
import { BackToGroupsButton, GroupWorkspaceHeader } from "./GroupWorkspaceHeader";
import { GroupCapacitySection } from "./manager/GroupCapacitySection";
import { GroupProfileSection } from "./manager/GroupProfileSection";
import { JoinRequestsSection } from "./manager/JoinRequestsSection";
import { MembersSection } from "./manager/MembersSection";
import { RolePermissionsSection } from "./manager/RolePermissionsSection";
import { type GroupManagementHost, useGroupManagement } from "./manager/useGroupManagement";

interface GroupManagerProps extends GroupManagementHost {
  group: Group;
  /** The person at the screen. */
  clientId: string;
  isRefreshing: boolean;
}

/** Where the owner of a group runs it. The server decides what they may do. */
export function GroupManager({ group, clientId, isRefreshing, ...host }: GroupManagerProps) {
  const { management, outcome, reloadManagerData, question, answer, ...tools } = useGroupManagement(
    group,
    host,
  );
  return (
    <>
      <GroupWorkspaceHeader
        title={group.name}
        subtitle="Group manager"
        busy={tools.isBusy || isRefreshing}
        leading={<BackToGroupsButton onClick={host.onBack} />}
      >
        {/* Beside the title, where it moves nothing: the next press is for the row that was under the pointer. */}
        {management && outcome && (
          <Alert tone={outcome.isFailure ? "danger" : "success"}>{outcome.text}</Alert>
        )}
      </GroupWorkspaceHeader>
      {management ? (
        <>
          {!group.isManager && (
            <Alert tone="info" className="mx-5.5 mb-4 shrink-0">
              You can look around here. Changes are up to the group's owner.
            </Alert>
          )}
          <div className="relative flex min-h-0 flex-1 flex-col gap-8 overflow-y-auto px-5.5 pt-3 pb-8">
            <div className="grid gap-x-14 gap-y-8 xl:grid-cols-2">
              <GroupProfileSection group={group} {...tools} />
              <GroupCapacitySection group={group} management={management} {...tools} />
            </div>
            <RolePermissionsSection />
            {management.joinRequests.length > 0 && (
              <JoinRequestsSection groupId={group.id} requests={management.joinRequests} {...tools} />
            )}
            <MembersSection group={group} clientId={clientId} management={management} {...tools} />
          </div>
        </>
      ) : outcome ? (
        <ErrorState title={outcome.text} onRetry={reloadManagerData} className="m-auto" />
      ) : (
        <ManagerSkeleton />
      )}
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

function ManagerSkeleton() {
  return (
    <div className="flex flex-col gap-12 px-5.5 pt-3">
      <div className="grid gap-x-14 gap-y-8 xl:grid-cols-2">
        <SkeletonText lines={8} />
        <SkeletonText lines={6} />
      </div>
      <SkeletonRows className="-mx-5.5" />
    </div>
  );
}
