/*
 * Works out fonts, colours, alignment and layout of a cover letter from a preset id. Classic
 * presets derive them from the resume theme of the same id, so letter and resume match; editorial
 * presets have a table row of their own. resolveCoverLetterTheme chooses between the two and
 * always returns a complete theme.
 */
import { hexToRgb, type PdfBuiltinFont } from "#lib/resume/renderConfig";
import { ownEntry } from "#lib/values";
import {
  type ClassicPresetId,
  type EditorialPresetId,
  exportPresetCatalog,
  isClassicPreset,
  type ResumeTheme,
  type Rgb,
} from "../presets";
import { type CoverLetterLayout, coverLetterLayoutFor } from "./layouts";

export interface CoverLetterTheme {
  pdfFont: PdfBuiltinFont;
  docxFont: string;
  titleRgb: Rgb;
  titleHex: string;
  bodyRgb: Rgb;
  bodyHex: string;
  linkHex: string;
  ruleRgb: Rgb;
  titleAlign: "left" | "center";
  headerAlign: "left" | "center";
  showTitleRule: boolean;
  layout: CoverLetterLayout;
  /** Set for a classic preset: its PDF letter is set in the theme's own font. */
  resumeTheme?: ResumeTheme;
}

/**
 * Needs whole channels from 0 to 255. [28, 33, 43] becomes "1c212b"; without the padding a channel
 * of 5 would give one digit and shorten the whole code.
 */
function toHex(color: Rgb): string {
  return color.map((channel) => channel.toString(16).padStart(2, "0")).join("");
}

export function coverLetterThemeFor(id: ClassicPresetId): CoverLetterTheme {
  const theme = exportPresetCatalog[id];
  // The letter follows the resume's header: centred if that is centred, otherwise at the left.
  const align = theme.headerLayout === "centered" ? "center" : "left";
  return {
    pdfFont: theme.pdfBuiltinFallback,
    docxFont: theme.docxFont,
    titleRgb: theme.titleRgb,
    titleHex: theme.titleHex,
    bodyRgb: theme.bodyRgb,
    bodyHex: toHex(theme.bodyRgb),
    linkHex: theme.linkHex,
    ruleRgb: theme.ruleRgb,
    titleAlign: align,
    headerAlign: align,
    showTitleRule: theme.sectionRule === "underline" || theme.sectionRule === "overline",
    layout: coverLetterLayoutFor(id),
    resumeTheme: theme,
  };
}

/**
 * A tuple read by position in editorialTheme, so a new column must go into both at the same place.
 */
type EditorialRow = [
  pdfFont: PdfBuiltinFont,
  docxFont: string,
  title: string,
  body: string,
  link: string,
  rule: Rgb,
];

/**
 * Colours are hex without a number sign; only the rule is given as channels, since it has no hex
 * form in the theme.
 */
const editorialThemes: Record<EditorialPresetId, EditorialRow> = {
  beacon: ["helvetica", "Segoe UI", "202020", "202020", "0055AA", [200, 200, 200]],
  aurora: ["helvetica", "Calibri", "183966", "1C212B", "183966", [236, 242, 249]],
  summit: ["helvetica", "Calibri", "3D6694", "1C212B", "3D6694", [182, 200, 219]],
  ledger: ["times", "Georgia", "5F4834", "24201E", "5F4834", [214, 206, 196]],
  harbor: ["helvetica", "Calibri", "2F6C98", "182027", "2F6C98", [214, 230, 240]],
};

function editorialTheme(
  id: string,
  [pdfFont, docxFont, titleHex, bodyHex, linkHex, ruleRgb]: EditorialRow,
): CoverLetterTheme {
  // Leaves resumeTheme unset, which is what makes the PDF use the built-in font.
  return {
    pdfFont,
    docxFont,
    titleRgb: hexToRgb(titleHex),
    titleHex,
    bodyRgb: hexToRgb(bodyHex),
    bodyHex,
    linkHex,
    ruleRgb,
    titleAlign: "left",
    headerAlign: "left",
    showTitleRule: true,
    layout: coverLetterLayoutFor(id),
  };
}

export function resolveCoverLetterTheme(id = "default"): CoverLetterTheme {
  const row = ownEntry(editorialThemes, id);
  // The editorial table is asked first. An id that is neither editorial nor classic becomes
  // "default" for the theme and, through coverLetterThemeFor, for the layout as well.
  return row ? editorialTheme(id, row) : coverLetterThemeFor(isClassicPreset(id) ? id : "default");
}
