import { execFile } from "node:child_process";
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, join, resolve } from "node:path";
import { promisify } from "node:util";
import { escapeHtml } from "#lib/html";
import { EXPORT_PRESET_IDS, type StyleOverrides } from "#lib/records/renderConfig";
import type { ResumeContent } from "#lib/records/resume";
import { renderResumeDocx, renderResumePdf } from "../src/rendering";
import { renderCoverLetterDocx, renderCoverLetterPdf } from "../src/rendering/coverLetter/render";
import { fullResume, normalResume, resultOf, sampleResumes } from "../src/rendering/testing/resumes";
// @ts-expect-error Plain JavaScript, for it also runs before the packages are there.
import { installSystemPackages } from "./lib/setup.mjs";

const run = promisify(execFile);
const folder = resolve("documents");

interface Sheet {
  name: string;
  resume: ResumeContent;
  overrides?: StyleOverrides;
}

/** Each sheet shows one resume in all layouts. */
const sheets: Sheet[] = [
  ...Object.entries(sampleResumes).map(([name, resume]) => ({ name, resume })),
  {
    name: "large-and-airy",
    resume: normalResume,
    overrides: { fontScale: 1.25, marginScale: 1.75, lineSpacing: 1.8, accentColor: "9A1750" },
  },
  {
    name: "small-and-tight",
    resume: fullResume,
    overrides: { fontFamily: "georgia", fontScale: 0.8, marginScale: 0.5, lineSpacing: 0.85 },
  },
];

async function writeBlob(path: string, blob: Blob): Promise<void> {
  await writeFile(path, Buffer.from(await blob.arrayBuffer()));
}

async function writeSheet({ name, resume, overrides }: Sheet): Promise<void> {
  await mkdir(join(folder, name), { recursive: true });
  for (const preset of EXPORT_PRESET_IDS) {
    const path = join(folder, name, preset);
    const result = resultOf(resume);
    await writeBlob(`${path}.pdf`, await renderResumePdf(result, name, preset, [], overrides));
    await writeBlob(`${path}.docx`, await renderResumeDocx(result, name, preset, [], overrides));
  }
}

async function writeCoverLetters(name: string, resume: ResumeContent): Promise<void> {
  await mkdir(join(folder, name), { recursive: true });
  for (const preset of EXPORT_PRESET_IDS) {
    const path = join(folder, name, preset);
    await writeBlob(`${path}.pdf`, await renderCoverLetterPdf(resume, "", preset));
    await writeBlob(`${path}.docx`, await renderCoverLetterDocx(resume, "", preset));
  }
}

/** Lets LibreOffice find the open fonts that look like Calibri, Cambria and the others, as Word finds the real ones. */
async function writeFontConfiguration(path: string): Promise<void> {
  const alias = (family: string, standIn: string) =>
    `<alias binding="same"><family>${family}</family><prefer><family>${standIn}</family></prefer></alias>`;
  const aliases = [
    ["Calibri", "Carlito"],
    ["Aptos", "Carlito"],
    ["Poppins", "Carlito"],
    ["Cambria", "Caladea"],
    ["Georgia", "Gelasio"],
    ["Segoe UI", "Noto Sans"],
    ["Gill Sans", "Noto Sans"],
    ["Trebuchet MS", "Noto Sans"],
    ["Verdana", "DejaVu Sans"],
  ].map(([family, standIn]) => alias(family, standIn));
  await writeFile(
    path,
    `<?xml version="1.0"?><!DOCTYPE fontconfig SYSTEM "fonts.dtd"><fontconfig>
<include>/etc/fonts/fonts.conf</include>
<dir>${resolve("node_modules/@expo-google-fonts")}</dir><dir>${resolve("assets/fonts")}</dir>
${aliases.join("\n")}</fontconfig>`,
  );
}

/** Opens the DOCX files in LibreOffice and prints them. A file that it cannot read fails the run. */
async function printDocx(sheet: string, scratch: string): Promise<void> {
  const files = (await readdir(join(folder, sheet))).filter((name) => name.endsWith(".docx"));
  const target = join(scratch, sheet);
  await run(
    "soffice",
    [
      `-env:UserInstallation=file://${scratch}/profile`,
      "--headless",
      "--convert-to",
      "pdf",
      "--outdir",
      target,
      ...files.map((name) => join(folder, sheet, name)),
    ],
    { env: { ...process.env, FONTCONFIG_FILE: join(scratch, "fonts.conf") } },
  );
  const printed = await readdir(target);
  if (printed.length !== files.length) throw new Error(`LibreOffice could not open every file of ${sheet}`);
}

async function drawPages(pdf: string, imagePrefix: string): Promise<void> {
  await run("pdftoppm", ["-r", "100", "-png", pdf, imagePrefix]);
}

/** A page that shows the images of one sheet beside each other. */
async function writeOverview(sheet: string): Promise<void> {
  const images = (await readdir(join(folder, sheet))).filter((name) => name.endsWith(".png")).sort();
  const figures = images.map(
    (name) =>
      `<figure><img src="${name}" loading="lazy"><figcaption>${escapeHtml(name)}</figcaption></figure>`,
  );
  await writeFile(
    join(folder, sheet, "index.html"),
    `<!doctype html><meta charset="utf-8"><title>${escapeHtml(sheet)}</title>
<style>body{background:#777;font:14px sans-serif}figure{display:inline-block;margin:8px}img{width:425px}</style>
${figures.join("\n")}`,
  );
}

async function drawSheet(sheet: string, scratch: string): Promise<void> {
  await printDocx(sheet, scratch);
  const pdfs = (await readdir(join(folder, sheet))).filter((name) => name.endsWith(".pdf"));
  await Promise.all(
    pdfs.flatMap((name) => {
      const image = join(folder, sheet, basename(name, ".pdf"));
      return [
        drawPages(join(folder, sheet, name), `${image}-pdf`),
        drawPages(join(scratch, sheet, name), `${image}-docx`),
      ];
    }),
  );
  await writeOverview(sheet);
  console.log(`documents/${sheet}/index.html`);
}

const advice = await installSystemPackages(["libreoffice-writer-nogui", "poppler-utils"]);
if (advice) throw new Error(`DOCX files are printed by LibreOffice. ${advice}`);

// All layouts of several resumes and of two letters, as PDF and DOCX, with pictures of their pages.
await rm(folder, { recursive: true, force: true });
for (const sheet of sheets) await writeSheet(sheet);
await writeCoverLetters("letters", normalResume);
await writeCoverLetters("letters-full", fullResume);
const scratch = await mkdtemp(join(tmpdir(), "kestrova-documents-"));
await writeFontConfiguration(join(scratch, "fonts.conf"));
for (const sheet of await readdir(folder)) await drawSheet(sheet, scratch);
await rm(scratch, { recursive: true, force: true });
