/*
 * Checks the pure functions behind several kit components with plain numbers, maps and lists, so
 * nothing is rendered. The two placement functions get rectangles measured from the window's top
 * left corner and give back coordinates. The overlay cases build their maps through `withOverlay`
 * itself, so they test it together with `topOverlay`. The rest covers how choices and typed page
 * numbers are settled.
 */
import { describe, expect, it } from "vitest";
import { toggleRegion } from "./forms/JobLocationRegionSelect";
import { placeHoverCard } from "./hoverCard/HoverCard";
import { type OverlayEntries, topOverlay, withOverlay } from "./overlays/overlayEntries";
import { placeOptionPanel } from "./selects/optionPanel";
import { settledProfileIds } from "./selects/ProfilePickerSelect";
import { typedPage } from "./table/PageNumberControl";

const WINDOW = { width: 1000, height: 800 };
const triggerAt = (top: number, left = 100) => ({ top, bottom: top + 36, left, width: 200 });

describe("an option panel", () => {
  // The rows imply a gap of 6 to the trigger and 8 to the window's edge. Below a trigger at 100
  // that gives 100 + 36 + 6 = 142, above one at 700 it gives 700 - 6 - 200 = 494. Forced down
  // there, the panel is pushed up to 800 - 8 - 200 = 592 and covers the trigger.
  it.each([
    ["opens below where it fits", triggerAt(100), 200, {}, { top: 142, left: 100, width: 200 }],
    ["opens above near the lower edge", triggerAt(700), 200, {}, { top: 494, opensUp: true }],
    ["stays in the window when told to open down", triggerAt(700), 200, { direction: "down" }, { top: 592 }],
    ["opens down when there is no room above", triggerAt(100), 200, { direction: "up" }, { top: 142 }],
    ["never leaves at the top", triggerAt(500), 600, {}, { top: 8, opensUp: true }],
    ["never leaves at the right", triggerAt(0, 900), 200, { minWidth: 360 }, { left: 632, width: 360 }],
  ] as const)("%s", (_what, trigger, height, options, place) => {
    expect(placeOptionPanel(trigger, WINDOW, height, options)).toMatchObject(place);
  });
});

describe("a hover card", () => {
  // `x` is the middle of the element: 450 + 100 / 2 = 500. In the second row the middle would be
  // 50, so it moves to 264 / 2 + 10 = 142, which keeps the left half of the card in the window.
  it.each([
    [150, 450, { x: 500, y: 170, showAbove: false }],
    [300, 0, { x: 142, y: 290, showAbove: true }],
  ])("beside an element %i pixels from the top", (top, left, position) => {
    expect(
      placeHoverCard({ top, bottom: top + 10, left, width: 100 }, { width: 1000, height: 800 }, 264),
    ).toEqual(position);
  });
});

describe("the blocking overlay", () => {
  const entry = (title: string, priority?: number) => ({ title, priority });
  const held = (...entries: [string, number?][]): OverlayEntries =>
    entries.reduce<OverlayEntries>(
      (all, [id, priority]) => withOverlay(all, id, entry(id, priority)),
      new Map(),
    );

  it("shows the most urgent entry, and among equals the first by name", () => {
    expect(topOverlay(held(["save", 25], ["startup", 200]))?.title).toBe("startup");
    // "b" goes in before "a", so the order of insertion cannot decide. A missing priority outranks
    // -1.
    expect(topOverlay(held(["b"], ["a"], ["late", -1]))?.title).toBe("a");
    expect(topOverlay(held())).toBeUndefined();
  });

  it("changes only for what can be seen", () => {
    const connection = { serverUrl: "http://a", retryBusy: false, onApplyAndRetry: () => {} };
    const before = withOverlay(new Map(), "lost", { title: "Lost", connection });
    const newAction = { ...connection, onApplyAndRetry: () => {} };
    // `toBe` asks for the very same map, since React skips a state update that returns the state
    // it has. A new callback cannot be seen, and "loading" is what the panel assumes without a
    // `kind`.
    expect(withOverlay(before, "lost", { title: "Lost", kind: "loading", connection: newAction })).toBe(
      before,
    );
    expect(
      withOverlay(before, "lost", { title: "Lost", connection: { ...connection, retryBusy: true } }),
    ).not.toBe(before);
    expect(withOverlay(before, "other", null)).toBe(before);
    expect(withOverlay(before, "lost", null).size).toBe(0);
  });
});

it("keeps a region chosen unless none is allowed", () => {
  expect(toggleRegion(["US"], "EU")).toEqual(["US", "EU"]);
  // Taking away the last region falls back to "US", unless the third argument allows an empty
  // choice.
  expect(toggleRegion(["EU"], "EU")).toEqual(["US"]);
  expect(toggleRegion(["EU"], "EU", true)).toEqual([]);
});

it("keeps one selectable profile chosen", () => {
  // "gone" cannot be selected and drops out; of the two left, the first chosen one wins, not the
  // first selectable one.
  expect(settledProfileIds(["a", "b"], ["gone", "b", "a"], false)).toEqual(["b"]);
  expect(settledProfileIds(["a", "b"], ["gone"], false)).toEqual(["a"]);
  expect(settledProfileIds(["a", "b"], ["gone"], true)).toEqual([]);
  expect(settledProfileIds([], ["gone"], false)).toEqual([]);
});

// Numbers are held between 1 and the page count, and 1 wins even when there are no pages. Text
// that is no number gives null.
it.each([
  ["5", 0, 1],
  ["0", 12, 1],
  [" 999 ", 12, 12],
  ["four", 12, null],
])('reads the page "%s" of %i as %s', (text, pages, page) => {
  expect(typedPage(text, pages)).toBe(page);
});
