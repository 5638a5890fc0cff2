/*
 * Lets a person without an open workspace choose a group, manage one or look at their own
 * invitations. The page holds which of these views is open, and the picker inside it holds the
 * filter and the selected group. Groups come from the session and the groupPicker store, which
 * loadGroups refreshes on arrival, on the way back to the list and after a change in the manager.
 * A request made elsewhere to open a group's manager is picked up here as well.
 */
import { useEffect, useState } from "react";
import { getSessionGroups } from "#client/backend/session";
import {
  clearGroupManagerOpenRequest,
  pendingGroupManagerOrgId,
  subscribeGroupManagerOpenRequest,
} from "#client/people/groupManagerRequest";
import { useStore } from "#kit";
import type { Group } from "#lib/records/groups";
import { firstText } from "#lib/values";
import { GroupManager } from "../../notifications/groups/GroupManager";
import { GroupWorkspaceHeader } from "../../notifications/groups/GroupWorkspaceHeader";
import { MyInvitationsView } from "../../notifications/groups/MyInvitationsView";
import { sendEdit } from "../edits";
import { session } from "../session/session";
import { GroupSwitcherRail } from "../shell/GroupSwitcherRail";
import { GroupWorkspaceShell } from "../shell/GroupWorkspaceShell";
import { resetWorkspaceForOrganization } from "../workspace/load";
import { GroupList } from "./GroupList";
import { GroupPreview } from "./GroupPreview";
import { forgetGroupError, forgetInvitationNews, groupPicker, loadGroups } from "./groups";
import { WelcomePanel } from "./WelcomePanel";

/** What is shown in place of the list: the manager of a group, or the person's own requests to join. */
type OpenedPage = { managedId: string } | "invitations" | null;

/** Outside every workspace: the way into one. */
export function GroupPickerPage() {
  const [opened, setOpened] = useState<OpenedPage>(null);
  // Stays on once it is set, for as long as the page is mounted.
  const [hasPartnerNotice, setPartnerNotice] = useState(false);
  const current = useStore(session);
  const isBusy = useStore(groupPicker, (picker) => picker.isBusy);
  const clientId = current?.clientId ?? "";

  useEffect(() => {
    // Waits for a session with a client id, and loads again when that id changes, as when another
    // person signs in.
    if (clientId) void loadGroups();
  }, [clientId]);

  useEffect(() => {
    // Takes the request over by clearing it before the manager opens. Left in place, it would open
    // the same manager again the next time the page is mounted.
    const openRequested = () => {
      const managedId = pendingGroupManagerOrgId();
      if (!managedId) return;
      clearGroupManagerOpenRequest();
      setOpened({ managedId });
    };
    // A request may have been made before this page was mounted, and the subscription alone would
    // miss it. So it looks once now and then listens.
    openRequested();
    return subscribeGroupManagerOpenRequest(openRequested);
  }, []);

  // What was done in the manager or among the invitations may have changed the groups, so the list
  // is loaded again.
  const backToList = () => {
    setOpened(null);
    void loadGroups();
  };
  // Creating a group begins with the partner notice, which stands in the list. Any opened page has
  // to close first, or the notice would stay out of sight.
  const offerCreation = () => {
    setOpened(null);
    forgetGroupError();
    setPartnerNotice(true);
  };
  // Looked up in the session at each render, so the manager gets the current group. If the session
  // doesn't have the id, or no longer has it, the picker shows instead.
  const managed =
    opened && typeof opened === "object" && current?.groups.find(({ id }) => id === opened.managedId);

  return (
    <GroupWorkspaceShell rail={<GroupSwitcherRail onAdd={offerCreation} />}>
      {managed ? (
        <GroupManager
          key={managed.id}
          group={managed}
          clientId={clientId}
          isRefreshing={isBusy}
          onBack={backToList}
          sendEdit={sendEdit}
          onChanged={async () => {
            // Awaited, so that the workspace is reset only after the loading of the groups has
            // ended.
            await loadGroups();
            resetWorkspaceForOrganization();
          }}
        />
      ) : opened === "invitations" ? (
        <MyInvitationsView isRefreshing={isBusy} onBack={backToList} onSeen={forgetInvitationNews} />
      ) : (
        <Picker
          hasPartnerNotice={hasPartnerNotice}
          onCreate={offerCreation}
          onManage={(managedId) => setOpened({ managedId })}
          onShowInvitations={() => setOpened("invitations")}
        />
      )}
    </GroupWorkspaceShell>
  );
}

interface PickerProps {
  hasPartnerNotice: boolean;
  onCreate: () => void;
  onManage: (groupId: string) => void;
  onShowInvitations: () => void;
}

/**
 * Keeps the filter and the selection to itself, so both start empty again after a visit to the
 * manager or the invitations.
 */
function Picker({ onManage, ...actions }: PickerProps) {
  const [filter, setFilter] = useState("");
  const [selectedId, setSelectedId] = useState("");
  const current = useStore(session);
  const { discoverable, isBusy } = useStore(groupPicker);

  // An empty or blank filter becomes "", which every name includes, so all groups match.
  const text = filter.trim().toLowerCase();
  const matches = ({ name }: Group) => name.toLowerCase().includes(text);
  const own = getSessionGroups(current).filter(matches);
  // Groups one is a member of are left out, as they are listed among the own ones and would
  // otherwise appear twice.
  const others = discoverable.filter((group) => !group.isMember && matches(group));
  const selected = [...own, ...others].find(({ id }) => id === selectedId);
  // Setting state while rendering makes React render again at once, and the empty id then fails
  // the condition, so it doesn't loop. A selected group that the filter hides is thereby given up
  // for good: it isn't selected again when the filter is cleared.
  if (selectedId && !selected) setSelectedId("");

  // The part before the first white space: "Ann Lee" gives "Ann", while an email address has none
  // and is used whole.
  const [firstName] = firstText(current?.fullName, current?.email, current?.username).split(/\s/);
  return (
    <>
      <GroupWorkspaceHeader
        title="Pick a group"
        subtitle={`Hi ${firstName} - choose a group to open your workspace.`}
        busy={isBusy}
      />
      <div className="flex min-h-0 flex-1 max-lg:flex-col max-sm:overflow-y-auto motion-safe:scroll-smooth">
        <div className="w-[30%] min-w-68 shrink-0 overflow-y-auto max-lg:max-h-[min(48vh,26rem)] max-lg:w-full max-sm:max-h-none">
          <GroupList
            {...actions}
            own={own}
            others={others}
            selectedId={selectedId}
            onSelect={setSelectedId}
            filter={filter}
            onFilter={setFilter}
            onManage={onManage}
          />
        </div>
        <div className="flex min-w-0 flex-1 flex-col overflow-y-auto border-line motion-safe:scroll-smooth max-lg:border-t max-sm:flex-none max-sm:overflow-visible lg:border-l">
          {selected ? (
            <GroupPreview group={selected} onManage={() => onManage(selected.id)} />
          ) : (
            <WelcomePanel />
          )}
        </div>
      </div>
    </>
  );
}
