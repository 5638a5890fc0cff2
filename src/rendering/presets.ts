/*
 * Defines how the export layouts look and how they are offered to the user. Classic looks are
 * written by hand as definitions, completed by defineResumeTheme with font data, an RGB title
 * colour and a default header rule, and kept in a catalog keyed by preset id. Editorial layouts
 * carry just their texts here. Both kinds end up as options whose description also tells what the
 * cover letter shows. The constants are computed while the module loads and build on one another
 * from top to bottom, so their order matters. The finished themes are shared objects: copy one
 * before changing it.
 */
import type { ExportPresetId } from "#lib/records/renderConfig";
import { getResumeFontSpec, hexToRgb, type ResumeFontSpec } from "#lib/resume/renderConfig";
import { ownEntry } from "#lib/values";
import { coverLetterLayoutFor, describeCoverLetterLayout } from "./coverLetter/layouts";

/**
 * Channels run from 0 to 255, in the order that the PDF colour setters in writer.ts take them
 * apart. The tuple is readonly because one array serves every render that uses its theme.
 */
export type Rgb = readonly [red: number, green: number, blue: number];

/**
 * This list draws the border between the two kinds of preset. An id of ExportPresetId that is
 * missing here counts as classic, and themeDefinitions then fails to compile until it has an entry
 * for it.
 */
export type EditorialPresetId = "beacon" | "aurora" | "summit" | "ledger" | "harbor";
export type ClassicPresetId = Exclude<ExportPresetId, EditorialPresetId>;

/**
 * The arrangement of role, company and dates within one job. A theme picks one by name, and
 * several themes share a value: "stackedTitle" serves academic, modernClean and bookAntiqua.
 */
export type ExperienceLayout =
  "roleCompanyLine" | "stackedTitle" | "datesProminent" | "companyFirst" | "metaInline";

export type SectionRule = "none" | "underline" | "dottedUnderline" | "doubleUnderline" | "overline";

/**
 * What has to be written by hand for a classic preset. Whatever can be derived stays out: the id
 * comes from the record's key, the RGB title colour from titleHex, and the font details from
 * fontId.
 */
interface ThemeDefinition {
  label: string;
  /**
   * Ends with a full stop, because coverLetterDescription sets a further sentence right behind it.
   */
  description: string;
  /**
   * The key for getResumeFontSpec. It can't be inferred from the preset's id: "palatino" uses
   * "verdana" and "garamond" uses "helvetica".
   */
  fontId: string;
  /** Name, section titles and experience headings; six upper-case hex digits. */
  titleHex: string;
  /**
   * In the table the three greys keep an order: body text is darkest, muted text lighter, rules
   * lightest. The default theme has 20, 90 and 200. Keep that order in a new theme, or secondary
   * text will outweigh the main text.
   */
  mutedRgb: Rgb;
  bodyRgb: Rgb;
  ruleRgb: Rgb;
  /** Hyperlinks in DOCX. */
  linkHex: string;
  /**
   * Left out, it becomes "none" in defineResumeTheme. Omit the key rather than setting it to
   * undefined, since a key that is present replaces the default.
   */
  headerRule?: "bottomLine";
  sectionRule: SectionRule;
  headerLayout: "centered" | "leftAligned";
  experienceLayout: ExperienceLayout;
  /**
   * These four sizes are in points and are the ones that applyStyleOverrides multiplies by the
   * user's font scale. A further size field would keep its value under a font scale until it is
   * added there too.
   */
  nameSizePt: number;
  headlineSizePt: number;
  sectionTitleSizePt: number;
  /**
   * Need not be a whole number: garamond uses 10.5.
   */
  bodySizePt: number;
}

/** The look of one classic preset. */
export interface ResumeTheme extends Omit<ThemeDefinition, "headerRule">, ResumeFontSpec {
  id: ClassicPresetId;
  /**
   * The same colour as titleHex, as numbers: "1E468C" gives 30, 70, 140. Whoever replaces one has
   * to replace the other, as applyStyleOverrides does, or the two would show different accents.
   */
  titleRgb: Rgb;
  /**
   * Required here, unlike in the definition, so readers of a theme need not handle a missing
   * value.
   */
  headerRule: "none" | "bottomLine";
}

/**
 * Completes a hand-written definition. The font fields are copied in from the font's spec, so a
 * theme can be used without looking its font up again.
 */
export function defineResumeTheme(id: ClassicPresetId, definition: ThemeDefinition): ResumeTheme {
  // The order of the spreads decides who wins. The definition comes last, so its own headerRule
  // replaces "none" and its fields take precedence over fields of the same name in the font spec.
  // Moved to the front, it would lose its header rule to the default.
  return {
    id,
    ...getResumeFontSpec(definition.fontId),
    titleRgb: hexToRgb(definition.titleHex),
    headerRule: "none",
    ...definition,
  };
}

