import type { PageViewport, PDFDocumentProxy, PDFPageProxy, RenderTask } from "pdfjs-dist";
import { useEffect, useRef, useState } from "react";
import { borrowPdfReader, type PdfReader } from "#client/pdfReader";
import { Skeleton } from "../status/Skeleton";
import "./pdf.css";

interface OpenPdf {
  reader: PdfReader;
  pdf: PDFDocumentProxy;
  /** Height by width of the first page, which the others mostly share. */
  ratio: number;
}

const LETTER_RATIO = 11 / 8.5;

interface PdfViewProps {
  /** Missing while the document is on its way. */
  url: string | undefined;
  title: string;
  loading?: string;
}

/**
 * The pages of a PDF, one below the other and as wide as there is room. Another one takes the place of the last page by
 * page, and only when it is drawn, so that whoever changes a document goes on looking at the same place.
 */
export function PdfView({ url, title, loading = "Loading preview" }: PdfViewProps) {
  const { open, hasFailed } = useOpenPdf(url);
  if (hasFailed) {
    return (
      <p role="alert" className="m-auto p-6 text-center text-muted">
        This PDF can't be shown here.
      </p>
    );
  }
  return (
    <section
      aria-label={title}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
      tabIndex={0}
      className="pdf"
    >
      {!open && (
        <span role="status" className="sr-only">
          {loading}
        </span>
      )}
      {Array.from({ length: open?.pdf.numPages ?? 1 }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a page is its number
        <PdfPage key={index} open={open} number={index + 1} />
      ))}
    </section>
  );
}

/** The first page alone, to recognise a document by. */
export function PdfPicture({ url }: { url: string }) {
  const { open } = useOpenPdf(url);
  return <PdfPage open={open} number={1} isPicture />;
}

function useOpenPdf(url: string | undefined): { open?: OpenPdf; hasFailed?: boolean } {
  const [reader, setReader] = useState<PdfReader>();
  const [state, setState] = useState<{ open?: OpenPdf; hasFailed?: boolean }>({});

  // It doesn't wait for the document.
  useEffect(() => {
    const loan = borrowPdfReader();
    loan.reader.then(setReader, () => setState({ hasFailed: true }));
    return loan.giveBack;
  }, []);

  useEffect(() => {
    if (!reader || !url) return;
    let isWanted = true;
    const open = async () => {
      const pdf = await reader.open({ url });
      const { width, height } = (await pdf.getPage(1)).getViewport({ scale: 1 });
      if (isWanted) setState({ open: { reader, pdf, ratio: height / width } });
      else void pdf.destroy();
    };
    open().catch(() => isWanted && setState({ hasFailed: true }));
    return () => {
      isWanted = false;
    };
  }, [reader, url]);

  const { open } = state;
  useEffect(() => () => void open?.pdf.destroy(), [open]);
  return state;
}

/** A page is drawn anew only when its width has changed by so much. */
const WIDTH_STEP = 200;

/** Web addresses open in the browser, from where the document shows them. */
async function linksOn(page: PDFPageProxy, size: PageViewport): Promise<HTMLAnchorElement[]> {
  const marks: { url?: string; rect: number[] }[] = await page.getAnnotations();
  return marks.flatMap(({ url, rect }) => {
    if (!url || !/^https?:/i.test(url)) return [];
    const [x1, y1, x2, y2] = size.convertToViewportRectangle(rect) as [number, number, number, number];
    const link = Object.assign(document.createElement("a"), {
      href: url,
      target: "_blank",
      rel: "noreferrer",
      ariaLabel: url,
    });
    link.dataset.tooltip = url;
    Object.assign(link.style, {
      left: `${(Math.min(x1, x2) / size.width) * 100}%`,
      top: `${(Math.min(y1, y2) / size.height) * 100}%`,
      width: `${(Math.abs(x2 - x1) / size.width) * 100}%`,
      height: `${(Math.abs(y2 - y1) / size.height) * 100}%`,
    });
    return link;
  });
}

/** What lies unseen over the picture of a page: its words and its links. */
async function wordsOn(page: PDFPageProxy, { TextLayer }: PdfReader): Promise<HTMLElement> {
  const size = page.getViewport({ scale: 1 });
  const words = document.createElement("div");
  words.className = "pdf-text";
  words.style.setProperty("--total-scale-factor", `calc(100cqw / ${size.width}px)`);
  const layer = new TextLayer({
    textContentSource: page.streamTextContent(),
    container: words,
    viewport: size,
  });
  const [links] = await Promise.all([linksOn(page, size), layer.render()]);
  words.append(...links);
  return words;
}

interface PdfPageProps {
  open?: OpenPdf;
  number: number;
  /** To look at only: it stands in a button. */
  isPicture?: boolean;
}

function PdfPage({ open, number, isPicture }: PdfPageProps) {
  const paper = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(number === 1);
  const [width, setWidth] = useState(0);
  const [isDrawn, setDrawn] = useState(false);

  useEffect(() => {
    const place = new IntersectionObserver(([entry]) => setNear(!!entry?.isIntersecting), {
      rootMargin: "100%",
    });
    const size = new ResizeObserver(([entry]) =>
      setWidth(Math.ceil((entry?.contentRect.width ?? 0) / WIDTH_STEP) * WIDTH_STEP),
    );
    for (const observer of [place, size]) if (paper.current) observer.observe(paper.current);
    return () => {
      place.disconnect();
      size.disconnect();
    };
  }, []);

  useEffect(() => {
    if (!open || !isNear || width === 0) return;
    let task: RenderTask | undefined;
    let isWanted = true;
    const draw = async () => {
      const page = await open.pdf.getPage(number);
      const { width: ownWidth } = page.getViewport({ scale: 1 });
      const viewport = page.getViewport({ scale: (width * devicePixelRatio) / ownWidth });
      const canvas = document.createElement("canvas");
      Object.assign(canvas, { width: Math.round(viewport.width), height: Math.round(viewport.height) });
      task = page.render({ canvas, viewport });
      const [words] = await Promise.all([isPicture ? "" : wordsOn(page, open.reader), task.promise]);
      if (!isWanted) return;
      paper.current?.replaceChildren(canvas, words);
      setDrawn(true);
    };
    // A page that can't be drawn stays empty, and the others are there.
    draw().catch(() => {});
    return () => {
      isWanted = false;
      task?.cancel();
    };
  }, [open, number, isNear, width, isPicture]);

  return (
    <div className="pdf-page" data-drawn={isDrawn} style={{ aspectRatio: 1 / (open?.ratio ?? LETTER_RATIO) }}>
      {!isDrawn && <Skeleton className="absolute inset-0 rounded-none!" />}
      <div ref={paper} />
    </div>
  );
}
