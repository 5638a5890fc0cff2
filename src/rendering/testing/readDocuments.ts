/*
 * Reads finished PDF and DOCX files back into plain values, so tests can check what a document
 * really contains. PDFs go through pdf.js, which yields positioned texts, links and metadata. A
 * DOCX is a ZIP archive: unzip picks one part out of it by hand, and the link and text helpers
 * search that XML with patterns suited to test documents, not to XML in general.
 */
import { inflateRawSync } from "node:zlib";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";

export interface PdfText {
  text: string;
  page: number;
  left: number;
  right: number;
  /** From the bottom of the page. */
  baseline: number;
}

/** The texts of a PDF in the order in which a reader that knows no layout meets them. */
export async function readPdf(file: Blob) {
  const loading = getDocument({ data: new Uint8Array(await file.arrayBuffer()), verbosity: 0 });
  const pdf = await loading.promise;
  const texts: PdfText[] = [];
  const links: string[] = [];
  // Pages count from 1 in pdf.js.
  for (let page = 1; page <= pdf.numPages; page++) {
    const content = await pdf.getPage(page);
    links.push(...(await content.getAnnotations()).map(({ url }) => url));
    const { items } = await content.getTextContent();
    for (const item of items) {
      // Marked-content items carry no text and are skipped.
      if (!("str" in item)) continue;
      // The last two numbers of the transform are the position; the four before them hold scale
      // and rotation.
      const [, , , , left, baseline] = item.transform;
      texts.push({ text: item.str, page, left, right: left + item.width, baseline });
    }
  }
  const { info } = await pdf.getMetadata();
  await loading.destroy();
  return { texts, links, pages: pdf.numPages, info: info as Record<string, string> };
}

/** One file out of a ZIP archive, found through the directory at its end. */
function unzip(archive: Buffer, name: string): string {
  // Searches from the back, because the end record closes the archive. Its field at offset 16 says
  // where the directory starts.
  let entry = archive.readUInt32LE(archive.lastIndexOf("PK\x05\x06", undefined, "latin1") + 16);
  // A directory entry has 46 fixed bytes, then the name, whose length stands at 28. The archive
  // must hold the requested name, as a match is what ends the search.
  while (archive.toString("latin1", entry + 46, entry + 46 + archive.readUInt16LE(entry + 28)) !== name) {
    // Name, extra field and comment vary in length and follow the fixed part. For
    // "word/document.xml" with neither extra nor comment, the next entry is 46 + 17 = 63 bytes on.
    const lengths = [28, 30, 32].map((offset) => archive.readUInt16LE(entry + offset));
    entry += lengths.reduce((sum, length) => sum + length, 46);
  }
  const header = archive.readUInt32LE(entry + 42);
  // The local header repeats name and extra field with lengths of its own, so those are read here
  // instead of the directory's.
  const start = header + 30 + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28);
  // The size comes from the directory, since a local header may leave it at zero when the archive
  // was written as a stream.
  const data = archive.subarray(start, start + archive.readUInt32LE(entry + 20));
  // Method 0 means stored as is. Other data is taken as raw deflate, which has no zlib header,
  // hence inflateRawSync.
  return (archive.readUInt16LE(entry + 10) === 0 ? data : inflateRawSync(data)).toString();
}

export async function readDocxXml(file: Blob, part = "word/document.xml"): Promise<string> {
  return unzip(Buffer.from(await file.arrayBuffer()), part);
}

/** The addresses behind a document's links. */
export async function readDocxLinks(file: Blob): Promise<string[]> {
  const relations = await readDocxXml(file, "word/_rels/document.xml.rels");
  // Relies on TargetMode standing directly behind Target. Relations inside the package have no
  // such mode and are left out.
  return [...relations.matchAll(/Target="([^"]*)" TargetMode="External"/g)].map(([, target = ""]) => target);
}

const entities: Record<string, string> = {
  "&amp;": "&",
  "&lt;": "<",
  "&gt;": ">",
  "&quot;": '"',
  "&apos;": "'",
};

export function docxText(xml: string): string {
  // After "w:t" the pattern accepts a space or the closing bracket, so tags such as "w:tab" and
  // "w:tbl" don't match.
  const runs = [...xml.matchAll(/<w:t(?: [^>]*)?>([^<]*)<\/w:t>/g)].map(([, text]) => text);
  // Runs are joined without a separator, so the end of one paragraph touches the start of the
  // next. One pass decodes the entities, so "&amp;lt;" becomes "&lt;" and is not decoded twice.
  return runs.join("").replace(/&\w+;/g, (entity) => entities[entity]!);
}
