/*
 * Renders cover letters as text, PDF and Word and reads the files back, so that all three forms
 * are held to the same wording. The first test checks the header of several layouts, the second
 * the marking of greeting and closing in Word, and the last one other alphabets and a letter
 * without content.
 */
import { expect, it } from "vitest";
import type { ResumeContent } from "#lib/records/resume";
import { docxText, readDocxXml, readPdf } from "../testing/readDocuments";
import { fullResume } from "../testing/resumes";
import { coverLetterTextFor, renderCoverLetterDocx, renderCoverLetterPdf } from "./render";

const letter: ResumeContent = {
  name: "Ana Lima",
  headline: "Support Engineer",
  contact: {
    phone: "555 0100",
    email: "ana@example.com",
    linkedin: "linkedin.com/in/ana",
    portfolio: "https://ana.example.com",
    links: [{ label: "Code", url: "code.example.com" }],
  },
  coverLetter: { paragraphs: ["Dear Ms Lee,", "I am writing.", "Best regards,\n\n\n\nAna"] },
};

/**
 * The four line breaks before the name shrink to one blank line, while separate paragraphs follow
 * each other without a gap in the text form.
 */
const body = "Dear Ms Lee,\nI am writing.\nBest regards,\n\nAna";

// The last row uses an id without a layout and so expects the default header with every contact.
// In the aurora row the phone precedes the email although the layout lists them the other way
// round.
it.each([
  ["beacon", body],
  ["aurora", `Application\nAna Lima\n555 0100 | ana@example.com | linkedin.com/in/ana\n\n${body}`],
  ["modernClean", `Ana Lima\n555 0100\nana@example.com\nlinkedin.com/in/ana\n\n${body}`],
  [
    "unheard-of",
    `Cover Letter\nAna Lima\nSupport Engineer\n555 0100 | ana@example.com | linkedin.com/in/ana | https://ana.example.com | Code: code.example.com\n\n${body}`,
  ],
])("has the header of its layout: %s", async (preset, text) => {
  expect(coverLetterTextFor(letter, preset)).toBe(text);
  const { texts } = await readPdf(await renderCoverLetterPdf(letter, "", preset));
  const xml = await readDocxXml(await renderCoverLetterDocx(letter, "", preset));
  // Wrapping in the PDF and paragraphs in Word break the text at other places than the plain form,
  // so only the characters between the blanks are compared.
  const withoutBreaks = text.replaceAll(/\s/g, "");
  expect(
    texts
      .map((item) => item.text)
      .join("")
      .replaceAll(/\s/g, ""),
  ).toBe(withoutBreaks);
  expect(docxText(xml).replaceAll(/\s/g, "")).toBe(withoutBreaks);
});

// The German row matches none of the English patterns, so its greeting and closing must be found
// by position, length and punctuation.
it.each([
  ["Dear Ms Lee,", "Best regards,"],
  ["Sehr geehrte Frau Lee,", "Mit freundlichen Grüßen"],
])("sets greeting and closing apart: %s", async (greeting, closing) => {
  const coverLetter = { paragraphs: [greeting, "I am writing.", `${closing}\n\n\n\nAna`] };
  // The beacon layout has no header, which makes the greeting the first paragraph of the document.
  const xml = await readDocxXml(await renderCoverLetterDocx({ ...letter, coverLetter }, "", "beacon"));
  const paragraphs = xml.match(/<w:p>.*?<\/w:p>/g)!;
  // Only the greeting is bold; the closing must not be.
  expect(paragraphs.map((paragraph) => /<w:b\/>/.test(paragraph))).toEqual([
    true,
    ...Array(paragraphs.length - 1).fill(false),
  ]);
  // This spacing is given to the closing alone, so the filter must find exactly one paragraph.
  expect(paragraphs.filter((paragraph) => paragraph.includes('w:after="220"'))).toEqual([
    expect.stringContaining(closing),
  ]);
  // The blank line between closing and name is kept as an empty paragraph, the last but one.
  expect(docxText(paragraphs.at(-2)!)).toBe("");
});

it("prints a letter in several alphabets, and an empty one", async () => {
  const { texts } = await readPdf(await renderCoverLetterPdf(fullResume, "", "harbor"));
  const text = texts.map((item) => item.text).join(" ");
  for (const part of ["Z przyjemnością", "С уважением", "χαρώ να"]) expect(text).toContain(part);
  // Without content the beacon layout has no title or header to print either, so the file opens
  // but holds no text.
  expect((await readPdf(await renderCoverLetterPdf(null, "", "beacon"))).texts).toEqual([]);
  expect(docxText(await readDocxXml(await renderCoverLetterDocx(null, "", "beacon")))).toBe("");
});
