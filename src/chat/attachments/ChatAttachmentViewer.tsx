/*
 * Shows one attachment in a dialog under its file name, with a button to close it and, if the
 * caller can download, one for that. It holds no state: the caller opens it, makes the address and
 * fetches the file. Without an address it says that there is no preview.
 */
import { Download, X } from "lucide-react";
import { useId } from "react";
import { Button, Clipped, IconButton, LAYER, ModalDialog, PdfView } from "#kit";
import type { PreviewKind } from "./files";

interface ChatAttachmentViewerProps {
  open: boolean;
  fileName: string;
  /** Made by `createPreviewUrl`. */
  previewUrl: string | null;
  /**
   * Whatever is not "image" is drawn by the PDF view.
   */
  kind: PreviewKind;
  /**
   * Blocks only the download; the dialog can still be closed.
   */
  busy?: boolean;
  onClose(): void;
  onDownload?(): void;
}

/** A picture or a document, as large as the window allows. */
export function ChatAttachmentViewer({
  open,
  fileName,
  previewUrl,
  kind,
  busy,
  onClose,
  onDownload,
}: ChatAttachmentViewerProps) {
  // Names the dialog by its heading, with an id that stays unique when several viewers are on the
  // page.
  const titleId = useId();
  return (
    <ModalDialog
      open={open}
      onClose={onClose}
      ariaLabelledBy={titleId}
      zIndexClass={LAYER.blocking}
      className="w-280 overflow-hidden"
    >
      <div className="flex items-center gap-2 py-3 pr-3 pl-5">
        <h2 id={titleId} className="min-w-0 flex-1 font-semibold text-[15px]">
          <Clipped>{fileName}</Clipped>
        </h2>
        {onDownload && (
          <Button size="s" icon={<Download />} disabled={busy} onClick={onDownload}>
            Download
          </Button>
        )}
        <IconButton label="Close" icon={<X />} size="s" onClick={onClose} />
      </div>
      <div className="flex h-[calc(100vh-var(--title-bar)-128px)] items-center justify-center bg-window">
        {!previewUrl ? (
          <p className="text-muted">Preview unavailable.</p>
        ) : kind === "image" ? (
          <img src={previewUrl} alt={fileName} className="max-h-full max-w-full object-contain" />
        ) : (
          <PdfView url={previewUrl} title={fileName} />
        )}
      </div>
    </ModalDialog>
  );
}
