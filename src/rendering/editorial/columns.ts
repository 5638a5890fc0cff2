import type { PdfBuiltinFont } from "#lib/resume/renderConfig";
import type { ResumeDocument, ResumeRole } from "../document";
import { experienceMetaLine, type LineSection } from "../documentLines";
import { bulletSpan, DASH_BULLETS, drawBullets } from "../pdf/blocks";
import {
  applyLook,
  drawLines,
  drawWrappedText,
  makeRoom,
  measureWrappedHeight,
  nextPage,
  type TextFlow,
  type TextLook,
} from "../pdf/flow";
import { setBuiltinFont } from "../pdf/fonts";
import { wrapText } from "../pdf/text";
import { createPdfWriter, currentPage, type PdfWriter, pageSize, setPdfFillColor } from "../pdf/writer";
import type { Rgb } from "../presets";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";

/**
 * A layout's builder: it draws a resume on a new page, or the given one, in the user's accent or else the layout's own.
 */
export function pdfBuilder<Looks>(
  looksOf: (accent?: Rgb) => Looks,
  draw: (writer: PdfWriter, document: ResumeDocument, looks: Looks) => void,
) {
  return (
    document: ResumeDocument,
    { accentRgb }: DocxStyle = DEFAULT_DOCX_STYLE,
    writer = createPdfWriter(document),
  ): PdfWriter => {
    draw(writer, document, looksOf(accentRgb ?? undefined));
    return writer;
  };
}

type Place = Pick<TextFlow, "x" | "width" | "y">;

interface ColumnPlaces extends Place {
  /** What is different on a page after the first. */
  laterPages(page: number): Partial<Place>;
  /** Free room at the foot of a page. */
  foot: number;
  paintPage?(): void;
}

export function openColumn(
  writer: PdfWriter,
  font: PdfBuiltinFont,
  { laterPages, foot, ...places }: ColumnPlaces,
): TextFlow {
  return {
    ...places,
    writer,
    selectFont: (face) => setBuiltinFont(writer, font, face),
    bottom: pageSize(writer).height - foot,
    enterPage: (flow) => {
      Object.assign(flow, laterPages(currentPage(writer)));
    },
  };
}

type Box = [x: number, y: number, width: number, height: number];

/** A filled rectangle, with round corners if it has a radius. */
export function fillBox(writer: PdfWriter, color: Rgb, [x, y, width, height]: Box, radius = 0): void {
  setPdfFillColor(writer, color);
  if (radius) writer.pdf.roundedRect(x, y, width, height, radius, radius, "F");
  else writer.pdf.rect(x, y, width, height, "F");
}

/** Draws or measures what stands further to the right than the rest of the column. */
export function indented<Result>(flow: TextFlow, indent: number, run: () => Result): Result {
  flow.x += indent;
  flow.width -= indent;
  const result = run();
  flow.x -= indent;
  flow.width += indent;
  return result;
}

/** Draws text to the right of a mark. What comes next stands below both, unless the text went on on another page. */
export function drawBesideMark(
  flow: TextFlow,
  mark: { width: number; height: number },
  draw: () => void,
): void {
  const { writer, y: top } = flow;
  const page = currentPage(writer);
  indented(flow, mark.width, draw);
  if (currentPage(writer) === page) flow.y = Math.max(flow.y, top + mark.height);
}

/** Draws a section's title. `firstBlock` is the room that what follows needs to start on the same page. */
export type DrawTitle<Looks> = (flow: TextFlow, title: string, looks: Looks, firstBlock: number) => void;

/** Room under each line of a section. */
const LINE_GAP = 4;

/** The sections that have entries. Each entry stays on one page, the first together with the section's title. */
export function drawLineSections<Looks extends ExperienceLooks>(
  flow: TextFlow,
  sections: readonly LineSection[],
  looks: Looks,
  drawTitle: DrawTitle<Looks>,
): void {
  const height = (entry: string[]) =>
    entry.reduce((sum, line) => sum + measureWrappedHeight(flow, line, looks.bullet) + LINE_GAP, 0);
  for (const { title, entries } of sections.filter((section) => section.entries.length > 0)) {
    drawTitle(flow, title, looks, height(entries[0]!));
    for (const entry of entries) {
      makeRoom(flow, height(entry));
      for (const line of entry) {
        drawWrappedText(flow, line, looks.bullet);
        flow.y += LINE_GAP;
      }
    }
  }
}

