import { existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it } from "vitest";
import {
  type AppliedUpdateDependencies,
  markPendingUpdateNotification,
  showPendingUpdateNotificationIfAny,
} from "./appliedUpdate";

const folder = mkdtempSync(join(tmpdir(), "kestrova-applied-"));
afterAll(() => rmSync(folder, { recursive: true }));

const app = { getPath: () => folder } as AppliedUpdateDependencies["app"];
const file = join(folder, "kestrova", "pending-update-notification.json");

/** The next start, on a system without notices. */
const start = (version: string) =>
  showPendingUpdateNotificationIfAny({
    app,
    version,
    Notification: { isSupported: () => false } as AppliedUpdateDependencies["Notification"],
  });

it("tells of the version that was installed last, once", () => {
  expect(start("2.0.0")).toBe("none");
  markPendingUpdateNotification(app, "1.9.0");
  markPendingUpdateNotification(app, " 2.0.0 ");
  markPendingUpdateNotification(app, " ");
  expect([start("2.0.0"), start("2.0.0")]).toEqual(["applied", "none"]);
});

it.each([
  ['{"version":" "}', "none"],
  ["{", "none"],
  ['{"version":"3.0.0"}', "failed"],
])("drops the note %s", (note, outcome) => {
  writeFileSync(file, note);
  expect(start("2.0.0")).toBe(outcome);
  expect(existsSync(file)).toBe(false);
});
