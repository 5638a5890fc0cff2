import { expect, test } from "vitest";
import { unifiedDiff } from "./unifiedDiff";

/** Each letter is a line. */
const text = (letters: string) => [...letters].join("\n");

test.each([
  ["a new file", "", "ab", "@@ -0,0 +1,2 @@|+a|+b"],
  ["a line at the top moves no other", "abcdef", "Xabcdef", "@@ -1,3 +1,4 @@|+X| a| b| c"],
  ["what stands between two changes stays", "abcd", "XbcY", "@@ -1,4 +1,4 @@|-a|+X| b| c|-d|+Y"],
  [
    "changes far apart are shown apart",
    "abcdefghij",
    "bcdefghijX",
    "@@ -1,4 +1,3 @@|-a| b| c| d|@@ -8,3 +7,4 @@| h| i| j|+X",
  ],
])("%s", (_name, before, after, diff) => {
  expect(unifiedDiff(text(before), text(after)).split("\n").join("|")).toBe(diff);
});

test("a removed comment that would pass for a header is left to the window", () => {
  expect(unifiedDiff("-- slow\nselect 1", "select 1")).toBe("");
});

test("files too long to be searched are compared from their ends", () => {
  const half = "line\n".repeat(20_000);
  expect(unifiedDiff(`${half}old\n${half}`, `${half}new\n${half}`)).toBe(
    "@@ -19998,7 +19998,7 @@\n line\n line\n line\n-old\n+new\n line\n line\n line",
  );
});
