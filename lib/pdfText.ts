import { isDated, isDates } from "./resume/dates";
import { isListed, withoutListMarks } from "./sentences";
import { singleSpaced } from "./values";

interface Piece {
  str: string;
  hasEOL: boolean;
  /** Its last two numbers say where the piece stands, from the left and from below. Not everybody passes them on. */
  transform?: readonly number[];
  fontName?: string;
  height?: number;
  width?: number;
  /** In another paragraph than the piece before: of a row, another cell. */
  isOther?: boolean;
}

/** Most programs say which pieces are one paragraph, and which are an entry's dot. */
interface Mark {
  type: string;
  tag?: string | null;
  /** A paragraph's. Layers and ligatures have none. */
  id?: string | null;
}

/** What the PDF reader finds on a page, with its marks. */
export type PdfPageItems = readonly (Piece | Mark)[];

const FROM_THE_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u;

/** Undefined where no letter tells. */
function readsFromTheRight(pieces: readonly Piece[]): boolean | undefined {
  const text = pieces.map(({ str }) => str).join("");
  if (!/\p{L}/u.test(text)) return undefined;
  if (!FROM_THE_RIGHT.test(text)) return false;
  const letters = text.match(/\p{L}/gu) ?? [];
  return letters.filter((letter) => FROM_THE_RIGHT.test(letter)).length > letters.length / 2;
}

/** ".2021", where the year ends the sentence. */
const STOP_BEFORE = /^([.,:;!?]+)(\d+)$/;

/**
 * A browser prints the words and numbers of a Hebrew line from the left, with the blanks between them, a word processor in
 * the order of reading, without blanks. All other pieces come with theirs, also those of a word in pieces.
 */
function inReadingOrder(pieces: readonly Piece[], isPageFromTheRight = false): readonly Piece[] {
  const places = pieces.flatMap(({ str, transform }) => (str.trim() && transform ? transform[4]! : []));
  const isPrintedFromLeft = places.length > 1 && places[0]! < places.at(-1)!;
  if (!isPrintedFromLeft || !(readsFromTheRight(pieces) ?? isPageFromTheRight)) {
    return pieces.map((piece) =>
      FROM_THE_RIGHT.test(piece.str) ? { ...piece, str: ` ${piece.str} ` } : piece,
    );
  }
  const turned = pieces
    .toReversed()
    .map(({ transform, ...piece }) => ({ ...piece, str: piece.str.replace(STOP_BEFORE, "$2$1") }));
  return pieces[0] === DOT ? [DOT, ...turned.slice(0, -1)] : turned;
}

export interface PrintedLine {
  text: string;
  /** Its font and size. Undefined where the line has several, or none is known. */
  type?: string | undefined;
}

interface Line extends PrintedLine {
  left?: number | undefined;
  /** Behind a list's mark. */
  textLeft?: number | undefined;
  /** From below. */
  height?: number | undefined;
  /** Its paragraph had no room for the rest. */
  goesOn: boolean;
}

/** Small capitals are smaller than the first letter. */
function typeOf(pieces: readonly Piece[]): string | undefined {
  const printed = pieces.filter(({ str }) => str.trim());
  const [font, ...others] = new Set(printed.map(({ fontName }) => fontName));
  const height = Math.max(0, ...printed.map(({ height = 0 }) => height));
  return font && others.length === 0 ? `${font} ${height.toFixed(1)}` : undefined;
}

const DOT: Piece = { str: "• ", hasEOL: false };

/** A list's mark can be a letter in a font of its own: Word's ring is an "o". */
function withPlainMark(pieces: readonly Piece[]): readonly Piece[] {
  const [mark, blank, text] = pieces;
  const isMark = /^[^\s\d]$/.test(mark?.str ?? "") && blank?.str.trim() === "" && text !== undefined;
  return isMark && mark?.fontName !== text.fontName ? [DOT, ...pieces.slice(2)] : pieces;
}

/** A blank between two words is narrower than the type is high. Between the cells of a table, Word leaves 10.8 points. */
const LEAST_GAP = 10;
const isGap = ({ str, width = 0 }: Piece, next?: Piece) =>
  !str.trim() && width > Math.min(LEAST_GAP, next?.height ?? width);

/** "Duties    Lifting of loads" is a label in a type of its own, "Excel    Photoshop" a row of equals. Dates need no mark. */
function markBetween(before: Piece | undefined, gap: Piece, next: Piece | undefined): string {
  if (!before || !next || /\d|[^\p{L})]$/u.test(before.str) || isDates(next.str)) return "";
  if (before.fontName !== next.fontName) return ":";
  return gap.isOther && !/\d/.test(next.str) ? "," : "";
}

/** A tab where the line goes on in another column. */
function textOf(pieces: readonly Piece[]): string {
  const text = pieces.map((piece, index) => {
    const { str, transform } = piece;
    const next = pieces[index + 1];
    if (isGap(piece, next)) return `${markBetween(pieces[index - 1], piece, next)}\t`;
    const isBackLeft = isWritten(str) && (transform?.[4] ?? 0) < (pieces[index - 1]?.transform?.[4] ?? 0);
    return isBackLeft ? ` ${str}` : str;
  });
  return text.join("").trim();
}

/** Not a blank, a bullet or an icon, which may stand a little higher or lower than its line. */
const isWritten = (text: string) => /[\p{L}\p{N}]/u.test(text);

/** The reader doesn't tell of the end of a line where the next piece is far away, as what a browser floats or places. */
function standsElsewhere({ transform }: Piece, before?: Piece): boolean {
  const [, , , size = 0, , height = 0] = transform ?? [];
  return Math.abs(height - (before?.transform?.[5] ?? height)) > size;
}

