/** Reads a PDF from its input and prints the pieces of text of each page, as JSON. */
import { buffer } from "node:stream/consumers";

// The reader writes its warnings where the answer goes.
console.log = console.warn;
const { getDocument } = await import("pdfjs-dist/legacy/build/pdf.mjs");

const mostCharacters = Number(process.argv[2]);
const data = new Uint8Array(await buffer(process.stdin));
const pdf = await getDocument({ data, verbosity: 0, isEvalSupported: false }).promise;
const pages = [];
for (let page = 1, characters = 0; page <= pdf.numPages && characters <= 2 * mostCharacters; page++) {
  const { items } = await (await pdf.getPage(page)).getTextContent();
  pages.push(
    items.map(({ str, hasEOL, transform }) => ({ str, hasEOL, transform: transform?.map(Math.round) })),
  );
  for (const { str } of items) characters += str.length;
}
process.stdout.write(JSON.stringify(pages), () => process.exit());
