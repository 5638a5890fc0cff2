import { singleSpaced } from "./values";

/** What the PDF reader finds on a page: pieces of text, and marks without any. */
export type PdfPageItems = readonly ({ str: string; hasEOL: boolean } | { type: string })[];

/** The text of all pages, line by line. */
export function textOfPdfPages(pages: readonly PdfPageItems[]): string {
  const texts = pages.map((items) =>
    items.map((item) => ("str" in item ? item.str + (item.hasEOL ? "\n" : "") : "")).join(" "),
  );
  return texts.join("\n").split("\n").map(singleSpaced).filter(Boolean).join("\n");
}