/** The ids are stored values and say nothing of a theme's font. */
const themeDefinitions: Record<ClassicPresetId, ThemeDefinition> = {
  default: {
    label: "Calibri Corporate",
    description:
      "Calibri - modern corporate default; centered header; title·company with dates on separate rows.",
    fontId: "calibri",
    titleHex: "1E468C",
    mutedRgb: [90, 90, 90],
    bodyRgb: [20, 20, 20],
    ruleRgb: [200, 200, 200],
    linkHex: "0055AA",
    sectionRule: "underline",
    headerLayout: "centered",
    experienceLayout: "roleCompanyLine",
    nameSizePt: 22,
    headlineSizePt: 12,
    sectionTitleSizePt: 11,
    bodySizePt: 10,
  },
  academic: {
    label: "Academic Georgia",
    description:
      "Georgia - traditional serif CV; left header with rule; stacked job title, company, and dates.",
    fontId: "georgia",
    titleHex: "192D55",
    mutedRgb: [80, 80, 80],
    bodyRgb: [15, 15, 15],
    ruleRgb: [160, 160, 160],
    linkHex: "1A4480",
    sectionRule: "none",
    headerLayout: "leftAligned",
    experienceLayout: "stackedTitle",
    nameSizePt: 24,
    headlineSizePt: 11,
    sectionTitleSizePt: 11,
    bodySizePt: 10,
  },
  systemSans: {
    label: "Segoe UI Clean",
    description: "Segoe UI - Windows-native sans; centered header; compact inline role metadata.",
    fontId: "segoeUi",
    titleHex: "2D3748",
    mutedRgb: [100, 110, 120],
    bodyRgb: [30, 30, 30],
    ruleRgb: [210, 214, 220],
    linkHex: "2563EB",
    sectionRule: "underline",
    headerLayout: "centered",
    experienceLayout: "metaInline",
    nameSizePt: 22,
    headlineSizePt: 11,
    sectionTitleSizePt: 10,
    bodySizePt: 10,
  },
  modernClean: {
    label: "Aptos Modern",
    description:
      "Aptos - Microsoft’s newer default sans (falls back to Calibri on older Windows); left header; stacked titles.",
    fontId: "aptos",
    titleHex: "256374",
    mutedRgb: [110, 118, 128],
    bodyRgb: [28, 28, 28],
    ruleRgb: [220, 225, 230],
    linkHex: "0E7490",
    sectionRule: "none",
    headerLayout: "leftAligned",
    experienceLayout: "stackedTitle",
    nameSizePt: 23,
    headlineSizePt: 11,
    sectionTitleSizePt: 10,
    bodySizePt: 10,
  },
  classicSerif: {
    label: "Arial Conservative",
    description: "Arial - conservative sans; burgundy accents; company name leads each role block.",
    fontId: "arial",
    titleHex: "5C3A3A",
    mutedRgb: [95, 90, 88],
    bodyRgb: [22, 22, 22],
    ruleRgb: [190, 185, 180],
    linkHex: "6B4423",
    sectionRule: "dottedUnderline",
    headerLayout: "centered",
    experienceLayout: "companyFirst",
    nameSizePt: 22,
    headlineSizePt: 12,
    sectionTitleSizePt: 11,
    bodySizePt: 10,
  },
  palatino: {
    label: "Verdana Readable",
    description: "Verdana - highly readable sans; left rule header; dates aligned opposite job title.",
    fontId: "verdana",
    titleHex: "224A36",
    mutedRgb: [88, 92, 90],
    bodyRgb: [18, 20, 19],
    ruleRgb: [175, 185, 178],
    linkHex: "1F5C44",
    sectionRule: "none",
    headerLayout: "leftAligned",
    experienceLayout: "datesProminent",
    nameSizePt: 23,
    headlineSizePt: 11,
    sectionTitleSizePt: 11,
    bodySizePt: 10,
  },
  garamond: {
    label: "Helvetica Executive",
    description:
      "Helvetica - executive sans (PDF uses Arial on Windows when Helvetica is unavailable); employer-first roles.",
    fontId: "helvetica",
    titleHex: "3A3026",
    mutedRgb: [102, 96, 90],
    bodyRgb: [24, 22, 20],
    ruleRgb: [198, 190, 180],
    linkHex: "6B5A42",
    sectionRule: "underline",
    headerLayout: "centered",
    experienceLayout: "companyFirst",
    nameSizePt: 24,
    headlineSizePt: 12,
    sectionTitleSizePt: 11,
    bodySizePt: 10.5,
  },
  cambria: {
    label: "Cambria Office",
    description: "Cambria - Office serif default; left header; dates opposite job title on row one.",
    fontId: "cambria",
    titleHex: "204068",
    mutedRgb: [96, 100, 108],
    bodyRgb: [26, 26, 28],
    ruleRgb: [205, 210, 218],
    linkHex: "1E4A7A",
    sectionRule: "underline",
    headerLayout: "leftAligned",
    experienceLayout: "datesProminent",
    nameSizePt: 22,
    headlineSizePt: 11,
    sectionTitleSizePt: 10,
    bodySizePt: 10,
  },
  franklin: {
    label: "Gill Sans Premium",
    description:
      "Gill Sans - premium executive sans (Segoe UI fallback in PDF when unavailable); inline role metadata.",
    fontId: "gillSans",
    titleHex: "303034",
    mutedRgb: [108, 110, 116],
    bodyRgb: [28, 28, 30],
    ruleRgb: [200, 202, 208],
    linkHex: "2F4F6F",
    sectionRule: "none",
    headerLayout: "leftAligned",
    experienceLayout: "metaInline",
    nameSizePt: 24,
    headlineSizePt: 11,
    sectionTitleSizePt: 10,
    bodySizePt: 10,
  },
  bookAntiqua: {
    label: "Poppins Tech",
    description:
      "Poppins - designer-friendly tech resume font; centered header; title, company, and dates on separate lines.",
    fontId: "poppins",
    titleHex: "4A342A",
    mutedRgb: [98, 92, 88],
    bodyRgb: [22, 20, 18],
    ruleRgb: [188, 180, 172],
    linkHex: "5C4030",
    sectionRule: "overline",
    headerLayout: "centered",
    experienceLayout: "stackedTitle",
    nameSizePt: 23,
    headlineSizePt: 12,
    sectionTitleSizePt: 11,
    bodySizePt: 10,
  },
};

