/** Reads a PDF from its input and prints its pieces of text as JSON: a line for each page, and more for a very full one. */
import { buffer } from "node:stream/consumers";

/** A line is read at one go, and others wait meanwhile. */
const MOST_PIECES = 5000;

// The reader writes its warnings where the answer goes.
console.log = console.warn;
const { getDocument } = await import("pdfjs-dist/legacy/build/pdf.mjs");

const print = (text) => new Promise((resolve) => process.stdout.write(text, resolve));

const mostCharacters = Number(process.argv[2]);
const data = new Uint8Array(await buffer(process.stdin));
const pdf = await getDocument({ data, verbosity: 0, isEvalSupported: false }).promise;
for (let page = 1, characters = 0; page <= pdf.numPages && characters <= mostCharacters; page++) {
  const { items } = await (await pdf.getPage(page)).getTextContent();
  const pieces = items.map(({ str, hasEOL, transform }) => ({
    str,
    hasEOL,
    transform: transform?.map(Math.round),
  }));
  for (let start = 0; start < pieces.length; start += MOST_PIECES) {
    await print(`${JSON.stringify(pieces.slice(start, start + MOST_PIECES))}\n`);
  }
  for (const { str } of items) characters += str.replace(/\s/g, "").length;
}
process.exit();
