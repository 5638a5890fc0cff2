/*
 * Turns loosely typed style and theme settings into the checked values used for rendering a
 * resume, and holds the table of fonts to choose from. Stored values pass through
 * normalizeStyleOverrides, which drops what is invalid or equal to the default; readStyleOverrides
 * then reduces an empty outcome to undefined. That undefined is the signal on which the profile
 * maps omit or remove an entry and the render configuration omits its style. Renderers get the
 * filled-in form from resolveStyleOverrides, and file names the short form from styleOverridesKey.
 */
import {
  EXPORT_PRESET_IDS,
  type RenderConfig,
  type RenderThemeId,
  type ResolvedStyleOverrides,
  type StyleOverrides,
} from "../records/renderConfig";
import { asRecord, isFiniteNumber, ownEntry, trimmedText, withoutMissing } from "../values";
import {
  profileSettings,
  readProfileSettings,
  type SettingsByProfileId,
  withProfileSettings,
} from "./profileSettings";
import { normalizeHiddenSections } from "./sections";

// Fonts

export const WINDOWS_FONTS_DIR = "C:\\Windows\\Fonts";

/**
 * Both belong to the standard PDF fonts, which can be used without embedding a file.
 */
export type PdfBuiltinFont = "helvetica" | "times";

/** Paths of the TrueType files of one family, with others to try after the first. */
export interface WindowsFontFiles {
  regular: string;
  bold: string;
  regularAlternates?: string[];
  boldAlternates?: string[];
}

export interface ResumeFont {
  id: string;
  label: string;
  /** The name written into DOCX runs. */
  docxFont: string;
  /** The family under which the PDF writer registers embedded files. */
  pdfFamily: string;
  /** What the PDF writer uses when no file can be embedded. */
  pdfBuiltinFallback: PdfBuiltinFont;
  /**
   * Left out for fonts without files of their own, such as "inter", which relies on
   * windowsFallbackId.
   */
  windows?: WindowsFontFiles;
  /** The font whose files are embedded when this one's own are missing. */
  windowsFallbackId?: string;
}

/**
 * A flat view of one font, filled by getResumeFontSpec. It carries no file paths; those stay in
 * ResumeFont.
 */
export interface ResumeFontSpec {
  fontId: string;
  fontLabel: string;
  docxFont: string;
  pdfFontFamily: string;
  pdfBuiltinFallback: PdfBuiltinFont;
  /**
   * Starts out equal to pdfBuiltinFallback.
   */
  pdfFont: PdfBuiltinFont;
}

/**
 * Only builds the path; whether the file exists is not checked here.
 */
function windowsFont(fileName: string): string {
  return `${WINDOWS_FONTS_DIR}\\${fileName}`;
}

function windowsFiles(regular: string, bold: string): WindowsFontFiles {
  return { regular: windowsFont(regular), bold: windowsFont(bold) };
}

/**
 * Three rows share this one object, so a change made to it in place would show in all of them.
 */
const arialFiles = windowsFiles("arial.ttf", "arialbd.ttf");

/**
 * A row that has a fallback but no files must hold the fourth place with undefined.
 */
type FontRow = [
  id: string,
  label: string,
  builtin: PdfBuiltinFont,
  windows?: WindowsFontFiles,
  fallbackId?: string,
];

/**
 * Row order becomes the order of RESUME_FONTS and its options, which holds as long as no id looks
 * like an integer, since objects list such keys first. A fallback id must name another row's id;
 * its type is a plain string, so the compiler does not check this.
 */
