/*
 * Pins down how a stored prompt library of either shape becomes usable prompts, and how one of
 * them is then picked. Most cases push raw records through the loader and compare compact one-line
 * summaries or ids, so a change in id, catch-all flag, segments or text shows up at once. The rest
 * take those prompts further: toggling segments, sorting, and choosing by star or by the job's
 * segment. The last test ties the placeholder tokens to the default prompt's text.
 */
import { describe, expect, test } from "vitest";
import type { PromptPreset } from "../records/prompts";
import { defaultResumePrompt } from "./defaultPrompt";
import {
  loadPromptPresets,
  normalizePromptPreset,
  promptForSegment,
  promptPlaceholders,
  promptSelectionFor,
  resolveWorkspacePromptPresetId,
  segmentsTakenByOtherPrompts,
  sortPromptPresets,
  togglePromptSegment,
} from "./prompts";

/** One line for each prompt: its id, "*" for a catch-all, its segments and the beginning of its text. */
function summary(prompts: PromptPreset[]): string[] {
  return prompts.map(({ id, isCatchAll, segments, text }) => {
    // The default text is long, so a marker stands in for it and the expected rows stay readable.
    const shownText = text === defaultResumePrompt ? "(default)" : text;
    return [id, isCatchAll ? "*" : segments.join("+"), shownText].join(" ");
  });
}

describe("reading a stored prompt library", () => {
  // "SRE" and "site reliability" are both names of DevOps and "magic" lands in Other, while the
  // blank and the number are dropped. That gives DevOps+DevOps+Other: reading does not remove
  // duplicates.
  const list = [
    { id: "a", title: "Backend", text: " A ", segments: ["backend"] },
    { id: "b", title: "Ops", text: "B", segments: ["SRE", "site reliability", " ", "magic", 4] },
  ];

  // Columns are the stored value, the old single prompt, the profile ids and the expected
  // summaries. With one profile the first prompt keeps its id "a"; with two it needs an id for
  // each. In the last row "a" already has an owner, so nothing is expanded: p1 gets a catch-all
  // copied from "a" with trimmed text, and p2, owning nothing, gets the default.
  test.each<[string, unknown, string, string[], string[]]>([
    ["nothing stored", undefined, " ", [], ["preset-primary * (default)"]],
    ["only the old single prompt", [], " Old ", ["p1"], ["preset-primary * Old"]],
    [
      "the built-in prompt emptied",
      [{ id: "preset-primary", text: " ", segments: ["QA"], isCatchAll: false }],
      "Old",
      [],
      ["preset-primary * (default)"],
    ],
    ["the older list, one profile", list, "", [" p1 ", "p1", ""], ["a * A", "b__p1 DevOps+DevOps+Other B"]],
    [
      "the older list, two profiles",
      list,
      "",
      ["p1", "p2"],
      [
        "preset-catchall-p1 * A",
        "b__p1 DevOps+DevOps+Other B",
        "preset-catchall-p2 * A",
        "b__p2 DevOps+DevOps+Other B",
      ],
    ],
    [
      "profiles without a catch-all",
      [{ ...list[0], profileId: "p1" }],
      "",
      ["p1", "p2"],
      ["a Backend  A ", "a-catchall-p1 * A", "preset-catchall-p2 * (default)"],
    ],
  ])("%s", (_name, stored, legacyText, profileIds, expected) => {
    expect(summary(loadPromptPresets(stored, legacyText, profileIds))).toEqual(expected);
  });

  test("a prompt whose text was not sent says so", () => {
    // The strict comparison also counts keys that are present but undefined, so textLoaded must
    // survive as false and no stray key may appear.
    expect(
      normalizePromptPreset({ id: "", textLoaded: false, profileId: " p1 " }, () => "new"),
    ).toStrictEqual({
      id: "new",
      title: "Prompt",
      text: "",
      textLoaded: false,
      profileId: "p1",
      segments: [],
      isCatchAll: false,
    });
  });
});

