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

interface Line {
  text: string;
  /** From below. */
  height?: number | undefined;
}

function linesOf(items: PdfPageItems): Line[] {
  const lines: Line[] = [{ text: "" }];
  for (const item of items) {
    if (!("str" in item)) continue;
    const line = lines.at(-1)!;
    line.text += FROM_THE_RIGHT.test(item.str) ? ` ${item.str} ` : item.str;
    if (item.str.trim()) line.height ??= item.transform?.[5];
    if (item.hasEOL) lines.push({ text: "" });
  }
  return lines;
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
