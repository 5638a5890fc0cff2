/*
 * Checks the texts and counts of the permission rows against the real role capabilities, without
 * rendering anything.
 */
import { expect, test } from "vitest";
import { NO_SHARE_PERMISSIONS, roleShareCapabilities } from "#lib/profiles/shares";
import { countSharePermissions, getShareRestrictionMessage } from "./permissionRows";

test("a permission that the role can't have says why", () => {
  expect(getShareRestrictionMessage("member", "canApply")).toBeUndefined();
  expect(getShareRestrictionMessage("member", "canEdit")).toBe(
    "Not available for Job Application Support members.",
  );
});

test("the count covers the toggles that are offered", () => {
  const support = roleShareCapabilities("application_support");
  const ownersOwn = roleShareCapabilities("owner");
  const viewing = { ...NO_SHARE_PERMISSIONS, canView: true };
  expect(countSharePermissions(viewing, support)).toEqual({ enabled: 1, allowed: 3 });
  // There are eight rows, and an interview permission hides two of them, so with one turned on six
  // is the most that can be offered.
  expect(countSharePermissions(ownersOwn, ownersOwn)).toEqual({ enabled: 6, allowed: 6 });
});