const fontRows: FontRow[] = [
  ["calibri", "Calibri", "helvetica", windowsFiles("calibri.ttf", "calibrib.ttf")],
  ["aptos", "Aptos", "helvetica", windowsFiles("Aptos.ttf", "Aptos-Bold.ttf"), "calibri"],
  ["segoeUi", "Segoe UI", "helvetica", windowsFiles("segoeui.ttf", "segoeuib.ttf")],
  ["inter", "Inter", "helvetica", undefined, "segoeUi"],
  ["roboto", "Roboto", "helvetica", undefined, "arial"],
  ["sourceSansPro", "Source Sans Pro", "helvetica", undefined, "arial"],
  ["lato", "Lato", "helvetica", undefined, "calibri"],
  ["openSans", "Open Sans", "helvetica", undefined, "arial"],
  ["helvetica", "Helvetica", "helvetica", arialFiles, "arial"],
  ["helveticaNeue", "Helvetica Neue", "helvetica", arialFiles, "arial"],
  ["avenir", "Avenir", "helvetica", undefined, "calibri"],
  ["avenirNext", "Avenir Next", "helvetica", undefined, "calibri"],
  ["futura", "Futura", "helvetica", undefined, "calibri"],
  ["gillSans", "Gill Sans", "helvetica", undefined, "segoeUi"],
  ["arial", "Arial", "helvetica", arialFiles],
  ["verdana", "Verdana", "helvetica", windowsFiles("verdana.ttf", "verdanab.ttf")],
  [
    "cambria",
    "Cambria",
    "times",
    {
      ...windowsFiles("georgia.ttf", "cambriab.ttf"),
      regularAlternates: [windowsFont("times.ttf")],
      boldAlternates: [windowsFont("georgiab.ttf"), windowsFont("cambriaz.ttf")],
    },
    "georgia",
  ],
  ["georgia", "Georgia", "times", windowsFiles("georgia.ttf", "georgiab.ttf")],
  ["poppins", "Poppins", "helvetica", undefined, "calibri"],
  ["montserrat", "Montserrat", "helvetica", undefined, "segoeUi"],
];

/** The fonts a resume can be set in, by id, in the order in which they are offered. */
export const RESUME_FONTS: Readonly<Record<string, ResumeFont>> = Object.fromEntries(
  fontRows.map(([id, label, pdfBuiltinFallback, windows, windowsFallbackId]) => [
    id,
    {
      id,
      label,
      docxFont: label,
      pdfFamily: `KV-${label.replaceAll(" ", "")}`,
      pdfBuiltinFallback,
      ...(windows && { windows }),
      ...(windowsFallbackId && { windowsFallbackId }),
    },
  ]),
);

export const RESUME_FONT_OPTIONS = Object.values(RESUME_FONTS).map(({ id, label }) => ({ id, label }));
/**
 * A set knows only the ids put into it, so a stored name such as "constructor" is not taken for a
 * font.
 */
export const RESUME_FONT_IDS: ReadonlySet<string> = new Set(Object.keys(RESUME_FONTS));

/**
 * Accepts any text and answers undefined for an unknown id, unlike getResumeFontSpec.
 */
export function getResumeFont(fontId: string): ResumeFont | undefined {
  return ownEntry(RESUME_FONTS, fontId);
}

/** `fontId` must be an id of the table. */
export function getResumeFontSpec(fontId: string): ResumeFontSpec {
  // The "!" only quiets the type checker. For an id such as "unknown" the lookup gives undefined
  // and reading font.id throws.
  const font = RESUME_FONTS[fontId]!;
  return {
    fontId: font.id,
    fontLabel: font.label,
    docxFont: font.docxFont,
    pdfFontFamily: font.pdfFamily,
    pdfBuiltinFallback: font.pdfBuiltinFallback,
    pdfFont: font.pdfBuiltinFallback,
  };
}

// Style overrides

export interface ScaleRange {
  min: number;
  max: number;
  /**
   * The scale that counts as no override.
   */
  default: number;
}

/**
 * The default of 1 here and in the next two ranges must agree with the 1 that
 * resolveStyleOverrides fills in for a missing scale.
 */
export const FONT_SCALE_RANGE: ScaleRange = { min: 0.8, max: 1.25, default: 1 };
export const MARGIN_SCALE_RANGE: ScaleRange = { min: 0.5, max: 1.75, default: 1 };
export const LINE_SPACING_RANGE: ScaleRange = { min: 0.85, max: 1.8, default: 1 };

export type StyleOverridesByProfileId = SettingsByProfileId<StyleOverrides>;

/** 0.999 differs from 1 by a hair more than 0.001 in binary fractions, and must still count as no override. */
const NO_OVERRIDE_TOLERANCE = 0.001 + 1e-9;

