import { createStore, type Readable } from "#lib/store";
import { useStore } from "./useStore";

export type ViewportTier = "mobile" | "compact" | "tablet" | "wide";

/** The first that fits the window's width gives its tier; a wider one is "wide". */
export const VIEWPORT_QUERIES = [
  ["mobile", 639],
  ["compact", 1023],
  ["tablet", 1279],
] as const satisfies readonly [ViewportTier, number][];

function readTier(): ViewportTier {
  const matches = (width: number) => globalThis.window?.matchMedia(`(max-width: ${width}px)`).matches;
  return VIEWPORT_QUERIES.find(([, width]) => matches(width))?.[0] ?? "wide";
}

const tier = createStore<ViewportTier>(readTier());
export const viewportTier: Readable<ViewportTier> = tier;

export const isMobileTier = (of: ViewportTier) => of === "mobile";
export const isCompactTier = (of: ViewportTier) => of === "mobile" || of === "compact";

/** Follows the window's width, also on the document's root for the style sheets. Returns what ends it. */
export function followViewport(): () => void {
  if (!globalThis.window) return () => {};
  const read = () => {
    const now = readTier();
    Object.assign(document.documentElement.dataset, {
      viewport: now,
      viewportMobile: String(isMobileTier(now)),
      viewportCompact: String(isCompactTier(now)),
    });
    tier.set(now);
  };
  read();
  // The zoom changes the width too, and says so as a resize.
  window.addEventListener("resize", read);
  return () => window.removeEventListener("resize", read);
}

export function useViewportTier(): { isMobile: boolean; isCompact: boolean } {
  return useStore(viewportTier, (now) => ({ isMobile: isMobileTier(now), isCompact: isCompactTier(now) }));
}
