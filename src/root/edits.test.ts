import { expect, test } from "vitest";
import { describeLosses } from "./edits";

test("whoever is asked about another's words reads which field they are in", () => {
  const lost = [
    { field: "meetingNotes", theirs: "Second floor,\n  left door" },
    { field: "experience.company", theirs: null },
    { field: "scheduleIso", theirs: "2026-06-02T10:00:00.000Z" },
    { field: "durationMinutes", theirs: 20 },
    { field: "9f1c-77.canApply", theirs: false },
    { field: "9f1c-77", theirs: { id: "e1", company: "Tide", skills: ["Go", "SQL"] } },
  ];
  expect(describeLosses(lost, "Europe/Stockholm").split("\n")).toEqual([
    "Meeting notes now says: “Second floor, left door”",
    "Company was removed or emptied there.",
    "Schedule now says: “2026/06/02 12:00”",
    "Duration minutes now says: “20”",
    "Can apply now says: “no”",
    "It now says: “Tide · Go · SQL”",
  ]);
});
