import { singleSpaced } from "./values";

interface Piece {
  str: string;
  hasEOL: boolean;
  /** Its last two numbers say where the piece stands, from the left and from below. Not everybody passes them on. */
  transform?: readonly number[];
}

/** What the PDF reader finds on a page: pieces of text, and marks without any. */
export type PdfPageItems = readonly (Piece | { type: string })[];

/** Between pieces in these the reader gives no blanks. All others come with theirs, also those of a word in pieces. */
const FROM_THE_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u;

/** Undefined where no letter tells. */
function readsFromTheRight(pieces: readonly Piece[]): boolean | undefined {
  const letters = pieces.flatMap(({ str }) => str.match(/\p{L}/gu) ?? []);
  const fromTheRight = letters.filter((letter) => FROM_THE_RIGHT.test(letter));
  return letters.length > 0 ? fromTheRight.length > letters.length / 2 : undefined;
}

/** A browser prints the words and numbers of a Hebrew line from the left, a word processor in the order of reading. */
function inReadingOrder(pieces: readonly Piece[], isPageFromTheRight = false): readonly Piece[] {
  const places = pieces.flatMap(({ str, transform }) => (str.trim() ? (transform?.[4] ?? 0) : []));
  const isPrintedFromLeft = places.length > 1 && places[0]! < places.at(-1)!;
  const isTurned = isPrintedFromLeft && (readsFromTheRight(pieces) ?? isPageFromTheRight);
  return isTurned ? pieces.toReversed() : pieces;
}

interface Line {
  text: string;
  /** From below. */
  height?: number | undefined;
}

function linesOf(items: PdfPageItems): Line[] {
  const pieces = items.filter((item) => "str" in item);
  const lines: Piece[][] = [[]];
  for (const piece of pieces) {
    lines.at(-1)!.push(piece);
    if (piece.hasEOL) lines.push([]);
  }
  const isPageFromTheRight = readsFromTheRight(pieces);
  return lines.map((line) => ({
    text: inReadingOrder(line, isPageFromTheRight)
      .map(({ str }) => (FROM_THE_RIGHT.test(str) ? ` ${str} ` : str))
      .join(""),
    height: line.find(({ str }) => str.trim())?.transform?.[5],
  }));
}

/** "March 2017 – present", "Summers 2010–2012" */
const DATES = /^\D{0,15}(?:19|20)\d\d.{0,20}$/;
const SAME_LINE = 2;

/** A browser prints the dates that float beside the jobs of a resume before everything else on the page. */
function putBackDates(lines: readonly Line[]): string[] {
  const texts = lines.map(({ text }) => text);
  for (const [index, { text, height = Number.NaN }] of lines.entries()) {
    if (!DATES.test(text)) continue;
    const isBeside = (other: Line, at: number) =>
      at > index + 1 && Math.abs((other.height ?? Number.NaN) - height) < SAME_LINE;
    const beside = lines.findIndex(isBeside);
    if (beside < 0) continue;
    texts[beside] += ` ${text}`;
    texts[index] = "";
  }
  return texts;
}

/** The text of all pages, line by line. */
export function textOfPdfPages(pages: readonly PdfPageItems[]): string {
  const lines = pages.flatMap((items) => putBackDates(linesOf(items)));
  return lines
    .flatMap((line) => line.split("\n"))
    .map(singleSpaced)
    .filter(Boolean)
    .join("\n");
}
