import { borrowPdfReader } from "../../client/pdfReader";
import { type PdfPageItems, textOfPdfPages } from "../../lib/pdfText";
import type { ResumeContent } from "../../lib/records/resume";
import { resumeFromPlainText } from "../../lib/resume/content";
import { cleanResumeText, cleanResumeTextList } from "../../lib/resume/text";

/** The text of all pages, line by line. */
export async function extractPdfText(bytes: ArrayBuffer): Promise<string> {
  const { reader, giveBack } = borrowPdfReader();
  try {
    // The reader takes the bytes that it is given away from this thread.
    const pdf = await (await reader).open({ data: new Uint8Array(bytes.slice(0)) });
    try {
      const pages: PdfPageItems[] = [];
      for (let page = 1; page <= pdf.numPages; page++) {
        pages.push((await (await pdf.getPage(page)).getTextContent()).items);
      }
      return textOfPdfPages(pages);
    } finally {
      void pdf.destroy();
    }
  } finally {
    giveBack();
  }
}

/** A resume of which only the text is known. All its lines are kept: the score looks for skills in every one. */
export function resumeFromPdfText(text: string): ResumeContent {
  return { ...resumeFromPlainText(text), summary: cleanResumeTextList(cleanResumeText(text).split("\n")) };
}