function linesOf(items: PdfPageItems): Line[] {
  const lines: { pieces: Piece[]; goesOn: boolean }[] = [{ pieces: [], goesOn: false }];
  /** What stands within a paragraph has its id. */
  const open: Mark[] = [];
  let hasDot = false;
  /** The last of the present line with a letter or a number. */
  let written: Piece | undefined;
  /** That of the last printed piece. */
  let paragraph: string | null | undefined;
  for (const item of items) {
    if ("str" in item && isWritten(item.str)) {
      if (standsElsewhere(item, written)) lines.push({ pieces: [], goesOn: false });
      written = item;
    }
    const { pieces } = lines.at(-1)!;
    if (!("str" in item)) {
      if (item.type === "endMarkedContent") open.pop();
      else open.push({ ...item, id: item.id || open.at(-1)?.id });
      hasDot ||= item.tag === "Lbl";
      continue;
    }
    // A browser draws the dots of a list, and only says where they are.
    const lacksDot = hasDot && open.at(-1)?.tag !== "Lbl";
    if (lacksDot && /^[\p{L}\p{N}]/u.test(item.str)) pieces.push(DOT);
    if (item.str.trim()) hasDot = false;
    const id = open.at(-1)?.id;
    pieces.push(paragraph && id !== paragraph ? { ...item, isOther: true } : item);
    if (item.str) paragraph = id;
    if (!item.hasEOL) continue;
    // Behind a paragraph, a line ends where the next one begins.
    lines.at(-1)!.goesOn = Boolean(paragraph) && paragraph === open.at(-1)?.id;
    lines.push({ pieces: [], goesOn: false });
    written = undefined;
  }
  const isPageFromTheRight = readsFromTheRight(lines.flatMap(({ pieces }) => pieces));
  return lines.map(({ pieces, goesOn }) => {
    const [left, height] =
      pieces.find(({ str, transform }) => transform && str.trim())?.transform?.slice(4) ?? [];
    const textLeft = pieces.find(({ str, transform }) => transform && isWritten(str))?.transform?.[4];
    const text = textOf(inReadingOrder(withPlainMark(pieces), isPageFromTheRight));
    return { text, type: typeOf(pieces), left, textLeft, height, goesOn };
  });
}

const SAME_LINE = 2;
const isBeside = ({ height = Number.NaN }: Line, other: Line) =>
  Math.abs((other.height ?? Number.NaN) - height) < SAME_LINE;

/** Some forms have dots before their labels: "• Employer    Acme". Nothing stands beside an entry of a list. */
function withoutDotsOfForms(lines: readonly Line[]): Line[] {
  return lines.map((line, index) => {
    const [text = ""] = withoutListMarks([line.text]);
    const isRow =
      text.includes("\t") || lines.slice(index + 1, index + 4).some((next) => isBeside(line, next));
    return isListed(line.text) && isRow ? { ...line, text: text.replaceAll(/[:,]?\t/g, "\n") } : line;
  });
}

/** Each is looked for on the whole page. */
const MOST_DATES = 100;
/** A browser prints the dates that float beside the jobs of a resume before everything else on the page. */
function putBackDates(lines: readonly Line[]): Line[] {
  const whole = [...lines];
  for (const [index, line] of lines.slice(0, MOST_DATES).entries()) {
    const { text } = line;
    if (!text) continue;
    if (!isDates(text)) break;
    const beside = lines.findIndex((other, at) => at > index + 1 && isBeside(line, other));
    if (beside < 0) continue;
    whole[beside] = { ...whole[beside]!, text: `${whole[beside]!.text} ${text}`, type: undefined };
    whole[index] = { text: "", goesOn: false };
  }
  return whole;
}

const DEEPEST = 40;
/** Between lines of one paragraph. */
const LONGEST_STEP = 28;
/** An entry's further lines stand close below its text, to the right of its dot. So may what is told below a job's title. */
function hangsFrom(entry: Line, last: Line, line: Line): boolean {
  const indent = (line.left ?? 0) - (entry.left ?? 0);
  const step = (last.height ?? 0) - (line.height ?? 0);
  const isBelow = step > 0 && step < LONGEST_STEP && indent > SAME_LINE && indent < DEEPEST;
  const isInText = Math.abs((line.left ?? 0) - (entry.textLeft ?? Number.NaN)) < SAME_LINE;
  const isOnNextPage = step < 0 && isInText;
  // "from Hanover / – Hamburg"
  const isNextEntry = isListed(line.text) && !(isInText && indent > SAME_LINE);
  // A heading may stand there, too.
  const isOfOneType = !last.type || !line.type || last.type === line.type;
  return (
    (isBelow || isOnNextPage) && isOfOneType && isListed(entry.text) && !isNextEntry && !isDated(entry.text)
  );
}

/** The lines of all pages. Each paragraph is one where the file says which lines belong together. */
export function linesOfPdfPages(pages: readonly PdfPageItems[]): PrintedLine[] {
  const paragraphs: [Line, ...Line[]][] = [];
  const lines = pages.flatMap((items) => putBackDates(withoutDotsOfForms(linesOf(items))));
  for (const line of lines.filter(({ text }) => text)) {
    const paragraph = paragraphs.at(-1);
    const last = paragraph?.at(-1);
    if (paragraph && last && (last.goesOn || hangsFrom(paragraph[0], last, line))) paragraph.push(line);
    else paragraphs.push([line]);
  }
  return paragraphs
    .map((lines) => ({ text: lines.map(({ text }) => text).join(" "), type: lines[0].type }))
    .flatMap(({ text, type }) => text.split("\n").map((part) => ({ text: singleSpaced(part), type })))
    .filter(({ text }) => text);
}

export const textOfPdfPages = (pages: readonly PdfPageItems[]) =>
  linesOfPdfPages(pages)
    .map(({ text }) => text)
    .join("\n");
