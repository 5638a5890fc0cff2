import { FileText } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Clipped } from "../text/Clipped";
import { PdfView } from "./PdfView";

/** Whatever the bytes claim to be, only the PDF viewer gets to read them. */
const addressOf = (document: Blob) => URL.createObjectURL(new Blob([document], { type: "application/pdf" }));

interface LoadedPdf {
  url?: string;
  hasFailed?: boolean;
}

/**
 * An address for the PDF that `load` makes, made anew whenever `source` changes; neither field while the first is on its
 * way. The last one stays until the next has come, and a late answer is dropped.
 */
export function usePdfUrl(source: unknown, load: () => Promise<Blob | null>): LoadedPdf {
  const [loaded, setLoaded] = useState<LoadedPdf>({});
  const loadNewest = useEffectEvent(load);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is loaded depends on it
  useEffect(() => {
    let isWanted = true;
    const show = (document: Blob | null) => {
      if (isWanted) setLoaded(document ? { url: addressOf(document) } : { hasFailed: true });
    };
    loadNewest().then(show, () => show(null));
    return () => {
      isWanted = false;
    };
  }, [source]);

  const { url } = loaded;
  useEffect(() => () => void (url && URL.revokeObjectURL(url)), [url]);
  return loaded;
}

const PREVIEW_TIMEOUT_MS = 25_000;

interface PdfPreviewFrameProps {
  fileName: string;
  cacheKey: string;
  loadPdf(): Promise<Blob | null>;
}

/** A PDF under a bar with its name. Nothing of it is left under the name of the next one. */
export function PdfPreviewFrame(props: PdfPreviewFrameProps) {
  return <Frame key={props.cacheKey} {...props} />;
}

function Frame({ fileName, cacheKey, loadPdf }: PdfPreviewFrameProps) {
  const { url, hasFailed } = usePdfUrl(cacheKey, async () => {
    const timeout = AbortSignal.timeout(PREVIEW_TIMEOUT_MS);
    const tooLate = new Promise<null>((resolve) => timeout.addEventListener("abort", () => resolve(null)));
    return Promise.race([loadPdf(), tooLate]);
  });
  return (
    <>
      <p className="flex items-center gap-2 bg-surface px-6 py-2 text-muted text-xs">
        <FileText />
        <Clipped>{fileName}</Clipped>
      </p>
      {hasFailed ? (
        <p className="m-auto text-muted text-xs">Preview not available</p>
      ) : (
        <PdfView url={url} title="PDF preview" />
      )}
    </>
  );
}
