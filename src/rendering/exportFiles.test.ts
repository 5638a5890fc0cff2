/*
 * Checks the names and times given to exported files, from single calls up to a finished PDF that
 * is read back. Names and dates are tested as tables of input and result. The last test depends on
 * state shared inside the module: rendering a PDF leaves its creation time behind, and the next
 * request for a file time takes it.
 */
import { expect, it } from "vitest";
import { backdatedExportTime, buildExportFileName, nextExportFileTime } from "./exportFiles";
import { renderResumePdf } from "./index";
import { readPdf } from "./testing/readDocuments";
import { resultOf, sparseResume } from "./testing/resumes";

// "v1.2 / final_" loses its slash, the two blanks left become one hyphen, and the empty suffix
// adds none. "佐藤 花子" has no Latin letter left, so its own script is kept.
it.each([
  ["Ana  María López", "pdf", "h1", "Ana-Maria-Lopez-h1.pdf"],
  ["Łukasz Strauß 李", "pdf", undefined, "Lukasz-Strauss.pdf"],
  ["v1.2 / final_", "docx", "", "v1.2-final_.docx"],
  ["佐藤 花子", "pdf", undefined, "佐藤-花子.pdf"],
  ["Анна-Мария", "pdf", "h1", "Анна-Мария-h1.pdf"],
  ["?!", "pdf", undefined, "resume.pdf"],
  ["x".repeat(60), "pdf", undefined, `${"x".repeat(48)}.pdf`],
])("names the file of %j", (stem, extension, suffix, name) => {
  expect(buildExportFileName(stem, extension, suffix)).toBe(name);
});

// Months count from 0. 31 March 2026 becomes 31 February, which rolls over to 3 March, or to 2
// March in a leap year.
it.each([
  [new Date(2026, 2, 31, 23), [2026, 2, 3]],
  [new Date(2024, 2, 31), [2024, 2, 2]],
  [new Date(2026, 0, 15), [2025, 11, 15]],
])("dates a file of %s one month back, in working hours", (now, day) => {
  const time = backdatedExportTime(now);
  expect([time.getFullYear(), time.getMonth(), time.getDate()]).toEqual(day);
  expect(time.getHours()).toBeGreaterThanOrEqual(9);
  expect(time.getHours()).toBeLessThanOrEqual(17);
});

it("stamps a PDF as a word processor does, and lends its time to the next file alone", async () => {
  const producer = "/Producer (jsPDF 4.2.1)";
  const resume = { ...sparseResume, summary: [producer] };
  const { info, texts } = await readPdf(await renderResumePdf(resultOf(resume), `Łucja ${producer}`));
  expect(info).toMatchObject({
    Title: `Łucja ${producer}`,
    Subject: "Resume",
    Creator: "Microsoft Word",
    Producer: "Word 16.0.0",
    ModDate: info.CreationDate,
  });
  expect(texts.map(({ text }) => text)).toContain(producer);
  // This must be the first call after rendering, because it takes the pending time and clears it.
  const time = new Date(nextExportFileTime());
  const digits = (value: number) => String(value).padStart(2, "0");
  const day = `${time.getFullYear()}${digits(time.getMonth() + 1)}${digits(time.getDate())}`;
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(digits).join("");
  expect(info.CreationDate).toContain(`D:${day}${clock}`);
  expect(nextExportFileTime()).not.toBe(time.getTime());
});
