import { jsPDF } from "jspdf";
import { renderResumePdf } from "./index";
import { readShippedFont } from "./pdf/shippedFonts";
import { resultOf, twoPageResume } from "./testing/resumes";

const font = await readShippedFont("carlito");
const words = JSON.stringify(twoPageResume).split(" ");
const WORDS_PER_LINE = 14;
const LINES_PER_PAGE = 50;

/** The same number of words by the same library in the same font, with no layout. */
export function baseline(): ArrayBuffer {
  const pdf = new jsPDF({ unit: "pt", format: "letter", compress: true });
  for (const style of ["normal", "bold"] as const) {
    pdf.addFileToVFS(`${style}.ttf`, font[style]!);
    pdf.addFont(`${style}.ttf`, "Carlito", style);
  }
  pdf.setFontSize(10);
  for (let start = 0, line = 0; start < words.length; start += WORDS_PER_LINE, line++) {
    if (line > 0 && line % LINES_PER_PAGE === 0) pdf.addPage();
    pdf.setFont("Carlito", line % 5 === 0 ? "bold" : "normal");
    pdf.text(words.slice(start, start + WORDS_PER_LINE).join(" "), 40, 40 + (line % LINES_PER_PAGE) * 14);
  }
  return pdf.output("arraybuffer");
}

export const renderTwoPages = () => renderResumePdf(resultOf(twoPageResume), "Resume");

// The first document loads the font, later ones have it.
await renderTwoPages();
