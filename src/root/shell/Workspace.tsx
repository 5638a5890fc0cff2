import { Alert, LinkButton, late, SkeletonRows, useStore, useViewportTier } from "#kit";
import { ActivityToastStack } from "../../notifications/ActivityToastStack";
import { NotificationInboxButton } from "../../notifications/inbox/NotificationInboxButton";
import { MobileBottomNav } from "../navigation/MobileBottomNav";
import { navigation, shownView, shownViews } from "../navigation/navigation";
import { SideNavigation } from "../navigation/SideNavigation";
import { screens } from "../navigation/screens";
import { TopNavigation } from "../navigation/TopNavigation";
import { notificationInbox, openActivityEvent } from "../notifications/inbox";
import { goToPicker } from "../workspace/load";
import { appDataHydrated, loadWorkspaceAgain, workspacePhase } from "../workspace/phase";
import { GroupSwitcherRail } from "./GroupSwitcherRail";
import { GroupWorkspaceShell } from "./GroupWorkspaceShell";

/** Over whichever view is shown: a fill that runs out of credits opens it, wherever the person has gone meanwhile. */
const PresetPicker = late(async () => (await import("../presets/PresetPicker")).PresetPicker);

export function Workspace() {
  const layout = useStore(navigation, (state) => state.navLayout);
  const isOpen = useStore(appDataHydrated);
  const { isMobile } = useViewportTier();
  return (
    <>
      <GroupWorkspaceShell
        rail={<GroupSwitcherRail onAdd={goToPicker} />}
        navigation={!isMobile && layout === "left" && <SideNavigation />}
        header={!isMobile && layout === "top" && <TopNavigation />}
      >
        <LoadFailure />
        {isOpen && <Views />}
      </GroupWorkspaceShell>
      {isOpen && <PresetPicker />}
      {isMobile && <MobileBottomNav />}
      <NotificationInboxButton inbox={notificationInbox} />
      <ActivityToastStack onOpenNotification={openActivityEvent} />
    </>
  );
}

/** The views are there all the same, but without what the person keeps in them. */
function LoadFailure() {
  const hasFailed = useStore(workspacePhase, ({ load }) => load === "failed");
  const view = useStore(shownView);
  // The profiles' own view says it itself.
  if (!hasFailed || view === "profiles") return null;
  return (
    <Alert className="mx-5.5 mt-4">
      Your profiles and settings could not be loaded. Until they are, changes to them are not saved.{" "}
      <LinkButton onClick={loadWorkspaceAgain}>Retry</LinkButton>
    </Alert>
  );
}

const lateViews = new Map(
  Object.entries(screens).map(([id, { load }]) => [id, late(load, <SkeletonRows className="p-5.5" />)]),
);

/** The shown view, and beside it, hidden, those that go on while another is shown. */
function Views() {
  const active = useStore(shownView);
  const views = useStore(shownViews);
  return views.map(({ id, isKept }) => {
    const isShown = id === active;
    const View = lateViews.get(id);
    if (!View || (!isShown && !isKept)) return null;
    return (
      <div
        key={id}
        hidden={!isShown}
        className={isShown ? "workspace-view flex min-h-0 flex-1 flex-col" : ""}
      >
        <View />
      </div>
    );
  });
}
