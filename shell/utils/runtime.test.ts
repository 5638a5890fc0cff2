import { join } from "node:path";
import { expect, it } from "vitest";
import { assetPath, isDevelopmentMode } from "./runtime";

it.each([
  ["win32", false, join("/app", "assets", "icon.ico")],
  ["linux", false, join("/app", "assets", "icon.png")],
  ["darwin", true, join("/resources", "icon.png")],
] as const)("finds the icon that %s can read", (platform, installed, path) => {
  expect(assetPath("icon.ico", { installed, appDir: "/app", resourcesDir: "/resources", platform })).toBe(
    path,
  );
});

it.each([
  [false, {}, false],
  [false, { KESTROVA_PAGE_URL: "http://127.0.0.1:5173" }, true],
  [false, { NODE_ENV: "development" }, true],
  [true, { KESTROVA_PAGE_URL: "http://127.0.0.1:5173", NODE_ENV: "development" }, false],
])("installed %s with %o: development %s", (isPackaged, environment, expected) => {
  expect(isDevelopmentMode({ isPackaged }, environment as NodeJS.ProcessEnv)).toBe(expected);
});
