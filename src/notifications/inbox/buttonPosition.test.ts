/*
 * Pins the default corner and the limits of the button: 1000 - 48 - 24 gives 928, and the 76 kept
 * free on mobile takes 628 to 552.
 */
import { expect, it } from "vitest";
import { clampFabPosition, defaultFabPosition } from "./buttonPosition";

const window = { width: 1000, height: 700, isMobile: false };

it("stays in the window, clear of the navigation at its foot", () => {
  expect(defaultFabPosition(window)).toEqual({ x: 928, y: 628 });
  expect(defaultFabPosition({ ...window, isMobile: true })).toEqual({ x: 928, y: 552 });
  expect(clampFabPosition({ x: 5000, y: -20 }, window)).toEqual({ x: 928, y: 24 });
  // The upper limit is 60 - 48 - 24 = -12 here, so the margin of 24 wins.
  expect(clampFabPosition({ x: 500, y: 300 }, { ...window, width: 60 })).toEqual({ x: 24, y: 300 });
});
