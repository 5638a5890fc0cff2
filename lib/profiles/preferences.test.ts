/*
 * Checks which prompt and which export layout a profile ends up with when the wanted one is
 * another profile's, is a surplus catch-all or was never stored.
 */
import { expect, test } from "vitest";
import type { PromptPreset } from "../records/prompts";
import { exportPresetForProfile, resolveActivePromptPresetId } from "./preferences";

const prompt = (id: string, profileId?: string, isCatchAll = false): PromptPreset => ({
  id,
  title: id,
  text: "",
  segments: [],
  isCatchAll,
  profileId,
});
const prompts = [
  prompt("shared"),
  prompt("annBackend", "ann"),
  prompt("annAny", "ann", true),
  prompt("annSpare", "ann", true),
];

// The second catch-all, annSpare, is not offered, so wanting it yields annAny. Bob owns no prompts
// and falls back to the shared one, while a blank profile id is offered nothing.
test.each([
  ["ann", "annBackend", "annBackend"],
  ["ann", "shared", "annAny"],
  ["ann", "annSpare", "annAny"],
  ["bob", "annBackend", "shared"],
  [" ", "shared", null],
])("the profile %j that wants %s gets the prompt %s", (profileId, wanted, id) => {
  expect(resolveActivePromptPresetId(profileId, wanted, prompts)).toBe(id);
});

test("a profile without a layout of its own keeps the one in use", () => {
  expect(exportPresetForProfile({ ann: "summit" }, " ann ", "harbor")).toBe("summit");
  expect(exportPresetForProfile({ ann: "summit" }, "bob", "harbor")).toBe("harbor");
  expect(exportPresetForProfile({}, "")).toBe("default");
});
