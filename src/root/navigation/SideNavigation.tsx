import { PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { useState } from "react";
import { classNames, IconButton, useStore } from "#kit";
import { GroupMark } from "./GroupMark";
import { setNavCollapsed, shownView, shownViews, sidebar } from "./navigation";
import { switchTabWithFly } from "./switchView";
import { ViewMark } from "./ViewMark";

const OPEN_WIDTH = 220;
const COLLAPSED_WIDTH = 60;

/** The views in a column. Collapsed, it shows their signs alone and opens over the content under the pointer. */
export function SideNavigation() {
  const { isPinned, canPin } = useStore(sidebar);
  const [isSidebarHovering, setIsSidebarHovering] = useState(false);
  /** While the content still moves aside for a bar that was opened by hovering, the bar stays above it. */
  const [isPinTransitioning, setIsPinTransitioning] = useState(false);
  const isSidebarCollapsed = !isPinned && !isSidebarHovering;
  const isSidebarOverlay = !isPinned && isSidebarHovering;

  const togglePin = () => {
    setIsPinTransitioning(isSidebarOverlay);
    if (isPinned) setIsSidebarHovering(false);
    setNavCollapsed(isPinned);
  };

  return (
    <div
      className={classNames("relative shrink-0", isPinned && "transition-[width] duration-300")}
      style={{ width: isPinned ? OPEN_WIDTH : COLLAPSED_WIDTH }}
      onTransitionEnd={({ propertyName, target, currentTarget }) => {
        if (propertyName === "width" && target === currentTarget) setIsPinTransitioning(false);
      }}
    >
      <nav
        aria-label="Main navigation"
        onPointerEnter={() => setIsSidebarHovering(!isPinned)}
        onPointerLeave={() => setIsSidebarHovering(false)}
        className={classNames(
          "absolute inset-y-0 left-0 flex flex-col gap-0.5 bg-window pt-1.5 pr-3 pb-4 pl-1",
          (isSidebarOverlay || isPinTransitioning) && "z-10 rounded-r-l shadow-float",
          isSidebarOverlay && "transition-[width] duration-300",
        )}
        style={{ width: isSidebarCollapsed ? COLLAPSED_WIDTH : OPEN_WIDTH }}
      >
        <div
          className={classNames(
            // Open or not, nothing below moves away from under the pointer.
            "relative mb-4 flex h-9.5 shrink-0 items-center pl-2",
            !isSidebarCollapsed && canPin && "has-focus-visible:pr-9 [nav:hover_&]:pr-9",
          )}
        >
          <GroupMark collapsed={isSidebarCollapsed} />
          {canPin && (
            <IconButton
              size="s"
              label={isPinned ? "Collapse sidebar" : "Pin sidebar open"}
              icon={isPinned ? <PanelLeftClose /> : <PanelLeftOpen />}
              onClick={togglePin}
              className={classNames(
                "absolute bg-window opacity-0 transition-opacity focus-visible:opacity-100 [nav:hover_&]:opacity-100",
                // Under the pointer the bar is open, so only the keyboard comes upon the button here.
                isSidebarCollapsed ? "pointer-events-none left-2" : "right-0",
              )}
            />
          )}
        </div>
        <ViewList isOpen={!isSidebarCollapsed} />
      </nav>
    </div>
  );
}

function ViewList({ isOpen }: { isOpen: boolean }) {
  const views = useStore(shownViews);
  const active = useStore(shownView);
  return views.map(({ id, label, icon: Icon }) => (
    <button
      key={id}
      type="button"
      aria-current={id === active ? "page" : undefined}
      data-tooltip={isOpen ? undefined : label}
      onClick={() => switchTabWithFly(id)}
      className={classNames(
        "relative flex h-9.5 shrink-0 items-center gap-3 rounded-m px-3 font-[520]",
        id === active
          ? "bg-accent-soft font-semibold text-accent-strong"
          : "text-muted hover:bg-surface hover:text-text",
      )}
    >
      <Icon />
      <span className={isOpen ? "truncate" : "sr-only"}>{label}</span>
      <ViewMark view={id} className={isOpen ? "ml-auto" : "absolute top-1 right-1"} />
    </button>
  ));
}
