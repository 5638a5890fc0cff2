/*
 * Renders sample resumes in each preset, reads the PDF and DOCX back, and compares their text with
 * the resume itself. The expected order of parts comes from a table per format, with the classic
 * order for presets that the table leaves out. Text is compared without blanks, since wrapping and
 * positioning change them. Two further tests cover a section title at a page's end and the
 * addresses behind links.
 */
import { describe, expect, it } from "vitest";
import { EXPORT_PRESET_IDS, type ExportPresetId } from "#lib/records/renderConfig";
import type { ResumeContent } from "#lib/records/resume";
import { renderResumeDocx, renderResumePdf } from "./index";
import { docxText, type PdfText, readDocxLinks, readDocxXml, readPdf } from "./testing/readDocuments";
import { fullResume, normalResume, resultOf, sparseResume } from "./testing/resumes";

type Part = "name" | "headline" | "contact" | "summary" | "experience" | "skills" | "education" | "rest";

/** What each part of a resume says, in order. */
function textsOf(resume: ResumeContent): Record<Part, string[]> {
  // Values come in the order in which the sample's fields are written, so that order has to match
  // the order in which a layout prints them.
  const entries = <Entry extends object>(list: Entry[] = []) =>
    list.flatMap((entry) => Object.values(entry) as string[]);
  const { certifications, publications, research, sideProjects, portfolio } = resume;
  return {
    name: [resume.name!],
    headline: [resume.headline!],
    contact: [resume.contact!.phone!, resume.contact!.email!],
    summary: resume.summary!,
    experience: resume.experience!.flatMap(({ roleTitle, bullets }) => [roleTitle!, ...bullets!]),
    skills: resume.skills!.flatMap(({ category, items }) => [category!, ...items!]),
    education: resume.education!.map(({ degree }) => degree!),
    rest: [certifications, publications, research, sideProjects, portfolio].flatMap((list) => entries(list)),
  };
}

const classicOrder: Part[] = [
  "name",
  "headline",
  "contact",
  "summary",
  "experience",
  "skills",
  "education",
  "rest",
];
const railOrder: Part[] = [
  "name",
  "headline",
  "contact",
  "skills",
  "summary",
  "experience",
  "education",
  "rest",
];
const beaconOrder: Part[] = [
  "name",
  "contact",
  "headline",
  "summary",
  "skills",
  "experience",
  "education",
  "rest",
];
const pdfOrders: Partial<Record<ExportPresetId, Part[]>> = {
  aurora: railOrder,
  ledger: railOrder,
  beacon: beaconOrder,
};
/**
 * Aurora's DOCX differs from its PDF: contact, skills and the extra sections come before the name
 * in the document's text.
 */
const docxOrders: Partial<Record<ExportPresetId, Part[]>> = {
  aurora: ["contact", "skills", "rest", "name", "headline", "summary", "experience", "education"],
  ledger: railOrder,
  beacon: beaconOrder,
};

const withoutBlanks = (text: string) => text.replace(/\s/g, "");

/** The first text that is missing after the ones before it. */
function firstMissing(found: string, texts: readonly string[]): string | undefined {
  // The search resumes behind the last match, so a text that is present but too early counts as
  // missing. In "ABC", looking for "B" and then "A" finds "B" at 1, goes on from 2 and returns
  // "A".
  let position = 0;
  return texts.find((text) => {
    const start = found.indexOf(withoutBlanks(text), position);
    position = start + withoutBlanks(text).length;
    return start < 0;
  });
}

function expectAllTexts(found: string, resume: ResumeContent, order: readonly Part[]): void {
  const texts = textsOf(resume);
  expect(
    firstMissing(
      withoutBlanks(found),
      order.flatMap((part) => texts[part]),
    ),
  ).toBeUndefined();
  // Layouts may place these details differently, so they are looked for anywhere. A missing one
  // becomes an empty string, which any text contains.
  for (const { companyName, location, workMode, dateRange } of resume.experience!) {
    for (const text of [companyName, location, workMode, dateRange]) {
      expect(withoutBlanks(found)).toContain(withoutBlanks(text ?? ""));
    }
  }
}

function expectInsidePage(texts: readonly PdfText[]): void {
  // On a page of 612 by 792, texts must lie between 15 and 597 across, and their baselines between
  // 15 and 777. Comparing the list of offenders with an empty one shows them when the test fails.
  const outside = texts.filter(
    ({ left, right, baseline }) => left < 15 || right > 612 - 15 || baseline < 15 || baseline > 792 - 15,
  );
  expect(outside).toEqual([]);
}

