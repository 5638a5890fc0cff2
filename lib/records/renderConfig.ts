import type { ResumeSectionKey } from "./resume";

/** The fifteen layouts a resume can be exported in, in the order in which they are offered. */
export const EXPORT_PRESET_IDS = [
  "default",
  "academic",
  "systemSans",
  "modernClean",
  "classicSerif",
  "palatino",
  "garamond",
  "cambria",
  "franklin",
  "bookAntiqua",
  "beacon",
  "aurora",
  "summit",
  "ledger",
  "harbor",
] as const;
export type ExportPresetId = (typeof EXPORT_PRESET_IDS)[number];

/** "external-pdf" marks a result whose document is an uploaded or copied PDF; it is never offered as a choice. */
export type RenderThemeId = ExportPresetId | "external-pdf";

export type ExportFormat = "pdf" | "docx";

/** What the user changed about a layout; a record without fields overrides nothing. */
export interface StyleOverrides {
  fontFamily?: string;
  fontScale?: number;
  /** Six upper-case hex digits without "#". */
  accentColor?: string;
  marginScale?: number;
  lineSpacing?: number;
}

/** The form the renderers read. */
export interface ResolvedStyleOverrides {
  fontFamily: string | null;
  fontScale: number;
  accentHex: string | null;
  accentRgb: [number, number, number] | null;
  marginScale: number;
  lineSpacingScale: number;
  active: boolean;
}

/** The rendering choice frozen into a result. */
export interface RenderConfig {
  version: 1;
  renderTheme: RenderThemeId;
  hiddenSections?: ResumeSectionKey[];
  styleOverrides?: StyleOverrides;
}
