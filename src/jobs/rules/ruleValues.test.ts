/*
 * Checks which labels ruleChoices offers for two fields, and in what order.
 */
import { expect, test } from "vitest";
import { ruleChoices } from "./ruleValues";

test.each([
  ["applied", ["Applied", "Not applied", "Not set"]],
  ["exportFormat", ["PDF", "DOCX"]],
] as const)("a rule on %s offers its values in order, and no choice for all", (field, labels) => {
  // Neither field draws on the suggestions, so empty lists will do.
  const choices = ruleChoices({ field, match: "equals" }, { tags: [], techStack: [], orgMembers: [] });
  expect(choices?.options.map(({ label }) => label)).toEqual(labels);
});
