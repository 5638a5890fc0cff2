import type { ResumeExperience } from "../../lib/records/resume";
import type { PdfBuiltinFont } from "../../lib/resume/renderConfig";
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
import { currentPage, type PdfWriter } from "../pdf/writer";

type Place = Pick<TextFlow, "x" | "width" | "y">;

interface ColumnPlaces {
  firstPage: Place;
  /** What is different on the pages after the first. */
  laterPages(): Partial<Place>;
  bottom: number;
  paintPage?(): void;
}

export function openColumn(
  writer: PdfWriter,
  font: PdfBuiltinFont,
  { firstPage, laterPages, bottom, paintPage }: ColumnPlaces,
): TextFlow {
  return {
    writer,
    selectFont: (face) => setBuiltinFont(writer, font, face),
    ...firstPage,
    bottom,
    paintPage,
    enterPage: (flow) => {
      Object.assign(flow, laterPages());
    },
  };
}

/** Draws what stands further to the right than the rest of the column. */
export function indented(flow: TextFlow, indent: number, draw: () => void): void {
  flow.x += indent;
  flow.width -= indent;
  draw();
  flow.x -= indent;
  flow.width += indent;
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

/** Room under each line of a section. */
const LINE_GAP = 4;

/** Sections of lines that each stay on one page, the first together with its title. */
export function drawLineSections(
  flow: TextFlow,
  sections: readonly LineSection[],
  look: TextLook,
  drawTitle: (title: string, firstBlock: number) => void,
): void {
  const height = (line: string) => measureWrappedHeight(flow, line, look) + LINE_GAP;
  for (const { title, lines } of sections) {
    drawTitle(title, height(lines[0]));
    for (const line of lines) {
      makeRoom(flow, height(line));
      drawWrappedText(flow, line, look);
      flow.y += LINE_GAP;
    }
  }
}

type Entry = Required<ResumeExperience>;

export interface ExperienceLooks {
  title: TextLook;
  meta: TextLook;
  bullet: TextLook;
}

/** Height of a role's title, company line and bullets together. */
export function measureExperience(
  flow: TextFlow,
  entry: Entry,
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
  entry: Entry,
  { meta, bullet }: ExperienceLooks,
  gap: number,
  bullets = DASH_BULLETS,
): void {
  const company = experienceMetaLine(entry);
  if (company) drawWrappedText(flow, company, meta);
  flow.y += gap;
  drawBullets(flow, entry.bullets, bullet, bullets);
}

export interface RoleDrawing {
  measure(entry: Entry): number;
  drawTitle(firstBlock: number): void;
  draw(entry: Entry, height: number): void;
}

/** Roles that each start where they fit as a whole, the first together with the section's title. */
export function drawRoles(flow: TextFlow, entries: readonly Entry[], roles: RoleDrawing): void {
  entries.forEach((entry, index) => {
    const height = roles.measure(entry);
    if (index === 0) roles.drawTitle(height);
    else makeRoom(flow, height);
    roles.draw(entry, height);
  });
}

/** A coloured area behind a text. */
export interface TextPanel {
  /** Free room at the sides of the text. */
  left: number;
  right: number;
  /** From the panel's top to the first baseline. */
  textTop: number;
  /** What the panel is higher than its text. */
  padding: number;
  /** Free room that the page must have under the panel. */
  margin: number;
  paint(x: number, top: number, width: number, height: number): void;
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

/** A text on its panel, whose top is the column's current height. Both go on on the next page if they must. */
export function drawPanelText(flow: TextFlow, text: string, look: TextLook, panel: TextPanel): void {
  const { left, right, textTop, padding } = panel;
  const { width } = flow;
  makeRoom(flow, measurePanelText(flow, text, look, panel));
  const lines = wrapText(flow.writer, text, width - left - right);
  while (lines.length > 0) {
    const fitting = Math.floor((flow.bottom - flow.y - padding) / look.lineHeight);
    const part = lines.splice(0, Math.max(1, fitting));
    const top = flow.y;
    const height = part.length * look.lineHeight + padding;
    panel.paint(flow.x, top, width, height);
    applyLook(flow, look);
    flow.y = top + textTop;
    drawLines(flow, part, look, { indent: left, width: width - left - right });
    flow.y = top + height;
    if (lines.length > 0) nextPage(flow);
  }
}