describe("segments", () => {
  // No profile ids are passed, so the library comes back without added catch-alls.
  const prompts = loadPromptPresets(
    [
      { id: "all", title: "", profileId: "p1", isCatchAll: true },
      { id: "x", title: "X", profileId: "p1", segments: ["Backend"] },
      { id: "b", title: "B", profileId: "p1", segments: ["QA / Testing"] },
    ],
    "",
  );
  const segmentsOf = (list: PromptPreset[], id: string) => list.find((prompt) => prompt.id === id)?.segments;

  test("are switched by any of their names, never on a catch-all", () => {
    // "qa" is resolved to "QA / Testing" before it is added; "backend" matches a segment that x
    // already holds, so the same call removes it.
    expect(segmentsOf(togglePromptSegment(prompts, "x", "qa"), "x")).toEqual(["Backend", "QA / Testing"]);
    expect(segmentsOf(togglePromptSegment(prompts, "x", "backend"), "x")).toEqual([]);
    expect(segmentsOf(togglePromptSegment(prompts, "all", "qa"), "all")).toEqual([]);
    // A blank segment must hand back the very same array, not an equal copy, hence toBe.
    expect(togglePromptSegment(prompts, "x", " ")).toBe(prompts);
  });

  test("belong to one prompt of a profile", () => {
    // x's own Backend is left out because x is the selected prompt, and the padded profile id is
    // trimmed before comparing.
    expect([...segmentsTakenByOtherPrompts(prompts, " p1 ", "x")]).toEqual(["QA / Testing"]);
  });

  test("catch-alls are listed first, the others by title", () => {
    expect(sortPromptPresets(prompts).map(({ id }) => id)).toEqual(["all", "b", "x"]);
  });
});

describe("which prompt a run uses", () => {
  // Only p1 has a star of its own; p2 has to fall back to the workspace's "all".
  const starred = { promptId: "all", promptIdByProfileId: { p1: "own" } };

  // A named prompt counts only in manual mode, where it beats both stars; the batch row ignores
  // it.
  test.each([
    ["p1", {}, { promptSelectionMode: "auto" }],
    ["p1", { mode: "batch", manualPresetId: "x" }, { promptSelectionMode: "auto" }],
    ["p1", { mode: "manual", manualPresetId: "x" }, { promptSelectionMode: "manual", manualPresetId: "x" }],
    ["p1", { mode: "manual" }, { promptSelectionMode: "manual", manualPresetId: "own" }],
    ["p2", { mode: "manual" }, { promptSelectionMode: "manual", manualPresetId: "all" }],
  ])("for %s, %j", (profileId, run, expected) => {
    expect(promptSelectionFor(profileId, run, starred)).toEqual(expected);
  });

  test("automatic runs go by the job's segment", () => {
    const prompts = loadPromptPresets(
      [
        { id: "all", profileId: "p1", isCatchAll: true },
        { id: "ops", profileId: "p1", segments: ["DevOps"] },
        { id: "other", profileId: "p2", segments: ["Backend"] },
      ],
      "",
    );
    // "sre" reaches ops through DevOps. Backend is claimed only by p2's prompt, which p1 is not
    // offered, so p1 falls back to its catch-all, as it does without a segment.
    const chosen = ["sre", "Backend", "", undefined].map(
      (segment) => promptForSegment(prompts, "p1", segment)?.id,
    );
    expect(chosen).toEqual(["ops", "all", "all", "all"]);
  });
});

// The id with the shared prefix is in the list and still resolves to "a", since a shared prompt
// cannot be the workspace's star. An empty list yields the built-in id whatever was stored.
test.each([
  [" b ", "b"],
  ["gone", "a"],
  ["shared-prompt:1", "a"],
  [null, "a"],
])("the stored prompt %j resolves to %s", (storedId, expected) => {
  const prompts = [{ id: "a" }, { id: "b" }, { id: "shared-prompt:1" }];
  expect(resolveWorkspacePromptPresetId(storedId, prompts)).toBe(expected);
  expect(resolveWorkspacePromptPresetId(storedId, [])).toBe("preset-primary");
});

test("the default prompt has a place for every candidate fact and for the posting", () => {
  // A token counts only when it has a line to itself, with a line break on both sides. Skills is
  // the one placeholder the default prompt does without.
  const missing = promptPlaceholders.filter(({ token }) => !defaultResumePrompt.includes(`\n${token}\n`));
  expect(missing.map(({ label }) => label)).toEqual(["Skills"]);
});
