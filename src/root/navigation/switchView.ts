/*
 * Changes the view or the theme inside a browser view transition, and at once where there is none.
 * Attributes and custom properties on the root element describe the animation, so they are set
 * before it starts and the attributes are removed when it ends. The change itself is a store
 * patch, made while the transition runs.
 */
import { flushSync } from "react-dom";
import { clearBodyDragStyles } from "#client/ui/pointerState";
import type { NavLayout, WorkspaceView } from "#lib/records/settings";
import { patchStore } from "#lib/store";
import { isMobileTier, viewportTier } from "../../kit/viewport";
import { outside } from "../outside";
import { appearance, resolvedThemeMode, setAppearanceMode } from "./appearance";
import { navigation, shownView } from "./navigation";
import { views } from "./views";

type SlideDirection = "up" | "down" | "left" | "right";

/** Views lie in the order of the navigation: one above the other beside the sidebar, side by side under the top bar. */
export function slideDirection(
  from: WorkspaceView,
  to: WorkspaceView,
  { navLayout, isMobile }: { navLayout: NavLayout; isMobile: boolean },
): SlideDirection {
  const place = (view: WorkspaceView) => views.findIndex(({ id }) => id === view);
  // Projects is at 3 and profiles at 0, so going from one to the other is backward: "down", or
  // "right" under the top bar.
  const isForward = place(to) >= place(from);
  if (isMobile || navLayout === "top") return isForward ? "left" : "right";
  return isForward ? "up" : "down";
}

function animate(change: () => void, finish: () => void): void {
  // The browser captures the new state once the callback is done, so React has to render within
  // it; `flushSync` forces that.
  const { ready, finished } = document.startViewTransition(() => flushSync(change));
  // Whoever presses again at once cuts it short.
  ready.catch(() => {});
  // Passed twice so that the clean-up also runs when the transition fails.
  finished.then(finish, finish);
}

const LONGEST_SLIDE_MS = 700;

/** Shows another view; where the web view can, it slides in. */
export function switchTabWithFly(view: WorkspaceView): void {
  const from = shownView.get();
  const show = () => patchStore(navigation, { activeTab: view });
  if (view === from) return;
  if (!globalThis.document?.startViewTransition) {
    show();
    return;
  }
  clearBodyDragStyles();
  const { dataset } = document.documentElement;
  const { navLayout } = navigation.get();
  const direction = slideDirection(from, view, { navLayout, isMobile: isMobileTier(viewportTier.get()) });
  dataset.tabSlide = direction;
  // Runs at the end of the transition or after 700 ms, so the attribute that holds back repainting
  // cannot linger. If "up" ends after "down" has begun, the attribute stays for "down".
  const finish = () => {
    cancelFinish();
    if (dataset.tabSlide === direction) delete dataset.tabSlide;
  };
  const cancelFinish = outside.after(LONGEST_SLIDE_MS, finish);
  animate(show, finish);
}

/** Between light and dark; the new one spreads from the button. */
export function toggleThemeMode(button?: HTMLElement | null): void {
  const { mode } = appearance.get();
  // "system" is resolved first: on a dark system the first press stores "light", and the system is
  // no longer followed.
  const current = mode === "system" ? resolvedThemeMode.get() : mode;
  const change = () => setAppearanceMode(current === "dark" ? "light" : "dark");
  if (!button || !document.startViewTransition) {
    change();
    return;
  }
  const root = document.documentElement;
  const { left, top, width, height } = button.getBoundingClientRect();
  root.style.setProperty("--toggle-x", `${left + width / 2}px`);
  root.style.setProperty("--toggle-y", `${top + height / 2}px`);
  // The longer side of the window: 1200 by 800 gives 1200px.
  root.style.setProperty("--toggle-radius", `${Math.max(window.innerWidth, window.innerHeight)}px`);
  root.dataset.themeToggle = "spray";
  animate(change, () => void delete root.dataset.themeToggle);
}
