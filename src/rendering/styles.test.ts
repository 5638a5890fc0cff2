/*
 * Renders sample resumes through the public PDF and DOCX functions and reads the files back, so
 * that style overrides, font choice and missing letters are checked on the finished document. The
 * expected numbers depend on the samples and on the theme table; a change there can break a test
 * here.
 */
import { expect, it, vi } from "vitest";
import type { StyleOverrides } from "#lib/records/renderConfig";
import { renderResumeDocx, renderResumePdf } from "./index";
import { readShippedFont } from "./pdf/shippedFonts";
import { exportPresetOptions, isClassicPreset } from "./presets";
import { readDocxXml, readPdf } from "./testing/readDocuments";
import { normalResume, resultOf, sparseResume } from "./testing/resumes";

// Vitest moves this call above the imports, so it is in place before a renderer loads the font.
// The throwing factory makes that load fail and affects the whole file, not just the last test.
vi.mock("@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf?inline", () => {
  throw new Error("This file is damaged");
});

const overrides: StyleOverrides = {
  fontFamily: "georgia",
  fontScale: 1.25,
  accentColor: "9A1750",
  marginScale: 0.5,
  lineSpacing: 1.5,
};

it("offers the layouts with what their letter shows", () => {
  // Compares the order as well as the counts: ten classic options, then five editorial ones.
  expect(exportPresetOptions.map(({ group }) => group)).toEqual([
    ...Array(10).fill("classic"),
    ...Array(5).fill("editorial"),
  ]);
  const described = (id: string) => exportPresetOptions.find(({ value }) => value === id)?.description;
  expect(described("default")).toMatch(
    / Cover letter: banner “Cover Letter”; name; target role; contact on one line\.$/,
  );
  expect(described("beacon")).toMatch(/letter body only \(no name, role, or contact block\)\.$/);
  expect(["aurora", "external-pdf", "", "constructor"].some(isClassicPreset)).toBe(false);
});

it("changes font, size, colour, margins and spacing of a classic layout", async () => {
  const render = (style?: StyleOverrides) =>
    renderResumePdf(resultOf(normalResume), "", "cambria", [], style).then(readPdf);
  const [plain, styled] = [await render(), await render(overrides)];
  // The smallest left position of any text stands for the page margin.
  const leftEdge = ({ texts }: typeof plain) => Math.min(...texts.map(({ left }) => left));
  // A margin scale of 0.5 halves 40 points to 20.
  expect([leftEdge(plain), leftEdge(styled)]).toEqual([40, 20]);
  // Larger type and wider line spacing outweigh the room won by narrower margins.
  expect(styled.pages).toBeGreaterThan(plain.pages);
  // The accents of the name are on the page too.
  expect(styled.texts[0].baseline).toBeLessThan(792 - 25);

  const docx = (style?: StyleOverrides) =>
    renderResumeDocx(resultOf(normalResume), "", "cambria", [], style).then(readDocxXml);
  const xml = await docx(overrides);
  expect(xml).toContain('w:ascii="Georgia"');
  expect(xml).toContain("9A1750");
  const marginOf = (file: string) => /<w:pgMar[^>]*w:left="(\d+)"/.exec(file)?.[1];
  const uncoloured = await docx();
  expect(uncoloured).not.toMatch(/Georgia|9A1750/);
  // Word measures in twentieths of a point: 800 is 40 points and 400 is 20. The middle case sets
  // just a colour and shows that the margins then stay as they were.
  expect([uncoloured, await docx({ accentColor: "9A1750" }), xml].map(marginOf)).toEqual([
    "800",
    "800",
    "400",
  ]);
});

it("prints no work mode where none is known", async () => {
  const { texts } = await readPdf(await renderResumePdf(resultOf(sparseResume), ""));
  const xml = await readDocxXml(await renderResumeDocx(resultOf(sparseResume), ""));
  // Joins the PDF's text and the DOCX's XML, so one check covers both formats.
  expect(texts.map(({ text }) => text).join("") + xml).not.toContain("Remote");
});

it("takes the system's own font files where they are, and its stand-ins next", async () => {
  // Real font data is needed, since the renderer has to parse and embed what the fake system
  // folder returns.
  const { normal, bold } = await readShippedFont("gelasio");
  const files: Record<string, string> = {
    "C:\\Windows\\Fonts\\segoeui.ttf": normal!,
    "C:\\Windows\\Fonts\\segoeuib.ttf": bold!,
  };
  // Rejects for other paths, as a read of a missing file would, which sends the renderer on to its
  // next choice.
  const readFile = vi.fn(async (path: string) => {
    if (!files[path]) throw new Error("File not found");
    return new Uint8Array(Buffer.from(files[path], "base64"));
  });
  vi.stubGlobal("window", { kestrova: { readFile } });
  const sizes = [];
  for (const preset of ["franklin", "beacon", "default"] as const) {
    sizes.push((await renderResumePdf(resultOf(sparseResume), "", preset)).size);
  }
  // Has to come before the next render, which is the comparison without system fonts.
  vi.unstubAllGlobals();
  const withoutSystem = await renderResumePdf(resultOf(sparseResume), "", "franklin");
  // File size reveals which font was embedded: the same resume and preset differ just in whether
  // system files could be read.
  expect(sizes[0]).toBeLessThan(withoutSystem.size);
  expect(sizes[1]).toBeGreaterThan(10_000);
  // Calibri is not among the fake files, yet its path must have been asked for first.
  expect(readFile.mock.calls.flat()).toContain("C:\\Windows\\Fonts\\calibri.ttf");
});

it("prints all letters although a font file is damaged, and names those that no font has", async () => {
  const render = (name: string) => renderResumePdf(resultOf({ name }), "", "aurora");
  const { texts } = await readPdf(await render("Łucja Żółć"));
  expect(texts.map(({ text }) => text)).toContain("Łucja Żółć");
  // The quoted part of the message ends right after the Thai word, so the emoji must not be named
  // with it.
  await expect(render("Somchai สมชาย 🚀")).rejects.toThrow(/"สมชาย" cannot be printed as PDF/);
});
