/**
 * The PDF library reads a font's file anew for every document, which takes longer than the document. Here each file is
 * read once: in its place the library is given a ticket, and for the ticket the font.
 */
import { jsPDF } from "jspdf";

interface ReadFont {
  /** Which of its signs a document uses. */
  toUnicode: Record<string, number>;
  subset: object;
}

const { TTFFont } = jsPDF.API as unknown as { TTFFont: { open(file: Uint8Array): ReadFont } };
const readFile = TTFFont.open;

/** As every TrueType file begins. */
const START = "\0\x01\0\0";
const LONGEST_TICKET = START.length + 4;

const fonts: ReadFont[] = [];
const tickets = new Map<string, string>();

TTFFont.open = (file) => {
  if (file.length > LONGEST_TICKET) return readFile(file);
  const font = fonts[Number(String.fromCharCode(...file.slice(START.length)))];
  const own = Object.assign(Object.create(Object.getPrototypeOf(font)), font, { toUnicode: {} });
  const Subset = font!.subset.constructor as new (of: ReadFont) => object;
  return Object.assign(own, { subset: new Subset(own) });
};

/**
 * A font file, as a text of bytes, without the names of its glyphs. The library would copy them all into every document,
 * where they serve no reader and take more room than the letters used.
 */
function withoutGlyphNames(file: string): string {
  const entry = file.indexOf("post");
  const place = [8, 9, 10, 11].reduce((sum, index) => sum * 256 + file.charCodeAt(entry + index), 0);
  const length = "\0\0\0\x20";
  const formatWithoutNames = "\0\x03\0\0";
  return (
    file.slice(0, entry + 12) +
    length +
    file.slice(entry + 16, place) +
    formatWithoutNames +
    file.slice(place + 4)
  );
}

/** What stands for a file, given as Base64. Fails when it is no font. */
export function ticketFor(file: string): string {
  const known = tickets.get(file);
  if (known) return known;
  const bytes = Uint8Array.from(withoutGlyphNames(atob(file)), (letter) => letter.charCodeAt(0));
  const ticket = `${START}${fonts.push(readFile(bytes)) - 1}`;
  tickets.set(file, ticket);
  return ticket;
}
