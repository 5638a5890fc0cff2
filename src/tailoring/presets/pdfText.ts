import { type PdfPageItems, textOfPdfPages } from "../../lib/pdfText";
import type { ResumeContent } from "../../lib/records/resume";
import { resumeFromPlainText } from "../../lib/resume/content";
import { cleanResumeText, cleanResumeTextList } from "../../lib/resume/text";

/** The text of all pages, line by line. The reader is large, so it is loaded when a PDF is first read. */
export async function extractPdfText(bytes: ArrayBuffer): Promise<string> {
  const [{ getDocument, PDFWorker }, { default: ReaderWorker }] = await Promise.all([
    import("pdfjs-dist/legacy/build/pdf.mjs"),
    import("pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker"),
  ]);
  const port = new ReaderWorker();
  const hasCrashed = new Promise<never>((_, reject) => {
    port.addEventListener("error", () => reject(new Error("The PDF reader could not be started.")));
  });
  try {
    // The worker takes the bytes that it is given away from this thread.
    const data = new Uint8Array(bytes.slice(0));
    const loading = getDocument({ data, worker: PDFWorker.create({ port }), verbosity: 0 });
    const pdf = await Promise.race([loading.promise, hasCrashed]);
    const pages: PdfPageItems[] = [];
    for (let page = 1; page <= pdf.numPages; page++) {
      pages.push((await (await pdf.getPage(page)).getTextContent()).items);
    }
    return textOfPdfPages(pages);
  } finally {
    port.terminate();
  }
}

/** A resume of which only the text is known. All its lines are kept: the score looks for skills in every one. */
export function resumeFromPdfText(text: string): ResumeContent {
  return { ...resumeFromPlainText(text), summary: cleanResumeTextList(cleanResumeText(text).split("\n")) };
}
