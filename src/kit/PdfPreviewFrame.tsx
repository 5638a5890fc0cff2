import { FileText } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Spinner } from "./status/Spinner";
import { Clipped } from "./text/Clipped";

/** The browser's own viewer, without its toolbar and side panes. Paper is light in both modes. */
export function PdfView({ url, title }: { url: string; title: string }) {
  return (
    <iframe
      // The viewer shows a new document only in a new frame.
      key={url}
      title={title}
      src={`${url}#toolbar=0&navpanes=0&scrollbar=1&view=FitH`}
      className="size-full min-h-0 flex-1 scheme-light"
    />
  );
}

/** Whatever the bytes claim to be, only the PDF viewer gets to read them. */
const addressOf = (document: Blob) => URL.createObjectURL(new Blob([document], { type: "application/pdf" }));

interface LoadedPdf {
  url?: string;
  hasFailed?: boolean;
}

/**
 * An address for the PDF that `load` makes, made anew whenever `source` changes; neither field while it is on its way.
 * A late answer is dropped, and an address is released with its source.
 */
export function usePdfUrl(source: unknown, load: () => Promise<Blob | null>): LoadedPdf {
  const [loaded, setLoaded] = useState<LoadedPdf & { source?: unknown }>({});
  const loadNewest = useEffectEvent(load);

  useEffect(() => {
    let url: string | undefined;
    let isWanted = true;
    const show = (document: Blob | null) => {
      if (!isWanted) return;
      url = document ? addressOf(document) : undefined;
      setLoaded({ source, url, hasFailed: !url });
    };
    loadNewest().then(show, () => show(null));
    return () => {
      isWanted = false;
      if (url) URL.revokeObjectURL(url);
      setLoaded({});
    };
  }, [source]);

  return loaded.source === source ? loaded : {};
}

const PREVIEW_TIMEOUT_MS = 25_000;

/** For as long as the window lives, so that a second look is immediate. */
const previewCache = new Map<string, Blob>();

interface PdfPreviewFrameProps {
  fileName: string;
  cacheKey: string;
  loadPdf(): Promise<Blob | null>;
}

/** A PDF that never changes under its key, such as that of a preset, under a bar with its name. */
export function PdfPreviewFrame({ fileName, cacheKey, loadPdf }: PdfPreviewFrameProps) {
  const { url, hasFailed } = usePdfUrl(cacheKey, async () => {
    const timeout = AbortSignal.timeout(PREVIEW_TIMEOUT_MS);
    const tooLate = new Promise<null>((resolve) => timeout.addEventListener("abort", () => resolve(null)));
    const document = previewCache.get(cacheKey) ?? (await Promise.race([loadPdf(), tooLate]));
    if (document) previewCache.set(cacheKey, document);
    return document;
  });
  return (
    <>
      <p className="flex items-center gap-2 bg-surface px-6 py-2 text-muted text-xs">
        <FileText />
        <Clipped>{fileName}</Clipped>
      </p>
      {url ? (
        <PdfView url={url} title="PDF preview" />
      ) : (
        <div className="grid size-full flex-1 place-items-center text-muted text-xs">
          {hasFailed ? "Preview not available" : <Spinner label="Loading preview" />}
        </div>
      )}
    </>
  );
}
