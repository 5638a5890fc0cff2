import { mkdirSync } from "node:fs";
import { afterAll, afterEach, beforeAll } from "vitest";
import { type Application, type ApplicationOptions, startApplication } from "./application";

/** One application for the tests of a file. A test that fails leaves a picture of the window in `screens/failed`. */
export function shareApplication(options?: ApplicationOptions): { current: Application } {
  const shared = {} as { current: Application };
  beforeAll(async () => {
    shared.current = await startApplication(options);
  });
  afterEach(async ({ task }) => {
    if (task.result?.state !== "fail" || !shared.current) return;
    mkdirSync("screens/failed", { recursive: true });
    const path = `screens/failed/${task.name.replace(/\W+/g, "-")}.png` as const;
    await shared.current.page.screenshot({ path }).catch(() => {});
  });
  afterAll(() => shared.current?.stop());
  return shared;
}
