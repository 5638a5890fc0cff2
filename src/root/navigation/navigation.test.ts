import { expect, test } from "vitest";
import type { GroupRole } from "../../lib/records/groups";
import type { WorkspaceView } from "../../lib/records/settings";
import { accessOfRole } from "../session/access";
import { slideDirection } from "./switchView";
import { availableViews, resolveView, views } from "./views";

const builtViews = views.map((view) => ({ ...view, component: () => null }));

test.each<[GroupRole | "intern", string]>([
  ["owner", "profiles jobs interviews projects chat copilot analytics"],
  ["job_search_specialist", "jobs chat analytics"],
  ["application_support", "profiles jobs chat analytics"],
  ["intern", "profiles jobs chat analytics"],
])("%s sees %s", (role, shown) => {
  expect(
    availableViews(accessOfRole(role), builtViews)
      .map(({ id }) => id)
      .join(" "),
  ).toBe(shown);
});

test.each<[GroupRole, WorkspaceView, WorkspaceView]>([
  ["owner", "interviews", "interviews"],
  ["application_support", "interviews", "profiles"],
  ["job_search_specialist", "interviews", "jobs"],
  ["job_search_specialist", "profiles", "jobs"],
  ["application_support", "copilot", "jobs"],
])("%s who asks for %s gets %s", (role, wanted, shown) => {
  expect(resolveView(wanted, accessOfRole(role), false, builtViews)).toBe(shown);
});

test("a view that is not there yet is never shown", () => {
  const onlyAnalytics = views.map((view) => ({
    ...view,
    component: view.id === "analytics" ? () => null : undefined,
  }));
  expect(resolveView("jobs", accessOfRole("owner"), false, onlyAnalytics)).toBe("analytics");
  expect(resolveView("jobs", accessOfRole("owner"), false, [])).toBeNull();
});

test("a chat that a notification led to waits for its group", () => {
  const noGroup = accessOfRole(undefined, { hasGroup: false });
  expect(resolveView("chat", noGroup, true, builtViews)).toBe("chat");
  expect(resolveView("chat", noGroup, false, builtViews)).toBe("jobs");
});

test.each([
  ["jobs", "interviews", "left", false, "up"],
  ["interviews", "jobs", "left", false, "down"],
  ["jobs", "interviews", "top", false, "left"],
  ["interviews", "jobs", "left", true, "right"],
] as const)("from %s to %s, layout %s, phone %s, slides %s", (from, to, navLayout, isMobile, direction) => {
  expect(slideDirection(from, to, { navLayout, isMobile })).toBe(direction);
});
