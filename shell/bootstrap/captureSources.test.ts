/*
 * Runs the choice of a capture source on plain objects that stand in for Electron's sources and
 * displays. One shared set of fixtures goes through ordering, labelling, finding the last source
 * again and suggesting one; the parsing of the remembered text is checked on its own.
 */
import { describe, expect, it } from "vitest";
import {
  displayOrdinalLabel,
  resolveSavedDesktopVideoSource,
  sortScreensByGeometry,
  suggestedScreenSourceId,
} from "./captureSources";
import { parseDisplayCaptureHint } from "./rememberedSource";

const screen = (id: string, display_id: string) => ({ id: `screen:${id}`, display_id });
const editor = { id: "window:7:0", display_id: "" };
const sources = [screen("a", "10"), editor, screen("b", "20"), screen("c", "30"), screen("lost", "")];
/**
 * By row and then from the left these stand 20, 10, 30, an order that neither this list nor
 * `sources` has, so an unsorted result fails.
 */
const displays = [
  { id: 30, bounds: { x: 0, y: 1080 } },
  { id: 10, bounds: { x: 1920, y: 0 } },
  { id: 20, bounds: { x: 0, y: 0 } },
];
const nothing = { sourceId: "", displayId: "" };

it("lists the screens as their displays stand: by row, then from the left", () => {
  expect(sortScreensByGeometry(sources, displays).map(({ id }) => id)).toEqual([
    "screen:b",
    "screen:a",
    "screen:c",
    "screen:lost",
  ]);
  // A window counts as having no display, and "lost" matches none, so both get an empty label.
  expect(sources.map((source) => displayOrdinalLabel(source, displays))).toEqual([
    "Display 2",
    "",
    "Display 1",
    "Display 3",
    "",
  ]);
});

describe("the source captured last", () => {
  it.each([
    ["is found by its id", { sourceId: editor.id, displayId: "" }, editor.id],
    ["is found by its display once the id changed", { sourceId: "screen:old", displayId: "30" }, "screen:c"],
    ["is gone with its window", { sourceId: "window:closed", displayId: "" }, undefined],
    ["was never chosen", nothing, undefined],
  ])("%s", (_case, remembered, expected) => {
    expect(resolveSavedDesktopVideoSource(sources, remembered)?.id).toBe(expected);
  });

  // `lastScreenSourceId` counts only where `sourceId` is absent: an empty `sourceId` still wins
  // over it. A display id that is a number reads as empty.
  it.each([
    ['{"sourceId":" screen:a ","displayId":"10"}', { sourceId: "screen:a", displayId: "10" }],
    ['{"lastScreenSourceId":"screen:a"}', { sourceId: "screen:a", displayId: "" }],
    ['{"sourceId":"","lastScreenSourceId":"screen:a","displayId":7}', nothing],
    ["[]", nothing],
  ])("is read from %s", (text, expected) => {
    expect(parseDisplayCaptureHint(text)).toEqual(expected);
  });
});

// No screen has display 99, so those rows fall through to the remembered display, then the
// remembered id, then the first screen by geometry. The last row stays empty although its window
// is on offer, because the search ends early without screens.
it.each([
  ["the screen that shows the window", sources, 10, { sourceId: editor.id, displayId: "30" }, "screen:a"],
  ["the screen of the remembered display", sources, 99, { sourceId: editor.id, displayId: "30" }, "screen:c"],
  ["the remembered window", sources, 99, { sourceId: editor.id, displayId: "" }, editor.id],
  ["the first screen", sources, 99, nothing, "screen:b"],
  ["nothing without a screen", [editor], 10, { sourceId: editor.id, displayId: "" }, ""],
])("suggests %s", (_case, offered, target, remembered, expected) => {
  expect(suggestedScreenSourceId(offered, displays, { id: target }, remembered)).toBe(expected);
});
