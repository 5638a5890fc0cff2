/** The PDF reader works in a thread of its own. It is large, so it is loaded when a PDF is first read. */

const loaders = import.meta.glob<string>(
  [
    "/node_modules/pdfjs-dist/cmaps/*.bcmap",
    "/node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}",
    "/node_modules/pdfjs-dist/wasm/*.wasm",
  ],
  { query: "?url&inline", import: "default" },
);

/** What some PDFs count on: fonts that every reader has, tables of Asian letters, decoders of scanned pages. */
class ShippedFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const load = Object.entries(loaders).find(([path]) => path.endsWith(`/${filename}`))?.[1];
    if (!load) throw new Error(`The PDF reader has no file "${filename}".`);
    const file = await fetch(await load());
    return new Uint8Array(await file.arrayBuffer());
  }
}

export type PdfReader = Awaited<ReturnType<typeof startPdfReader>>;

/** So long it waits for the next document. */
const LINGER_MS = 10_000;

let shared: { reader: Promise<PdfReader>; users: number } | undefined;

/** The one reader of the window: it takes longer to start than most documents to draw. */
export function borrowPdfReader(): { reader: Promise<PdfReader>; giveBack(): void } {
  const loan = shared ?? { reader: startPdfReader(), users: 0 };
  shared = loan;
  loan.users++;
  // Whoever comes next tries anew.
  loan.reader.catch(() => {
    if (shared === loan) shared = undefined;
  });
  const stop = () => {
    if (loan.users > 0 || shared !== loan) return;
    shared = undefined;
    loan.reader.then((reader) => reader.stop()).catch(() => {});
  };
  return {
    reader: loan.reader,
    giveBack() {
      loan.users--;
      setTimeout(stop, LINGER_MS);
    },
  };
}

async function startPdfReader() {
  const [{ getDocument, PDFWorker, TextLayer }, { default: ReaderWorker }] = await Promise.all([
    import("pdfjs-dist/legacy/build/pdf.mjs"),
    import("pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker"),
  ]);
  const port = new ReaderWorker();
  const hasCrashed = new Promise<never>((_, reject) => {
    port.addEventListener("error", () => reject(new Error("The PDF reader could not be started.")));
  });
  hasCrashed.catch(() => {});
  const worker = PDFWorker.create({ port });
  return {
    TextLayer,
    open: (file: { url: string } | { data: Uint8Array }) =>
      Promise.race([
        // Each system has other fonts in the place of those that a PDF need not bring.
        getDocument({
          ...file,
          worker,
          verbosity: 0,
          useSystemFonts: false,
          BinaryDataFactory: ShippedFiles,
        }).promise,
        hasCrashed,
      ]),
    stop: () => port.terminate(),
  };
}
