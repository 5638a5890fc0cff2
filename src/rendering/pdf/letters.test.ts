/*
 * Checks that text in many scripts comes through an export whole and in the right order. Most
 * cases render a resume, read the finished file back and compare its text or positions, so font
 * lending, wrapping and drawing are tested together. Visual order and Arabic forms are also tested
 * directly, as functions of one string.
 */
import { expect, it } from "vitest";
import { singleSpaced } from "#lib/values";
import { renderResumeDocx, renderResumePdf } from "../index";
import { docxText, readDocxXml, readPdf } from "../testing/readDocuments";
import { resultOf } from "../testing/resumes";
import { withArabicForms } from "./arabic";
import { inVisualOrder } from "./visualOrder";

// A row of two expects its text back unchanged, since `printed` defaults to `written`; a third
// item is for text that loses signs.
it.each([
  ["Latin, Greek and Cyrillic", "Łódź, Αθήνα, Київ"],
  ["Hebrew", "שלום עולם"],
  ["Arabic", "مرحبا بالعالم"],
  ["Armenian", "Արամ Խաչատրյան"],
  ["Georgian", "გიორგი ბერიძე"],
  ["Korean", "안녕하세요"],
  ["Chinese and Japanese", "您好 こんにちは"],
  ["signs", "✓ ✔ ✗ ★ ☆ ► ➤ ■ ● ☐ ☎ ✉ ♥ ⚡ ≤ ∞"],
  ["emoji that have a plain form", "☎️ 555 ✔️", "☎ 555 ✔"],
  [
    "emoji, which are left out",
    "Ana 🚀, engineer 👩🏽‍💻 in Porto 🇵🇹 (🥇 2020) ✅Java ✅Go",
    "Ana, engineer in Porto (2020) Java Go",
  ],
  ["emoji as labels", "📍 Porto | 📞: 555 | 🌐 | 📧 ana@example.com | 🔗", "Porto | 555 | ana@example.com"],
  [
    "emoji as bullets",
    "✅ Halved costs\n📉 -30% waste\n\uf0b7 Trained 12",
    "Halved costs -30% waste Trained 12",
  ],
])("prints %s", async (_kind, written, printed = written) => {
  const file = await renderResumePdf(resultOf({ summary: [written] }), "", "aurora");
  const { texts } = await readPdf(file);
  // One line can come back in several pieces, wherever the font changes, and NFKC folds variant
  // forms of a letter into the plain one.
  const found = texts.map(({ text }) => text.normalize("NFKC")).join(" ");
  expect(singleSpaced(found)).toContain(printed);
  // Only the fonts that these letters need are inside, and of them little more than the letters.
  expect(file.size).toBeLessThan(50_000);
});

// Brackets are swapped so that they still enclose their word, while numbers and Latin words keep
// their own order. A Latin word at the start does not settle the direction: the Kafka line is set
// from the right, the Paywell line is not.
it.each([
  ["חיפה | +48 600 100 200", "הפיח | +48 600 100 200"],
  ["בניתי API עבור 30 (שלושים) צוותים", "םיתווצ (םישולש) 30 רובע API יתינב"],
  ["\u200fPython ועוד", "דועו Python\u200f"],
  ["Kafka הוטמע בכל השירותים.", ".םיתורישה לכב עמטוה Kafka"],
  ["Paywell, תל אביב", "Paywell, ביבא לת"],
  ["עם C++ או .NET", "\u200e.NET וא C++\u200e םע"],
])("sets %j from left to right as %j", (line, visual) => expect(inVisualOrder(line)).toBe(visual));

it("joins Arabic letters across their vowel signs and not to a comma, and stores what was written", async () => {
  expect(withArabicForms("قلم، مُهِمٌّ؟ سلام")).toBe("ﻗﻠﻢ، ﻣُﻬِﻢٌّ؟ ﺳ\ufeffﻼﻡ");
  // Nothing is normalized here, so joined forms in the stored text would fail.
  const { texts } = await readPdf(await renderResumePdf(resultOf({ summary: ["قلم، سلام"] }), "", "default"));
  expect(texts.map(({ text }) => text).join("")).toContain("قلم، سلام");
});

it("gives DOCX paragraphs their direction, and each contact item its own", async () => {
  const resume = {
    contact: { address: "חיפה", phone: "+48 600 100 200" },
    summary: ["בניתי API\nעבור צוותים"],
  };
  const xml = await readDocxXml(await renderResumeDocx(resultOf(resume), "", "default"));
  const paragraphs = xml.split("<w:p>").filter((paragraph) => /[א-ת]/.test(paragraph));
  expect(paragraphs.map((paragraph) => paragraph.includes("<w:bidi/>"))).toEqual([false, true]);
  // Without the marks, the phone number would be drawn into the Hebrew address's right-to-left run
  // and shown on its left.
  expect(paragraphs[0]).toContain("\u200e | \u200e");
  expect(paragraphs[1]).toContain("<w:br/>");
  // The first piece holds what precedes the first run, not text.
  const runs = paragraphs[1].split("<w:r>").slice(1);
  expect(runs.map((run) => [docxText(run), run.includes("<w:rtl/>")])).toEqual([
    ["בניתי ", true],
    ["API", false],
    ["עבור צוותים", true],
  ]);
});

it.each(["default", "harbor"] as const)(
  "%s begins a Hebrew bullet at the right, behind its mark",
  async (layout) => {
    const experience = [{ roleTitle: "Engineer", bullets: ["בניתי מערכת", "Built it"] }];
    const { texts } = await readPdf(await renderResumePdf(resultOf({ experience }), "", layout));
    const [hebrew, english] = [/[א-ת]/, /Built/].map((word) => texts.find(({ text }) => word.test(text))!);
    // The mark is found by its shared baseline; if it comes back in one piece with the text, both
    // right edges are equal.
    const mark = texts.find(({ text, baseline }) => /[-•]/.test(text) && baseline === hebrew.baseline)!;
    expect(english.left).toBeLessThan(100);
    expect(hebrew.right).toBeGreaterThan(530);
    expect(mark.right).toBeGreaterThanOrEqual(hebrew.right);
  },
);

// `lendMissingLetters` refuses these letters even when a font has them.
it.each(["default", "systemSans", "palatino"] as const)(
  "%s refuses a name that it would misspell",
  (layout) =>
    expect(renderResumePdf(resultOf({ name: "प्रिया शर्मा" }), "", layout)).rejects.toThrow("export as DOCX"),
);
