import { singleSpaced } from "./values";

/** What the PDF reader finds on a page: pieces of text, and marks without any. */
export type PdfPageItems = readonly ({ str: string; hasEOL: boolean } | { type: string })[];

/** Between pieces in these the reader gives no blanks. All others come with theirs, also those of a word in pieces. */
const FROM_THE_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u;

/** The text of all pages, line by line. */
export function textOfPdfPages(pages: readonly PdfPageItems[]): string {
  const texts = pages.map((items) =>
    items
      .map((item) => {
        if (!("str" in item)) return "";
        const text = FROM_THE_RIGHT.test(item.str) ? ` ${item.str} ` : item.str;
        return item.hasEOL ? `${text}\n` : text;
      })
      .join(""),
  );
  return texts.join("\n").split("\n").map(singleSpaced).filter(Boolean).join("\n");
}
