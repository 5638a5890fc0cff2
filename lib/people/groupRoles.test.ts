import { describe, expect, test } from "vitest";
import {
  ACCESS_ACTIONS,
  type AccessAction,
  assignableGroupRole,
  groupRolePermissions,
  isGroupOwner,
  memberRoleLabel,
  normalizeGroupRole,
  roleAllows,
  roleCanUseTailorCredits,
  roleFeatureMatrix,
} from "./groupRoles";

test.each([
  [" Owner ", "owner"],
  ["Manager", "profile_manager"],
  ["MEMBER", "application_support"],
  ["job_search_specialist", "job_search_specialist"],
  ["", "application_support"],
  [undefined, "application_support"],
  [7, "application_support"],
  ["constructor", "application_support"],
])("the role text %j counts as %s", (text, role) => {
  expect(normalizeGroupRole(text)).toBe(role);
});

describe("what a role may do", () => {
  const letters: Record<AccessAction, string> = { read: "r", create: "c", update: "u", delete: "d" };

  test("the whole table", () => {
    const table = Object.keys(groupRolePermissions).map((role) => {
      const cells = roleFeatureMatrix(role).map(({ feature, actions }) => {
        const allowed = ACCESS_ACTIONS.filter((action) => actions[action]).map((action) => letters[action]);
        return `${feature} ${allowed.join("") || "-"}`;
      });
      return [role, cells.join(", ")];
    });
    expect(Object.fromEntries(table)).toEqual({
      owner:
        "profiles rcud, kestrova rcud, calendar rcud, copilot rcud, projects rcud, chat rcud, analytics r, groups rcud",
      profile_manager:
        "profiles rcud, kestrova rcud, calendar rcud, copilot rcud, projects rcud, chat rcu, analytics r, groups r",
      job_search_specialist:
        "profiles -, kestrova rcud, calendar -, copilot -, projects -, chat r, analytics r, groups r",
      application_support:
        "profiles r, kestrova rcu, calendar -, copilot -, projects -, chat r, analytics r, groups r",
    });
  });

  test("an area or action that does not exist is refused", () => {
    expect(roleAllows("owner", "billing" as "groups", "read")).toBe(false);
    expect(roleAllows("owner", "groups", "toString" as "read")).toBe(false);
  });

  test("the returned rights are a copy", () => {
    roleFeatureMatrix("member")[0].actions.delete = true;
    expect(roleAllows("member", "profiles", "delete")).toBe(false);
  });

  test("only job search specialists have no tailor credits", () => {
    expect(["unknown", "job_search_specialist", "owner"].map(roleCanUseTailorCredits)).toEqual([
      true,
      false,
      true,
    ]);
  });
});

test("the group's manager is its owner, whatever the role says", () => {
  expect(memberRoleLabel("application_support", " c1 ", "c1")).toBe("Group Owner");
  expect(memberRoleLabel("application_support", "", "")).toBe("Job Application Support");
  expect(isGroupOwner("profile_manager", { clientId: "c1", managerClientId: "c1 " })).toBe(true);
  expect(isGroupOwner("owner")).toBe(true);
  expect(["owner", "manager"].map(assignableGroupRole)).toEqual(["application_support", "profile_manager"]);
});
