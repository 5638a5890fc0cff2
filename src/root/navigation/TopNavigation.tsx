/*
 * Draws the bar across the top of the workspace, with the group's mark and the ways to change the
 * view. The row of buttons and the menu read the same two stores and pass a choice to
 * `switchTabWithFly`, so neither holds a selection of its own. Both are rendered; CSS hides the
 * row below the `lg` breakpoint and the menu from there on.
 */
import { classNames, SelectMenu, useStore } from "#kit";
import type { WorkspaceView } from "#lib/records/settings";
import { GroupMark } from "./GroupMark";
import { shownView, shownViews } from "./navigation";
import { switchTabWithFly } from "./switchView";
import { ViewMark } from "./ViewMark";

/** The views in a row; a narrow window offers them as a choice instead. */
export function TopNavigation() {
  const views = useStore(shownViews);
  // What the role allows, not what was asked for: when `application_support` asks for interviews,
  // Profiles is the entry marked as current.
  const active = useStore(shownView);
  return (
    <div className="flex h-15 shrink-0 items-center gap-6 border-line border-b px-5.5">
      <GroupMark />
      <nav aria-label="Main navigation" className="-m-1 flex min-w-0 gap-1 overflow-x-auto p-1 max-lg:hidden">
        {views.map(({ id, label, icon: Icon }) => (
          <button
            key={id}
            type="button"
            aria-current={id === active ? "page" : undefined}
            onClick={() => switchTabWithFly(id)}
            className={classNames(
              "flex h-control shrink-0 items-center gap-2 rounded-m px-3 font-[520]",
              id === active
                ? "bg-accent-soft font-semibold text-accent-strong"
                : "text-muted hover:bg-surface hover:text-text",
            )}
          >
            {/* All seven fit beside the group without their icons. */}
            <Icon className="max-xl:hidden" />
            {label}
            <ViewMark view={id} />
          </button>
        ))}
      </nav>

      <SelectMenu
        ariaLabel="Choose workspace view"
        className="ml-auto w-44 lg:hidden"
        value={active}
        options={views.map(({ id, label }) => ({ value: id, label }))}
        onChange={(view) => switchTabWithFly(view as WorkspaceView)}
      />
    </div>
  );
}
