import type { Font } from "jspdf";
import {
  directionMark,
  hasRightToLeft,
  LEFT_TO_RIGHT_MARK,
  RIGHT_TO_LEFT_MARK,
  runsRightToLeft,
} from "../direction";
import { UNSEEN_LAM, withArabicForms } from "./arabic";
import { inVisualOrder } from "./visualOrder";
import type { PdfFontStyle, PdfWriter } from "./writer";

export type PdfAlign = "left" | "center" | "right";

/** What the PDF library keeps of a font; only an embedded one can look up glyphs. */
interface FontMetadata {
  characterToGlyph?(code: number): number;
}

/** Built-in fonts hold a few letters more, but the library only guesses the widths of those. */
const builtinLetters = /^[ -~\u00a0-\u00ff•]$/;

function hasLetter(font: Font, letter: string): boolean {
  const metadata: FontMetadata = font.metadata;
  if (!metadata.characterToGlyph) return builtinLetters.test(letter);
  return letter.length === 1 && metadata.characterToGlyph(letter.charCodeAt(0)) > 0;
}

/** Width of a letter at size 1, or undefined when the font lacks it. */
function letterAdvance(writer: PdfWriter, font: Font, letter: string): number | undefined {
  const advances = writer.advances.get(font.id) ?? new Map<string, number | undefined>();
  writer.advances.set(font.id, advances);
  if (!advances.has(letter)) {
    const [width] = hasLetter(font, letter) ? writer.pdf.getCharWidthsArray(letter, { font }) : [];
    advances.set(letter, width);
  }
  return advances.get(letter);
}

/** Those of the letters that the current font lacks. */
export function missingLetters(writer: PdfWriter, letters: string): string {
  const font = writer.pdf.getFont();
  return [...letters].filter((letter) => letterAdvance(writer, font, letter) === undefined).join("");
}

/** They have done their work when a line is drawn. Some fonts show them. */
const UNSEEN = [LEFT_TO_RIGHT_MARK, RIGHT_TO_LEFT_MARK, "\u200c", "\u200d"];

interface TextRun {
  font: Font;
  text: string;
  width: number;
}

/**
 * The text cut where the font changes, because the current one lacks letters. A letter that no font has is left out:
 * the PDF library would drop the rest of the text with it.
 */
function textRuns(writer: PdfWriter, text: string): TextRun[] {
  const current = writer.pdf.getFont();
  const fonts = [current, ...writer.lenders[current.fontStyle as PdfFontStyle]];
  const size = writer.pdf.getFontSize();
  const runs: TextRun[] = [];
  for (const letter of text) {
    if (UNSEEN.includes(letter)) continue;
    const run = runs.at(-1);
    const font =
      (letter === " " || letter === UNSEEN_LAM) && run
        ? run.font
        : fonts.find((candidate) => letterAdvance(writer, candidate, letter) !== undefined);
    if (!font) continue;
    const width = (letterAdvance(writer, font, letter) ?? 0) * size;
    if (run?.font === font) {
      run.text += letter;
      run.width += width;
    } else runs.push({ font, text: letter, width });
  }
  return runs;
}

/** Its letters have their form, and with it their width, from their neighbours. */
const joined = (text: string) => (hasRightToLeft(text) ? withArabicForms(text) : text);

export function textWidth(writer: PdfWriter, text: string): number {
  return textRuns(writer, joined(text)).reduce((width, run) => width + run.width, 0);
}

/**
 * A word with the blanks before it. Chinese and Japanese break after every character, but no line starts with a closing
 * mark or ends with an opening one.
 */
const words =
  /( *)([([「『【〈《〔]*[\u2e80-\u9fff\uf900-\ufaff\uff00-\uffef][)\]」』】〉》〕、。,.!?:;%・ー々ぁぃぅぇぉっゃゅょァィゥェォッャュョ]*|[^ \u2e80-\u9fff\uf900-\ufaff\uff00-\uffef]+)/g;

/** Room that is only missing through rounding counts as there. */
const ROUNDING = 0.01;

/** How many of a word's letters fit the width, at least one. */
function fittingLetters(writer: PdfWriter, word: string, width: number): number {
  let used = 0;
  for (let index = 0; index < word.length; index++) {
    used += textWidth(writer, word[index]!);
    if (used > width + ROUNDING) return Math.max(1, index);
  }
  return word.length;
}

/**
 * Where a word is cut of which this much fits. A double name parts behind its hyphen. An address never does: programs
 * that read the file take a hyphen at a line's end away.
 */
