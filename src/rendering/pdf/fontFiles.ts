/**
 * The PDF library reads a font's file anew for every document, which takes longer than the document. Here each file is
 * read once: in its place the library is given a ticket, and for the ticket the font. The part of it that goes into a
 * document is shared as well, and deflated once.
 */
import { jsPDF } from "jspdf";

interface ReadFont {
  /** Which of its signs a document uses. */
  toUnicode: Record<string, number>;
  /** Makes a font file of these signs alone, given by their numbers. */
  subset: { encode(signs: readonly number[], format: number): ArrayLike<number> };
  characterToGlyph(code: number): number;
}

const library = jsPDF.API as unknown as {
  TTFFont: { open(file: Uint8Array): ReadFont };
  processDataByFilters(data: string, filters: string[]): object;
};
const { TTFFont, processDataByFilters } = library;
const readFile = TTFFont.open;

/** As every TrueType file begins. */
const START = "\0\x01\0\0";
const LONGEST_TICKET = START.length + 4;

const fonts: ReadFont[] = [];
const tickets = new Map<string, string>();

/** The parts of fonts that were used last: a page of resumes needs the same few again and again. */
const MOST_PARTS = 20;
const parts = new Map<string, ArrayLike<number>>();
const deflatedParts = new Map<string, object>();

function remembered<Value>(known: Map<string, Value>, key: string, make: () => Value): Value {
  const value = known.get(key) ?? make();
  known.delete(key);
  known.set(key, value);
  if (known.size > MOST_PARTS) known.delete(known.keys().next().value!);
  return value;
}

/** Whoever writes with one of these gets them all, or hardly two texts would need the same part. */
const PLAIN = [..."abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.,-()/&"];

function signsFor(font: ReadFont, used: readonly number[]): number[] {
  const signs = new Set(used);
  const plain = PLAIN.map((letter) => font.characterToGlyph(letter.charCodeAt(0)));
  if (plain.some((sign) => signs.has(sign))) for (const sign of plain) signs.add(sign);
  return [...signs].sort((a, b) => a - b);
}

TTFFont.open = (file) => {
  if (file.length > LONGEST_TICKET) return readFile(file);
  const ticket = String.fromCharCode(...file.slice(START.length));
  const font = fonts[Number(ticket)]!;
  const subset: ReadFont["subset"] = {
    encode(used, format) {
      const signs = signsFor(font, used);
      return remembered(parts, `${ticket}: ${signs}`, () =>
        Uint8Array.from(font.subset.encode(signs, format)),
      );
    },
  };
  return Object.assign(Object.create(Object.getPrototypeOf(font)), font, { toUnicode: {}, subset });
};

library.processDataByFilters = (data, filters) => {
  const deflate = () => processDataByFilters(data, filters);
  return data.startsWith(START) ? remembered(deflatedParts, data, deflate) : deflate();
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
