import { borrowPdfReader } from "#client/pdfReader";
import { linesOfPdfPages, type PdfPageItems, type PrintedLine } from "#lib/pdfText";
import type { ResumeContent } from "#lib/records/resume";
import { resumeFromPlainText } from "#lib/resume/content";
import { unusualHeadings } from "#lib/resume/headings";
import { cleanResumeTextList } from "#lib/resume/text";

/** Null for a PDF without readable text. */
export async function readResumePdf(bytes: ArrayBuffer): Promise<ResumeContent | null> {
  const { reader, giveBack } = borrowPdfReader();
  try {
    // The reader takes the bytes that it is given away from this thread.
    const pdf = await (await reader).open({ data: new Uint8Array(bytes.slice(0)) });
    try {
      const pages: PdfPageItems[] = [];
      for (let page = 1; page <= pdf.numPages; page++) {
        pages.push((await (await pdf.getPage(page)).getTextContent({ includeMarkedContent: true })).items);
      }
      const lines = linesOfPdfPages(pages);
      return lines.length > 0 ? resumeOfLines(lines) : null;
    } finally {
      void pdf.destroy();
    }
  } finally {
    giveBack();
  }
}

/** A resume of which only the text is known. All its lines are kept: the score looks for skills in every one. */
export function resumeOfLines(lines: readonly PrintedLine[]): ResumeContent {
  const summary = cleanResumeTextList(lines.map(({ text }) => text));
  return { ...resumeFromPlainText(""), summary, headings: cleanResumeTextList(unusualHeadings(lines)) };
}
