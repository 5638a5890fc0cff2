import { expect, test } from "vitest";
import type { Lost } from "#lib/mergeEdits";
import { describeLosses } from "./edits";

const long = "We bake bread for the whole coast. ".repeat(30);
const people = new Map([["9f1c-77", "Bo Park"]]);

test.each<[string, Lost]>([
  [
    "Meeting notes now say: “Second floor, left door”",
    { field: "meetingNotes", theirs: "Second floor,\n  left door" },
  ],
  ["Company no longer says anything.", { field: "experience.company", theirs: null }],
  [
    "Bullets of “Cook, Tide” no longer say: “Bakes.”",
    {
      field: "experience.bullets",
      theirs: null,
      before: "Bakes.",
      entry: { title: "Cook", company: "Tide" },
    },
  ],
  [
    "Bullets of “Receptionist, Hotel Miradouro” now say: “Keeps 90 keys.”",
    {
      field: "resumeJson.experience.bullets",
      theirs: "Keeps 90 keys.",
      entry: { roleTitle: "Receptionist", companyName: "Hotel Miradouro" },
    },
  ],
  ["Schedule now says: “2026/06/02 12:00”", { field: "scheduleIso", theirs: "2026-06-02T10:00:00.000Z" }],
  ["Duration minutes now say: “20”", { field: "durationMinutes", theirs: 20 }],
  [
    "Bo Park now has “View profile”, “Edit profile”.",
    { field: "9f1c-77", theirs: { canView: true, canEdit: true, canApply: false } },
  ],
  ["Bo Park no longer has access.", { field: "9f1c-77", theirs: null }],
  [
    "“Cook, Tide” now says: “Cook · Tide · Bread · Tea”",
    {
      field: "experience",
      theirs: { id: "e1", title: "Cook", company: "Tide", skills: ["Bread", "Tea"] },
      entry: { id: "e1", title: "Cook", company: "Tide" },
    },
  ],
  [
    "“Mobile” was removed there.",
    {
      field: "gptPromptPresets",
      theirs: null,
      before: { id: "m", title: "Mobile" },
      entry: { title: "Mobile" },
    },
  ],
])("whoever is asked about another's words reads whose or which they are: %s", (line, lost) => {
  expect(describeLosses([lost], { timeZone: "Europe/Stockholm", people })).toBe(line);
});

test("of a long text, the part is quoted that was changed", () => {
  const lost = {
    field: "text",
    before: `${long}At night. ${long}`,
    theirs: `${long}By day. ${long}`,
    entry: { title: "Baker" },
  };
  const line = describeLosses([lost], { timeZone: "Europe/Stockholm", people });
  expect(line).toMatch(/^Text of “Baker” now says: “….{20,80} By day\. .{20,80}…”$/);
});