const join = (texts: readonly PdfText[]) => texts.map(({ text }) => text).join("");

describe.each(EXPORT_PRESET_IDS)("%s", (preset) => {
  it("says all of a resume in reading order, in any alphabet", async () => {
    const { texts } = await readPdf(await renderResumePdf(resultOf(fullResume), "", preset));
    expectInsidePage(texts);
    expectAllTexts(join(texts), fullResume, pdfOrders[preset] ?? classicOrder);
    const xml = await readDocxXml(await renderResumeDocx(resultOf(fullResume), "", preset));
    expectAllTexts(docxText(xml), fullResume, docxOrders[preset] ?? classicOrder);
  });

  it("leaves out hidden sections, headings included", async () => {
    const hidden = ["skills", "summary", "certifications"] as const;
    const { texts } = await readPdf(await renderResumePdf(resultOf(normalResume), "", preset, hidden));
    const xml = await readDocxXml(await renderResumeDocx(resultOf(normalResume), "", preset, hidden));
    for (const text of [join(texts), docxText(xml)]) {
      // Layouts may title a section differently, hence several words for one section. The sample
      // must not use these words in sections that stay visible, or the check fails for the wrong
      // reason.
      expect(text).not.toMatch(/skills|capabilities|summary|profile|certifications|TypeScript, JavaScript/i);
      // Without this, an empty document would pass the check above.
      expect(text).toContain("Northwind Logistics");
    }
  });

  it("goes on on the next page where a part is longer than one", async () => {
    // The closing "x" keeps one word from being found inside another: "Word1" is part of "Word12",
    // but "Word1x" is not part of "Word12x".
    const words = Array.from({ length: 600 }, (_, index) => `Word${index}x`);
    const long: ResumeContent = {
      ...sparseResume,
      summary: [words.join(" ")],
      skills: [{ category: "Tools", items: words }],
      experience: [{ roleTitle: "Engineer", bullets: words.slice(0, 120) }],
    };
    const { texts } = await readPdf(await renderResumePdf(resultOf(long), "", preset));
    expectInsidePage(texts);
    const found = join(texts);
    // Splitting at a word gives one piece more than it has occurrences. Each word stands in the
    // summary and the skills, and the first 120 also as bullets, so 3 or 2 are due. An exact count
    // catches words drawn twice at a page break as well as lost ones.
    const lost = words.filter((word, index) => found.split(word).length - 1 !== (index < 120 ? 3 : 2));
    expect(lost).toEqual([]);
  });
});

it("keeps a section's title on one page with what it starts with", async () => {
  const skills = [{ category: "Tools", items: Array(25).fill("PostgreSQL") }];
  // Each added bullet pushes the skills section further down, so its title is tried at many
  // heights near the page's end.
  for (let count = 30; count < 48; count++) {
    const experience = [{ roleTitle: "Engineer", bullets: Array(count).fill("Shipped it.") }];
    const { texts } = await readPdf(await renderResumePdf(resultOf({ name: "Ana", experience, skills }), ""));
    // Blank texts are dropped so that the last one is something a reader sees.
    const firstPage = texts.filter(({ page, text }) => page === 1 && text.trim());
    expect(firstPage.at(-1)?.text).not.toBe("SKILLS");
  }
});

it("links to addresses that every program can open", async () => {
  const resume: ResumeContent = {
    contact: {
      email: "ana@example.com",
      linkedin: "linkedin.com/in/ána",
      links: [{ label: "Blog", url: "not an address" }],
    },
    summary: ["I wrote https://example.com/guide_(2024), and more (see http://example.com/more)."],
  };
  const contact = ["mailto:ana@example.com", "https://linkedin.com/in/%C3%A1na"];
  expect((await readPdf(await renderResumePdf(resultOf(resume), "", "beacon"))).links).toEqual(contact);
  expect(await readDocxLinks(await renderResumeDocx(resultOf(resume), "", "harbor"))).toEqual(contact);
  // Here the links come from the summary instead of the contact line. The bracket in
  // "guide_(2024)" belongs to its address and stays, while the comma after it and the ")." after
  // "more" are left out.
  expect(await readDocxLinks(await renderResumeDocx(resultOf(resume), "", "default"))).toEqual([
    "https://example.com/guide_(2024)",
    "http://example.com/more",
  ]);
});
