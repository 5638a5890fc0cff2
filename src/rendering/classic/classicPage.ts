import { applyLook, makeRoom, openPageColumn, type TextFlow, type TextLook } from "../pdf/flow";
import { setPdfFont } from "../pdf/fonts";
import { drawText } from "../pdf/text";
import { type PdfWriter, setPdfDrawColor } from "../pdf/writer";
import type { ResumeTheme, SectionRule } from "../presets";
import type { ClassicPageLayout } from "../styleOverrides";

export interface ClassicPage {
  flow: TextFlow;
  theme: ResumeTheme;
  body: TextLook;
  lineSpacing: number;
  /** Free room that a section or a role needs to start on a page. */
  startRoom: number;
}

export function openPage(writer: PdfWriter, theme: ResumeTheme, layout: ClassicPageLayout): ClassicPage {
  const margin = Math.round(40 * layout.marginScale);
  // The name stands on this line, and reaches above it with its accents.
  const top = Math.max(Math.round(42 * layout.marginScale), Math.ceil(theme.nameSizePt * 1.15));
  return {
    flow: openPageColumn(writer, (face) => setPdfFont(writer, theme, face), { margin, top }),
    theme,
    body: {
      size: theme.bodySizePt,
      color: theme.bodyRgb,
      lineHeight: (theme.bodySizePt + 3) * layout.lineSpacingScale,
      align: "start",
      justify: true,
    },
    lineSpacing: layout.lineSpacingScale,
    startRoom: 3 * 14 * layout.lineSpacingScale,
  };
}

export function drawSectionRule({ flow, theme }: ClassicPage, y: number, dotted = false): void {
  const { pdf } = flow.writer;
  setPdfDrawColor(flow.writer, theme.ruleRgb);
  pdf.setLineWidth(0.5);
  if (dotted) pdf.setLineDashPattern([2, 2], 0);
  pdf.line(flow.x, y, flow.x + flow.width, y);
  if (dotted) pdf.setLineDashPattern([], 0);
}

/** Where the rules under a section title stand, counted from the first one. */
const rulesUnderTitle: Partial<Record<SectionRule, number[]>> = {
  underline: [0],
  dottedUnderline: [0],
  doubleUnderline: [0, 3],
};

/** A title never stands alone at the end of a page: `firstBlock` is the room that what follows needs to start. */
export function drawPdfSectionTitle(page: ClassicPage, title: string, firstBlock: number): void {
  const { flow, theme } = page;
  const size = theme.sectionTitleSizePt;
  const rules = rulesUnderTitle[theme.sectionRule] ?? [];
  const overline = theme.sectionRule === "overline";
  // Letters are about as high as their size: so much keeps the tallest clear of a rule.
  const underRule = size + 2;
  const toRule = size * 0.35 + 2;
  const toText = rules.length > 0 ? toRule + rules[rules.length - 1]! + underRule : size + 6;
  makeRoom(flow, Math.max(page.startRoom, 12 + (overline ? underRule : 0) + toText + firstBlock));
  flow.y += 12;
  if (overline) {
    drawSectionRule(page, flow.y);
    flow.y += underRule;
  }
  applyLook(flow, { face: "bold", size, color: theme.titleRgb, lineHeight: size });
  drawText(flow.writer, title.toUpperCase(), flow.x, flow.y);
  for (const offset of rules) {
    drawSectionRule(page, flow.y + toRule + offset, theme.sectionRule === "dottedUnderline");
  }
  flow.y += toText;
}