export interface ExperienceLooks {
  title: TextLook;
  meta: TextLook;
  bullet: TextLook;
}

/** Height of a role's title, company line and bullets together. */
export function measureExperience(
  flow: TextFlow,
  entry: ResumeRole,
  looks: ExperienceLooks,
  bullets = DASH_BULLETS,
): number {
  const meta = experienceMetaLine(entry);
  const heights = [
    measureWrappedHeight(flow, entry.roleTitle || entry.companyName, looks.title),
    meta ? measureWrappedHeight(flow, meta, looks.meta) : 0,
    ...entry.bullets.map(
      (bullet) => measureWrappedHeight(flow, bullet, looks.bullet, bulletSpan(flow, bullets)) + bullets.gap,
    ),
  ];
  return heights.reduce((sum, height) => sum + height, 0);
}

/** What stands below a role's title. `gap` is the room above the bullets. */
export function drawRoleText(
  flow: TextFlow,
  entry: ResumeRole,
  { meta, bullet }: ExperienceLooks,
  gap: number,
  bullets = DASH_BULLETS,
): void {
  const company = experienceMetaLine(entry);
  if (company) drawWrappedText(flow, company, meta);
  flow.y += gap;
  drawBullets(flow, entry.bullets, bullet, bullets);
}

interface RoleDrawing<Looks> {
  title: string;
  drawTitle: DrawTitle<Looks>;
  measureRole(flow: TextFlow, entry: ResumeRole, looks: Looks): number;
  drawRole(flow: TextFlow, entry: ResumeRole, looks: Looks, height: number): void;
}

/** Roles that each start where they fit as a whole, the first together with the section's title. */
export function drawRoles<Looks>(
  flow: TextFlow,
  { experience }: ResumeDocument,
  looks: Looks,
  { title, drawTitle, measureRole, drawRole }: RoleDrawing<Looks>,
): void {
  experience.forEach((entry, index) => {
    const height = measureRole(flow, entry, looks);
    if (index === 0) drawTitle(flow, title, looks, height);
    else makeRoom(flow, height);
    drawRole(flow, entry, looks, height);
  });
}

/** A coloured area behind a text. */
export interface TextPanel {
  /** Room between the panel and what stands before and after it. */
  above: number;
  below: number;
  /** Free room at the sides of the text. */
  left: number;
  right: number;
  /** From the panel's top to the first baseline. */
  textTop: number;
  /** What the panel is higher than its text. */
  padding: number;
  /** Free room that the page must have under the panel. */
  margin: number;
  paint(box: Box): void;
}

/** The room that a text and its panel need on one page. */
export function measurePanelText(
  flow: TextFlow,
  text: string,
  look: TextLook,
  { left, right, padding, margin }: TextPanel,
): number {
  return measureWrappedHeight(flow, text, look, { width: flow.width - left - right }) + padding + margin;
}

/** A text on its panel, if there is one. Both go on on the next page if they must. */
export function drawPanelText(flow: TextFlow, text: string, look: TextLook, panel: TextPanel): void {
  if (!text) return;
  const { left, right, textTop, padding } = panel;
  const { width } = flow;
  flow.y += panel.above;
  makeRoom(flow, measurePanelText(flow, text, look, panel));
  const lines = wrapText(flow.writer, text, width - left - right);
  while (lines.length > 0) {
    const fitting = Math.floor((flow.bottom - flow.y - padding) / look.lineHeight);
    const part = lines.splice(0, Math.max(1, fitting));
    const top = flow.y;
    const height = part.length * look.lineHeight + padding;
    panel.paint([flow.x, top, width, height]);
    applyLook(flow, look);
    flow.y = top + textTop;
    drawLines(flow, part, look, { indent: left, width: width - left - right });
    flow.y = top + height;
    if (lines.length > 0) nextPage(flow);
  }
  flow.y += panel.below;
}