/**
 * Expects min <= max. NaN would pass through unclamped, so normalizeScale rejects it beforehand.
 */
export function clampToRange(value: number, range: ScaleRange): number {
  return Math.min(range.max, Math.max(range.min, value));
}

export function roundToHundredths(value: number): number {
  return Math.round(value * 100) / 100;
}

/**
 * The order matters: clamp, compare with the default, then round. 1.3 is clamped to 1.25 and kept;
 * 1.0005 is within the tolerance and dropped; 1.002 is outside it, so it stays as an explicit 1
 * after rounding.
 */
function normalizeScale(value: unknown, range: ScaleRange): number | undefined {
  if (!isFiniteNumber(value)) return undefined;
  const scale = clampToRange(value, range);
  return Math.abs(scale - range.default) <= NO_OVERRIDE_TOLERANCE ? undefined : roundToHundredths(scale);
}

/** Six upper-case hex digits; "#0f8" becomes "00FF88". */
export function normalizeAccentColor(value: unknown): string | undefined {
  // Removes a single leading "#", so "##0f8" keeps one and fails both patterns. Upper-casing first
  // lets the patterns test A-F alone and gives equal colours one spelling.
  const digits = trimmedText(value).replace(/^#/, "").toUpperCase();
  if (/^[0-9A-F]{6}$/.test(digits)) return digits;
  // "$&" stands for the matched digit, so each one is written twice.
  return /^[0-9A-F]{3}$/.test(digits) ? digits.replace(/./g, "$&$&") : undefined;
}

/**
 * Takes digits without "#", in either case; anything else counts as black. "1A2B3C" gives [26, 43,
 * 60].
 */
export function hexToRgb(hex: string): [number, number, number] {
  const digits = /^[0-9A-F]{6}$/i.test(hex) ? hex : "000000";
  const channel = (start: number) => Number.parseInt(digits.slice(start, start + 2), 16);
  return [channel(0), channel(2), channel(4)];
}

/**
 * Builds a new object from five named fields, so unknown stored keys are lost. One bad field is
 * dropped without affecting the others.
 */
export function normalizeStyleOverrides(value: unknown): StyleOverrides {
  const stored = asRecord(value);
  const { fontFamily } = stored;
  return withoutMissing<StyleOverrides>({
    fontFamily: typeof fontFamily === "string" && RESUME_FONT_IDS.has(fontFamily) ? fontFamily : undefined,
    fontScale: normalizeScale(stored.fontScale, FONT_SCALE_RANGE),
    accentColor: normalizeAccentColor(stored.accentColor),
    marginScale: normalizeScale(stored.marginScale, MARGIN_SCALE_RANGE),
    lineSpacing: normalizeScale(stored.lineSpacing, LINE_SPACING_RANGE),
  });
}

/**
 * Compares with undefined and not by truth, so an explicit scale of 1 still counts as an override.
 * A new style field has to be added to this list, or settings holding only that field would be
 * treated as empty.
 */
export function hasStyleOverrides(overrides: StyleOverrides | null | undefined): boolean {
  if (!overrides) return false;
  const { fontFamily, fontScale, accentColor, marginScale, lineSpacing } = overrides;
  return [fontFamily, fontScale, accentColor, marginScale, lineSpacing].some((field) => field !== undefined);
}

/** Tells rendered variants apart in file names and cache keys; "" without overrides. */
export function styleOverridesKey(overrides: StyleOverrides | null | undefined): string {
  const { fontFamily, fontScale, accentColor, marginScale, lineSpacing } = overrides ?? {};
  // Passes undefined through, so that the part is left out below. Rounding is needed because 1.1 *
  // 100 is slightly more than 110 in binary fractions.
  const percent = (scale: number | undefined) => scale && Math.round(scale * 100);
  // Letters and order are part of the key; changing either gives the same style a different key.
  // Font "georgia" at 1.1 with colour 1A2B3C reads "fgeorgias110c1A2B3C".
  const parts: [letter: string, value: string | number | undefined][] = [
    ["f", fontFamily],
    ["s", percent(fontScale)],
    ["c", accentColor],
    ["m", percent(marginScale)],
    ["l", percent(lineSpacing)],
  ];
  return parts.map(([letter, value]) => (value === undefined ? "" : `${letter}${value}`)).join("");
}

/**
 * Normalizes again, so raw stored input is accepted as well as clean overrides. Missing font and
 * colour become null and missing scales 1, while `active` tells whether anything was set at all.
 */
export function resolveStyleOverrides(value: unknown): ResolvedStyleOverrides {
  const overrides = normalizeStyleOverrides(value);
  const accentHex = overrides.accentColor ?? null;
  return {
    fontFamily: overrides.fontFamily ?? null,
    fontScale: overrides.fontScale ?? 1,
    accentHex,
    accentRgb: accentHex ? hexToRgb(accentHex) : null,
    marginScale: overrides.marginScale ?? 1,
    lineSpacingScale: overrides.lineSpacing ?? 1,
    active: hasStyleOverrides(overrides),
  };
}

/**
 * Makes "nothing set" undefined and not {}, as the profile map helpers and withoutMissing expect.
 */
function readStyleOverrides(value: unknown): StyleOverrides | undefined {
  const overrides = normalizeStyleOverrides(value);
  return hasStyleOverrides(overrides) ? overrides : undefined;
}

export function normalizeStyleOverridesByProfile(value: unknown): StyleOverridesByProfileId {
  return readProfileSettings(value, readStyleOverrides);
}

export function styleOverridesForProfile(
  map: StyleOverridesByProfileId | null | undefined,
  profileId: string | null | undefined,
): StyleOverrides {
  // Without an entry the caller gets a new empty object on each call, so the answer should not be
  // compared by identity.
  return profileSettings(map, profileId) ?? {};
}

/**
 * Overrides that normalize to nothing, such as a font scale of 1, remove the profile's entry.
 */
export function setProfileStyleOverrides(
  map: StyleOverridesByProfileId,
  profileId: string | null | undefined,
  overrides: unknown,
): StyleOverridesByProfileId {
  return withProfileSettings(map, profileId, readStyleOverrides(overrides));
}

// Render configuration

export const RENDER_THEME_IDS: ReadonlySet<string> = new Set([...EXPORT_PRESET_IDS, "external-pdf"]);

export function normalizeRenderTheme(value: unknown): RenderThemeId | undefined {
  const theme = trimmedText(value);
  // The cast holds because membership in the set was just checked.
  return RENDER_THEME_IDS.has(theme) ? (theme as RenderThemeId) : undefined;
}

/** Undefined when neither the value nor the fallback names a theme. */
export function normalizeRenderConfig(
  value: unknown,
  fallbackTheme?: RenderThemeId,
): RenderConfig | undefined {
  const stored = asRecord(value);
  // An unknown stored theme gives way to the fallback, which is taken as it is, without a check.
  const renderTheme = normalizeRenderTheme(stored.renderTheme) ?? fallbackTheme;
  if (!renderTheme) return undefined;
  // A stored PDF is not styled by a theme, so hidden sections and overrides are discarded even
  // when present.
  if (renderTheme === "external-pdf") return { version: 1, renderTheme };
  const hiddenSections = normalizeHiddenSections(stored.hiddenSections);
  return withoutMissing<RenderConfig>({
    version: 1,
    renderTheme,
    hiddenSections: hiddenSections.length > 0 ? hiddenSections : undefined,
    styleOverrides: readStyleOverrides(stored.styleOverrides),
  });
}

/** The rendering choice to freeze into a new result. */
export function buildRenderConfig(
  renderTheme: RenderThemeId,
  hiddenSections?: unknown,
  styleOverrides?: unknown,
): RenderConfig {
  // The theme is passed as value and as fallback, so even one missing from the set is kept. The
  // literal after "??" is reached only for an empty theme.
  return (
    normalizeRenderConfig({ renderTheme, hiddenSections, styleOverrides }, renderTheme) ?? {
      version: 1,
      renderTheme,
    }
  );
}
