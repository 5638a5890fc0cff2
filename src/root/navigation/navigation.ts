import { loadLocalUiPrefs } from "#client/ui/localUiState";
import { activeNavigationIntent, hasNavigationIntent } from "#client/ui/navigationIntent";
import type { NavLayout, WorkspaceView } from "#lib/records/settings";
import { derive, onChange, patchStore } from "#lib/store";
import { isCompactTier, viewportTier } from "../../kit/viewport";
import { outside } from "../outside";
import { access } from "../session/access";
import { personStore } from "../stores";
import { appDataHydrated, rememberWorkspace } from "../workspace/phase";
import { availableViews, resolveView } from "./views";

export interface Navigation {
  /** The view that was asked for. `shownView` is the one that the role allows. */
  activeTab: WorkspaceView;
  navLayout: NavLayout;
  navCollapsed: boolean;
}

export const navigation = personStore<Navigation>(() => ({
  activeTab:
    activeNavigationIntent(outside.now()) ?? loadLocalUiPrefs(outside.storage).activeTab ?? "profiles",
  navLayout: "left",
  navCollapsed: false,
}));

export const setNavLayout = (navLayout: NavLayout) => patchStore(navigation, { navLayout });
export const setNavCollapsed = (navCollapsed: boolean) => patchStore(navigation, { navCollapsed });

/** Restores a remembered view, unless a notification has just led to another. */
export function restoreView(remembered: WorkspaceView | undefined): void {
  const activeTab = activeNavigationIntent(outside.now()) ?? remembered;
  if (activeTab) patchStore(navigation, { activeTab });
}

export const shownViews = derive([access], (current) => availableViews(current));

export const shownView = derive([navigation, access], ({ activeTab }, current) =>
  resolveView(activeTab, current, hasNavigationIntent(outside.now())),
);

/** Answers whether the person is still there later: whoever has turned to another view is not called back from it. */
export function rememberView(): () => boolean {
  const isSameWorkspace = rememberWorkspace();
  const view = shownView.get();
  return () => isSameWorkspace() && shownView.get() === view;
}

/** Whoever is led to another view stays there, also when a later role would let them back. */
export function followRedirects(): () => void {
  const redirect = derive([navigation, shownView, appDataHydrated], ({ activeTab }, shown, isOpen) =>
    isOpen && shown !== activeTab ? shown : null,
  );
  return onChange(redirect, (activeTab) => activeTab && patchStore(navigation, { activeTab }));
}

/** A narrow window has no room for the whole sidebar, whatever its person chose for wider ones. */
export const sidebar = derive([navigation, viewportTier], ({ navCollapsed }, tier) => {
  const isCramped = isCompactTier(tier);
  return { isPinned: !navCollapsed && !isCramped, canPin: !isCramped };
});
