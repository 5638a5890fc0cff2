import { classNames, useStore } from "#kit";
import { shownView, shownViews } from "./navigation";
import { switchTabWithFly } from "./switchView";
import { ViewMark } from "./ViewMark";

/** The views at the foot of a window as narrow as a phone. */
export function MobileBottomNav() {
  const views = useStore(shownViews);
  const activeId = useStore(shownView);
  return (
    <nav
      aria-label="Main navigation"
      className="app-mobile-bottom-nav flex shrink-0 border-line border-t bg-window"
    >
      {views.map(({ id, label, icon: Icon }) => (
        <button
          key={id}
          type="button"
          data-tooltip={label}
          aria-current={id === activeId ? "page" : undefined}
          onClick={() => switchTabWithFly(id)}
          className={classNames(
            "relative flex h-14 min-w-0 flex-1 flex-col items-center justify-center gap-0.5 text-xs",
            id === activeId ? "is-active text-accent-strong" : "text-muted",
          )}
        >
          <Icon />
          <span className="max-w-full truncate px-1">{label}</span>
          <ViewMark view={id} className="absolute top-1.5 left-1/2 ml-2" />
        </button>
      ))}
    </nav>
  );
}
