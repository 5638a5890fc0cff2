import { expect, test } from "vitest";
import { sentencesOf, spokenSentencesOf, withoutListMarks } from "./sentences";

test.each([
  ["Lead 12 nurses a shift in the ICU at St. Luke's. Precept new grads.", 2],
  ["Worked with Dr. Ames in the U.S. Navy. Was promoted to No. 2 of the ward.", 2],
  ["Kurse, z. B. Erste Hilfe und ca. 20 weitere. Am 2. Platz im Wettbewerb.", 2],
  ["Interventions en cas de crue (janv. 2020, févr. 2024). Tonte des abords.", 2],
  ["Cut costs by 3.5 percent with node.js. Did it in a year!", 2],
  ["Koordination der Firmen, tägl. Baustellenbegehung, jährl. Prüfung. Built the ETL. Led the team", 3],
  ["Knows SQL. Taught it.\n- Led a team. Built it.", 4],
])("written sentences stay whole behind short forms: %s", (text, count) => {
  expect(sentencesOf(text)).toHaveLength(count);
});

test("in a call, a request is heard behind anything that ends in a full stop", () => {
  expect(spokenSentencesOf("So that was plan B. Tell me about your notice period.")).toHaveLength(2);
});

test("list marks go, and what only looks like one stays", () => {
  const lines = [
    "- ● Cut infections by 40%",
    "•Led a team",
    "-30% costs",
    "– Führung",
    "**Led** it",
    "-Built it",
  ];
  expect(withoutListMarks(lines)).toEqual([
    "Cut infections by 40%",
    "Led a team",
    "-30% costs",
    "Führung",
    "**Led** it",
    "Built it",
  ]);
  // As Word gives them: "o" and "§" stand for a ring and a square.
  expect(withoutListMarks(["o\tAufmaß", "§\tAbrechnung", "\uf0b7 Abnahme"])).toEqual([
    "Aufmaß",
    "Abrechnung",
    "Abnahme",
  ]);
  expect(withoutListMarks(["1. Med pass", "2. Charge nurse"])).toEqual(["Med pass", "Charge nurse"]);
  expect(withoutListMarks(["2. Platz im Wettbewerb"])).toEqual(["2. Platz im Wettbewerb"]);
});
