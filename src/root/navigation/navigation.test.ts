/*
 * Checks the rules of navigation as pure functions: which views a role sees, where a refused view
 * leads, and which way a slide goes. Access comes from `accessOfRole`, so a change to the roles'
 * rights can fail these tables too.
 */
import { expect, test } from "vitest";
import type { GroupRole } from "#lib/records/groups";
import type { WorkspaceView } from "#lib/records/settings";
import { accessOfRole } from "../session/access";
import { slideDirection } from "./switchView";
import { availableViews, resolveView } from "./views";

// Order counts as well, since the ids are joined as `availableViews` returns them.
test.each<[GroupRole | "intern", string]>([
  ["owner", "profiles jobs interviews projects chat copilot analytics"],
  ["job_search_specialist", "jobs chat analytics"],
  ["application_support", "profiles jobs chat analytics"],
  ["intern", "profiles jobs chat analytics"],
])("%s sees %s", (role, shown) => {
  expect(
    availableViews(accessOfRole(role))
      .map(({ id }) => id)
      .join(" "),
  ).toBe(shown);
});

// A specialist who asks for interviews gets jobs because profiles, the view named in `instead`, is
// closed to them too. Co-pilot names no `instead`, so it leads straight to jobs.
test.each<[GroupRole, WorkspaceView, WorkspaceView]>([
  ["owner", "interviews", "interviews"],
  ["application_support", "interviews", "profiles"],
  ["job_search_specialist", "interviews", "jobs"],
  ["job_search_specialist", "profiles", "jobs"],
  ["application_support", "copilot", "jobs"],
])("%s who asks for %s gets %s", (role, wanted, shown) => {
  expect(resolveView(wanted, accessOfRole(role), false)).toBe(shown);
});

test("a chat that a notification led to waits for its group", () => {
  const noGroup = accessOfRole(undefined, { hasGroup: false });
  expect(resolveView("chat", noGroup, true)).toBe("chat");
  expect(resolveView("chat", noGroup, false)).toBe("jobs");
});

// The last row has the "left" layout, yet slides sideways: a phone overrides the layout.
test.each([
  ["jobs", "interviews", "left", false, "up"],
  ["interviews", "jobs", "left", false, "down"],
  ["jobs", "interviews", "top", false, "left"],
  ["interviews", "jobs", "left", true, "right"],
] as const)("from %s to %s, layout %s, phone %s, slides %s", (from, to, navLayout, isMobile, direction) => {
  expect(slideDirection(from, to, { navLayout, isMobile })).toBe(direction);
});
