import { expect, test } from "vitest";
import { unusualHeadings } from "./headings";

test("what is printed like a usual heading is one, whatever it is called, but a job's title with its dates", () => {
  const lines = [
    ["Ben Carver", "28"],
    ["My experience so far", "14"],
    ["Line cook", "14"],
    ["Tin Roof, Portland", "10"],
    ["2019 to now", "10"],
    ["- Sauté and grill, 150 covers", "10"],
    ["Education", "14"],
    ["Fun facts", "14"],
    ["- Cooked for a senator in 2012", "10"],
  ].map(([text = "", type]) => ({ text, type }));
  expect(unusualHeadings(lines)).toEqual(["My experience so far", "Fun facts"]);
});

test("beside jobs and studies, dates make no title, and the name ends a side column", () => {
  const lines = [
    ["SKILLS", "12"],
    ["Dental radiography", "13"],
    ["REGISTER", "12"],
    ["Veterinary Nurse since 2014", "10"],
    ["Hannah Whitcombe", "24"],
    ["WORK", "12"],
    ["HEAD NURSE", "12"],
    ["Teme Valley Vets, 2019 to now", "10"],
  ].map(([text = "", type]) => ({ text, type }));
  expect(unusualHeadings(lines)).toEqual(["REGISTER", "Hannah Whitcombe"]);
});
