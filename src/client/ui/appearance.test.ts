/*
 * Runs the stored appearance, the light or dark decision and the answer overlay's opacity and
 * bounds through tables of good and damaged input. Storage is the in-memory test one, so the cases
 * share no state.
 */
import { expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
import {
  nextAnswerOverlayOpacity,
  normalizeWindowBounds,
  windowBoundsNearlyEqual,
} from "#lib/ui/answerOverlayStyle";
import { loadAppearanceSettings, resolveThemeMode, saveAppearanceSettings } from "./appearance";

test.each([
  ["nothing", {}, "dark", "cyan"],
  ["no JSON", "{", "dark", "cyan"],
  ["an unknown mode, a former theme", { mode: "dim", colorTheme: "forest" }, "dark", "green"],
  ["a former theme", { mode: "light", colorTheme: "win" }, "light", "win11"],
  ["no theme at all", { mode: "system", colorTheme: "constructor" }, "system", "cyan"],
])("the appearance read from %s", (_case, stored, mode, colorTheme) => {
  // The name "constructor" stands for a property that plain objects inherit: a lookup that
  // followed the prototype would find a function there instead of falling back to cyan.
  const storage = testStorage({ "kestrova.appearance.v2": stored });
  expect(loadAppearanceSettings(storage)).toEqual({ mode, colorTheme });
});

test("the system decides only when it is asked", () => {
  expect(resolveThemeMode("system", false)).toBe("light");
  expect(resolveThemeMode("dark", false)).toBe("dark");
  // Passes if nothing is thrown: a full storage must not break the choice of a theme.
  saveAppearanceSettings({ mode: "light", colorTheme: "rose" }, testStorage({}, { isFull: true }));
});

test.each([
  [1, 0.85],
  [0.85, 0.68],
  [0.6, 0.5],
  [0.35, 1],
  [0.05, 1],
  [1.7, 0.85],
])("the overlay's opacity steps from %d to %d", (opacity, next) => {
  expect(nextAnswerOverlayOpacity(opacity)).toBe(next);
});

test("the overlay's bounds are whole pixels, and a wobble is no move", () => {
  const bounds = { x: 10.5, y: -10.5, width: 300, height: 200 };
  // Halves round upwards, so 10.5 becomes 11 but -10.5 becomes -10.
  expect(normalizeWindowBounds(bounds)).toEqual({ x: 11, y: -10, width: 300, height: 200 });
  expect(normalizeWindowBounds({ ...bounds, width: "300" })).toBeNull();
  expect(normalizeWindowBounds({ ...bounds, x: Number.POSITIVE_INFINITY })).toBeNull();
  // A difference of 2 still counts as the same place, one of 3 does not.
  expect(windowBoundsNearlyEqual(bounds, { ...bounds, y: -12.5 })).toBe(true);
  expect(windowBoundsNearlyEqual(bounds, { ...bounds, y: -13.5 })).toBe(false);
});