function cutPlace(fitting: string, isAddress: boolean): number {
  const after = (marks: RegExp) => marks.exec(fitting)?.[0].length ?? 0;
  if (isAddress) return after(/^.{8,}[/@]/) || after(/^.{8,}[_.?&=]/) || after(/^.*[^-]/) || fitting.length;
  const niceEnd = after(/^.*[/_.?&=,]/);
  return after(/^.+-/) || (niceEnd > fitting.length / 2 ? niceEnd : fitting.length);
}

/** Cuts a word that is longer than a line. */
function splitLongWord(writer: PdfWriter, word: string, width: number): string[] {
  const parts: string[] = [];
  let rest = word;
  for (let end = fittingLetters(writer, rest, width); end < rest.length; ) {
    const cut = cutPlace(rest.slice(0, end), /@|\.\w+\//.test(word));
    parts.push(rest.slice(0, cut));
    rest = rest.slice(cut);
    end = fittingLetters(writer, rest, width);
  }
  return [...parts, rest];
}

function wrapParagraph(writer: PdfWriter, text: string, widthOfLine: (index: number) => number): string[] {
  const lines = [""];
  let used = 0;
  for (const [, blanks, word] of text.matchAll(words)) {
    const width = widthOfLine(lines.length - 1);
    const added = textWidth(writer, blanks! + word!);
    if (used + added <= width + ROUNDING) {
      lines[lines.length - 1] += blanks! + word!;
      used += added;
      continue;
    }
    if (lines.at(-1) === "" && widthOfLine(lines.length) <= width) lines.pop();
    lines.push(...splitLongWord(writer, word!, widthOfLine(lines.length)));
    used = textWidth(writer, lines[lines.length - 1]!);
  }
  const mark = directionMark(text);
  return lines.map((line) => mark + line);
}

/** Lines no wider than the width, in the current font and size; the first may have a width of its own. */
export function wrapText(writer: PdfWriter, text: string, width: number, firstWidth = width): string[] {
  const lines: string[] = [];
  for (const paragraph of text.replaceAll("\t", " ").split("\n")) {
    const start = lines.length;
    lines.push(...wrapParagraph(writer, paragraph, (index) => (start + index === 0 ? firstWidth : width)));
  }
  return lines;
}

/** The letters are in their places already: the PDF library must not turn anything round. */
const asTheyStand = { isInputVisual: true, isOutputVisual: true, isInputRtl: false, isOutputRtl: false };

/** Word spacing is not part of the PDF library's typed interface. */
interface ContentStream {
  write(operator: string): void;
}

function drawRun(writer: PdfWriter, { font, text }: TextRun, x: number, y: number, gap: number): number {
  const { pdf } = writer;
  const width = (part: string) => textWidth(writer, part) + gap * (part.split(" ").length - 1);
  pdf.setFont(font.fontName, font.fontStyle);
  if (gap === 0) pdf.text(text, x, y, asTheyStand);
  else if (font.isStandardFont) {
    const stream = pdf.internal as unknown as ContentStream;
    stream.write(`${gap.toFixed(3)} Tw`);
    pdf.text(text, x, y, asTheyStand);
    stream.write("0 Tw");
  } else {
    // PDF readers ignore word spacing in embedded fonts, so each word gets its own place.
    let wordX = x;
    for (const word of text.match(/[^ ]* *|^ +/g)?.filter(Boolean) ?? []) {
      pdf.text(word, wordX, y, asTheyStand);
      wordX += width(word);
    }
  }
  return x + width(text);
}

export interface TextPlacement {
  /** Where x stands: at the start, the middle or the end of the text. */
  align?: PdfAlign;
  /** Spreads the words over this width. */
  fillWidth?: number;
}

/** One line of text with its baseline at y. */
export function drawText(
  writer: PdfWriter,
  text: string,
  x: number,
  y: number,
  { align = "left", fillWidth }: TextPlacement = {},
): void {
  const runsBothWays = hasRightToLeft(text) || runsRightToLeft(text);
  const runs = textRuns(writer, runsBothWays ? inVisualOrder(joined(text)) : text);
  const width = runs.reduce((sum, run) => sum + run.width, 0);
  // The words of a line that runs both ways have no simple order, so it is not spread.
  const blanks = runsBothWays ? 0 : text.split(" ").length - 1;
  const spread = fillWidth && blanks > 0 ? Math.max(0, fillWidth - width) / blanks : 0;
  // Before a very long word a line stays short: wide gaps read worse than a ragged edge.
  const gap = spread > 0.6 * writer.pdf.getFontSize() ? 0 : spread;
  const font = writer.pdf.getFont();
  let runX = x - (width + gap * blanks) * { left: 0, center: 0.5, right: 1 }[align];
  for (const run of runs) runX = drawRun(writer, run, runX, y, gap);
  writer.pdf.setFont(font.fontName, font.fontStyle);
}
