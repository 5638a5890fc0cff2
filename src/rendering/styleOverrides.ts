/*
 * Turns a user's style overrides into the two shapes that the renderers read. Classic layouts get
 * a changed copy of their theme plus page scales; editorial layouts get a small record in which
 * null means "keep your own". Both paths resolve the overrides first and return a shared neutral
 * value when nothing is active, so callers must not modify what they receive.
 */
import type { StyleOverrides } from "#lib/records/renderConfig";
import {
  getResumeFont,
  getResumeFontSpec,
  resolveStyleOverrides,
  roundToHundredths,
} from "#lib/resume/renderConfig";
import type { ResumeTheme, Rgb } from "./presets";

/** How a user's margins and line spacing scale the page of a classic layout. */
export interface ClassicPageLayout {
  /**
   * A factor and not a length: 0.5 turns a left edge of 40 points into 20.
   */
  marginScale: number;
  lineSpacingScale: number;
}

export const NEUTRAL_PAGE_LAYOUT: ClassicPageLayout = { marginScale: 1, lineSpacingScale: 1 };

export function applyStyleOverrides(
  theme: ResumeTheme,
  overrides?: StyleOverrides,
): { theme: ResumeTheme; layout: ClassicPageLayout } {
  const { active, fontFamily, fontScale, accentHex, accentRgb, marginScale, lineSpacingScale } =
    resolveStyleOverrides(overrides);
  // Hands back the caller's theme itself, not a copy.
  if (!active) return { theme, layout: NEUTRAL_PAGE_LAYOUT };
  // Rounding keeps sizes free of long fractions. A name of 22 points at scale 1.25 becomes 27.5.
  const scaled = (size: number) => roundToHundredths(size * fontScale);
  // Later spreads win, so the chosen font replaces the theme's font fields. Hex and RGB accent are
  // set together or not at all, which keeps titleHex and titleRgb the same colour.
  return {
    theme: {
      ...theme,
      ...(fontFamily && getResumeFontSpec(fontFamily)),
      nameSizePt: scaled(theme.nameSizePt),
      headlineSizePt: scaled(theme.headlineSizePt),
      sectionTitleSizePt: scaled(theme.sectionTitleSizePt),
      bodySizePt: scaled(theme.bodySizePt),
      ...(accentHex && accentRgb && { titleHex: accentHex, titleRgb: accentRgb }),
    },
    layout: { marginScale, lineSpacingScale },
  };
}

/** The overrides as the editorial layouts read them; null leaves a layout's own choice. */
export interface DocxStyle {
  font: string | null;
  accentHex: string | null;
  accentRgb: Rgb | null;
  fontScale: number;
  spacingScale: number;
  marginScale: number;
}

export const DEFAULT_DOCX_STYLE: DocxStyle = {
  font: null,
  accentHex: null,
  accentRgb: null,
  fontScale: 1,
  spacingScale: 1,
  marginScale: 1,
};

export function docxStyleFromOverrides(overrides?: StyleOverrides): DocxStyle {
  const { active, fontFamily, lineSpacingScale, ...style } = resolveStyleOverrides(overrides);
  if (!active) return DEFAULT_DOCX_STYLE;
  // An unknown font, or one without a DOCX name, ends as null, so the layout keeps its own.
  return {
    font: (fontFamily && getResumeFont(fontFamily)?.docxFont) || null,
    accentHex: style.accentHex,
    accentRgb: style.accentRgb,
    fontScale: style.fontScale,
    spacingScale: lineSpacingScale,
    marginScale: style.marginScale,
  };
}
