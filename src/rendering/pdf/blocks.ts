import { directionMark, startsAtRight } from "../direction";
import type { ExtraSectionBlock, ExtraSectionRow } from "../documentLines";
import {
  applyLook,
  drawLines,
  drawWrappedText,
  makeRoom,
  measureTextStart,
  measureWrappedHeight,
  startHeight,
  type TextFlow,
  type TextLook,
  type TextSpan,
} from "./flow";
import { drawText, textWidth, wrapText } from "./text";

export interface BulletStyle {
  mark: string;
  markIndent: number;
  textIndent: number;
  /** Room left free at the right edge. */
  inset: number;
  /** Room after each bullet. */
  gap: number;
}

export const DASH_BULLETS: BulletStyle = { mark: "-", markIndent: 0, textIndent: 12, inset: 2, gap: 4 };

export function bulletSpan(flow: TextFlow, { textIndent, inset }: BulletStyle = DASH_BULLETS): TextSpan {
  return { indent: textIndent, width: Math.max(40, flow.width - textIndent - inset) };
}

/** The room that a bullet needs to start on a page. A short one takes the last one along, which never stands alone. */
export function measureBulletStart(
  flow: TextFlow,
  items: readonly string[],
  index: number,
  look: TextLook,
  bullets: BulletStyle = DASH_BULLETS,
): number {
  if (index >= items.length) return 0;
  const span = bulletSpan(flow, bullets);
  const start = measureTextStart(flow, items[index]!, look, span);
  const isLastButOne = index === items.length - 2;
  const isShort = isLastButOne && start === measureWrappedHeight(flow, items[index]!, look, span);
  return isShort ? start + bullets.gap + measureTextStart(flow, items[index + 1]!, look, span) : start;
}

export function drawBullets(
  flow: TextFlow,
  items: readonly string[],
  look: TextLook,
  bullets: BulletStyle = DASH_BULLETS,
): void {
  const span = bulletSpan(flow, bullets);
  items.forEach((item, index) => {
    makeRoom(flow, measureBulletStart(flow, items, index, look, bullets) - look.lineHeight);
    const { mark, markIndent, inset } = bullets;
    if (startsAtRight(item)) {
      drawText(flow.writer, mark, flow.x + flow.width - markIndent, flow.y, { align: "right" });
      drawWrappedText(flow, item, look, { ...span, indent: inset });
    } else {
      drawText(flow.writer, mark, flow.x + markIndent, flow.y);
      drawWrappedText(flow, item, look, span);
    }
    flow.y += bullets.gap;
  });
}

export interface LookedText {
  text: string;
  look: TextLook;
}

/** Free room between two texts on one line. */
const MIDDLE_GAP = 12;

/**
 * A text at the right edge, level with what `drawLeft` draws in the width that is left. The caller sees to it that both
 * fit the page.
 */
export function drawBeside(flow: TextFlow, right: LookedText, drawLeft: (width: number) => void): void {
  applyLook(flow, right.look);
  const rightWidth = Math.min(Math.ceil(textWidth(flow.writer, right.text)), flow.width / 2);
  const top = flow.y;
  drawLeft(flow.width - (rightWidth && rightWidth + MIDDLE_GAP));
  const end = flow.y;
  flow.y = top;
  const span = { indent: flow.width - rightWidth, width: rightWidth };
  if (right.text) drawWrappedText(flow, right.text, { ...right.look, align: "right" }, span);
  flow.y = Math.max(end, flow.y);
}

/** The most room that `drawOpposite` takes. */
export function measureOpposite(flow: TextFlow, left: LookedText, right: LookedText): number {
  const half = flow.width / 2;
  const leftWidth = right.text ? half - MIDDLE_GAP : flow.width;
  return Math.max(
    measureWrappedHeight(flow, left.text, left.look, { width: leftWidth }),
    measureWrappedHeight(flow, right.text, right.look, { width: half }),
  );
}

/** Two texts on one baseline, the second at the right edge; where they would meet, they wrap. */
export function drawOpposite(flow: TextFlow, left: LookedText, right: LookedText): void {
  makeRoom(flow, measureOpposite(flow, left, right) - left.look.lineHeight);
  drawBeside(flow, right, (width) => {
    if (left.text) drawWrappedText(flow, left.text, left.look, { width });
  });
}

/** Beside a label that leaves less room than this the text starts on a line of its own. */
const LABEL_VALUE_MIN_WIDTH = 48;

/** A label and the text that goes on behind it, over the whole width from the second line on. */
export function writePdfLabelValue(
  flow: TextFlow,
  label: LookedText,
  text: LookedText,
  width = flow.width,
): void {
  const { writer } = flow;
  applyLook(flow, label.look);
  const labelWidth = textWidth(writer, label.text);
  const room = width - labelWidth;
  if (!label.text || !text.text || room < LABEL_VALUE_MIN_WIDTH) {
    const lines = [label, text].filter((part) => part.text);
    if (lines.length > 1) {
      const labelHeight = measureWrappedHeight(flow, label.text, label.look, { width });
      makeRoom(
        flow,
        labelHeight + measureTextStart(flow, text.text, text.look, { width }) - text.look.lineHeight,
      );
    }
    for (const line of lines) drawWrappedText(flow, line.text.trimStart(), line.look, { width });
    return;
  }
  applyLook(flow, text.look);
  const mark = directionMark(label.text + text.text);
  const [first, ...rest] = wrapText(writer, mark + text.text, width, room);
  const { lineHeight } = text.look;
  makeRoom(flow, startHeight(rest.length + 1, lineHeight) - lineHeight);
  // The label is read first, on whichever side that is.
  const align = startsAtRight(mark) ? "right" : "left";
  const isHeading = text.look.align !== "start" && rest.length === 0;
  const end = isHeading ? labelWidth + textWidth(writer, first!) : width;
  const placeAfter = (used: number) => flow.x + (align === "right" ? end - used : used);
  applyLook(flow, label.look);
  drawText(writer, mark + label.text, placeAfter(0), flow.y, { align });
  applyLook(flow, text.look);
  const fillWidth = text.look.justify && rest.length > 0 ? room : undefined;
  drawText(writer, first!, placeAfter(labelWidth), flow.y, { align, fillWidth });
  flow.y += lineHeight;
  drawLines(flow, rest, { ...text.look, align }, { width });
}

export interface ExtraRowLooks {
  title: TextLook;
  meta: TextLook;
  detail: TextLook;
  /** Room after each entry. */
  gap: number;
}

const rowParts = ["title", "meta", "detail"] as const;

export function measureExtraRow(flow: TextFlow, row: ExtraSectionRow, looks: ExtraRowLooks): number {
  return rowParts
    .filter((part) => row[part])
    .reduce((height, part) => height + measureWrappedHeight(flow, row[part], looks[part]), 0);
}

export function writePdfExtraRows(flow: TextFlow, { rows }: ExtraSectionBlock, looks: ExtraRowLooks): void {
  for (const row of rows) {
    makeRoom(flow, measureExtraRow(flow, row, looks) - looks.detail.lineHeight);
    for (const part of rowParts) {
      if (row[part]) drawWrappedText(flow, row[part], looks[part]);
    }
    flow.y += looks.gap;
  }
}
