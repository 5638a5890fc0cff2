/*
 * Writes a small PDF by hand. textPdf wraps each line, places the parts from the top down on as
 * many pages as they need, then numbers the objects and records where each begins, since the table
 * at the end finds them by byte. It keeps to characters of one byte, which lets string lengths
 * stand for byte counts.
 */
import type { StoredFile } from "../frame/store";

export interface PdfLine {
  text: string;
  size?: number;
  isBold?: boolean;
}

const WIDTH = 612;
const HEIGHT = 792;
const MARGIN = 56;

/** A plain PDF of these lines: the sample's documents need to open, not to shine. */
export function textPdf(name: string, lines: PdfLine[]): StoredFile {
  const pages: string[][] = [[]];
  let y = HEIGHT - MARGIN;
  for (const { text, size = 10, isBold = false } of lines) {
    // Takes a letter to be half its size wide: at size 10, the 500 points between the margins hold
    // 100 characters.
    for (const part of wrapped(text, (WIDTH - 2 * MARGIN) / (size * 0.5))) {
      y -= size * 1.45;
      if (y < MARGIN) {
        pages.push([]);
        y = HEIGHT - MARGIN;
      }
      // Characters beyond one byte would upset the offsets, and bare brackets or backslashes could
      // end or change the PDF string.
      const letters = part.replace(/[^\x20-\xff]/g, "-").replace(/[()\\]/g, "\\$&");
      pages
        .at(-1)
        ?.push(`BT /${isBold ? "B" : "R"} ${size} Tf ${MARGIN} ${y.toFixed(1)} Td (${letters}) Tj ET`);
    }
  }

  const font = (family: string) =>
    `<< /Type /Font /Subtype /Type1 /BaseFont /${family} /Encoding /WinAnsiEncoding >>`;
  // Objects 1 to 4 are the catalogue, the page list and the two fonts. Each page then takes two
  // numbers, itself and its content, so the second page has 7 and 8.
  const pageNumbers = pages.map((_, index) => 5 + 2 * index);
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    `<< /Type /Pages /Count ${pages.length} /Kids [${pageNumbers.map((number) => `${number} 0 R`).join(" ")}] >>`,
    font("Helvetica"),
    font("Helvetica-Bold"),
    ...pages.flatMap((content, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${WIDTH} ${HEIGHT}] /Resources << /Font << /R 3 0 R /B 4 0 R >> >> /Contents ${pageNumbers[index]! + 1} 0 R >>`,
      `<< /Length ${content.join("\n").length} >>\nstream\n${content.join("\n")}\nendstream`,
    ]),
  ];

  let file = "%PDF-1.4\n";
  const offsets = objects.map((object, index) => {
    const offset = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return offset;
  });
  const table = offsets.map((offset) => `${String(offset).padStart(10, "0")} 00000 n \n`).join("");
  const start = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}`;
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`;
  return { type: "application/pdf", name, bytes: Buffer.from(file, "latin1") };
}

function wrapped(text: string, width: number): string[] {
  const lines = [""];
  for (const word of text.split(" ")) {
    const line = lines[lines.length - 1];
    // The >= leaves room for the joining space. A word longer than the width is not split but gets
    // a line of its own.
    if (line && line.length + word.length >= width) lines.push(word);
    else lines[lines.length - 1] = line ? `${line} ${word}` : word;
  }
  return lines;
}