/**
 * Object.keys returns these names in the order they are written in the table, so moving an entry
 * there moves it in the list of options. The cast is needed because Object.keys is typed as plain
 * strings.
 */
export const classicPresetIds = Object.keys(themeDefinitions) as ClassicPresetId[];

/**
 * Built once on load, so a lookup returns the same theme object each time. The cast restores the
 * exact keys, which Object.fromEntries loses; it holds because the ids come from a record that
 * must name every classic preset.
 */
export const exportPresetCatalog = Object.fromEntries(
  classicPresetIds.map((id) => [id, defineResumeTheme(id, themeDefinitions[id])]),
) as Record<ClassicPresetId, ResumeTheme>;

/**
 * The catalog's own object and not a copy, so a change to it would show in both places.
 */
export const DEFAULT_CLASSIC_THEME = exportPresetCatalog.default;

/**
 * Narrows a stored or foreign string to a classic id. Editorial ids such as "aurora", the empty
 * string and unknown names give false.
 */
export function isClassicPreset(id: string): id is ClassicPresetId {
  // Looks at own entries because a plain index would also find what objects inherit: "constructor"
  // would then pass as a preset.
  return ownEntry(exportPresetCatalog, id) !== undefined;
}

/**
 * Texts for the picker, without fonts, colours or sizes, so an editorial layout can't be used
 * where a ResumeTheme is expected.
 */
export interface EditorialLayout {
  id: EditorialPresetId;
  label: string;
  description: string;
}

/**
 * The order here is the order among the options, where these five follow the classic presets.
 */
export const editorialLayouts: readonly EditorialLayout[] = [
  {
    id: "beacon",
    label: "Beacon",
    description: "Alternate layout imported from the attached Beacon renderer.",
  },
  {
    id: "aurora",
    label: "Aurora",
    description: "Dark left rail with a bright content column for a modern editorial feel.",
  },
  {
    id: "summit",
    label: "Summit",
    description: "Executive banner header with a timeline-inspired experience layout.",
  },
  {
    id: "ledger",
    label: "Ledger",
    description: "Serif editorial split layout with a compact profile rail and focused work history.",
  },
  {
    id: "harbor",
    label: "Harbor",
    description: "Airy minimalist layout with strong spacing, subtle panels, and right-aligned contact.",
  },
];

/**
 * One row of the picker. The value is the preset's id, and the group tells which of the two kinds
 * it belongs to.
 */
export interface ExportPresetOption {
  value: ExportPresetId;
  label: string;
  description: string;
  group: "classic" | "editorial";
}

/**
 * Joins two sentences with a single space. The letter's part is derived from the layout chosen for
 * the id, so the text follows when that choice changes. For the default preset the result ends
 * with "Cover letter: banner “Cover Letter”; name; target role; contact on one line."
 */
export function coverLetterDescription(id: ExportPresetId, presetDescription: string): string {
  return `${presetDescription} ${describeCoverLetterLayout(coverLetterLayoutFor(id))}`;
}

/**
 * Asks for three fields that a ResumeTheme and an EditorialLayout both have, so one function
 * serves both lists. The group is passed in because neither type holds it.
 */
function presetOption(
  { id, label, description }: { id: ExportPresetId; label: string; description: string },
  group: ExportPresetOption["group"],
): ExportPresetOption {
  return { value: id, label, description: coverLetterDescription(id, description), group };
}

/** The layouts as the layout picker offers them. */
export const exportPresetOptions: readonly ExportPresetOption[] = [
  ...classicPresetIds.map((id) => presetOption(exportPresetCatalog[id], "classic")),
  ...editorialLayouts.map((layout) => presetOption(layout, "editorial")),
];
