/*
 * Shows the files of sent messages and those that still wait in the composer. For a sent file its
 * kind decides: a picture is drawn, a PDF gets a card with a small view of it, and anything else a
 * card that downloads. The preview hook fetches what can be shown and gives its address to both
 * the small view and the viewer, while a download fetches the file by its own call. Waiting files
 * already bring their address and offer no actions.
 */
import { FileText } from "lucide-react";
import { useState } from "react";
import { Clipped, PdfPicture } from "#kit";
import type { ChatAttachment, PendingChatAttachment } from "#lib/records/chat";
import { useChatPage } from "../page/chatPage";
import { ChatAttachmentViewer } from "./ChatAttachmentViewer";
import { ChatImagePreview } from "./ChatImagePreview";
import { formatFileSize, previewKindOf, saveAttachment } from "./files";
import { useFilePreview } from "./useFilePreview";

const CARD_CLASS = "w-72 max-w-full overflow-hidden rounded-m border border-line bg-surface";
const ROW_CLASS = "flex h-13 w-full items-center gap-3 px-3 text-left -outline-offset-2";

function FileLabel({ fileName, note }: { fileName: string; note?: string }) {
  return (
    <>
      <FileText className="size-5! text-accent-strong" />
      <span className="min-w-0 leading-tight">
        <Clipped className="font-[550]">{fileName}</Clipped>
        {note && <span className="text-faint text-xs"> {note}</span>}
      </span>
    </>
  );
}

/** A file of a message. Pictures and PDFs open in the viewer; everything else is downloaded. */
export function ChatAttachmentPreview({ attachment }: { attachment: ChatAttachment }) {
  const { assetId, fileName, byteSize } = attachment;
  const page = useChatPage();
  const kind = previewKindOf(attachment);
  // Without a kind nothing is fetched ahead. `fail` is also called by a picture that arrived but
  // cannot be drawn, which turns it into the card with the retry note.
  const { url, hasFailed, fail, retry } = useFilePreview(page.downloadAttachment, assetId, kind);
  // The wish to view, not yet the open dialog: that also waits for an address or a failure.
  const [isViewing, setViewing] = useState(false);
  const [busy, setBusy] = useState(false);

  async function download(): Promise<void> {
    // The card's button is marked busy but not disabled, so a second press gets as far as this.
    if (busy) return;
    setBusy(true);
    try {
      saveAttachment(await page.downloadAttachment(assetId), fileName);
    } catch {
      // Nothing arrives, and the next press tries again.
    }
    // Reached after a failure too, as the catch lets nothing through; otherwise the button would
    // stay busy.
    setBusy(false);
  }

  const view = () => setViewing(true);
  // After a failure this fetches again and keeps the wish to view: the viewer opens by itself when
  // the address comes, or with its notice if the fetch fails once more.
  function open(): void {
    if (!kind) return void download();
    if (hasFailed) retry();
    view();
  }

  return (
    <>
      {kind === "image" && !hasFailed ? (
        <ChatImagePreview
          fileName={fileName}
          previewUrl={url}
          actions={{ busy, onExpand: view, onDownload: download, onBroken: fail }}
        />
      ) : (
        <div className={CARD_CLASS}>
          <button type="button" aria-busy={busy} onClick={open} className={`${ROW_CLASS} hover:bg-hover`}>
            <FileLabel
              fileName={fileName}
              note={kind === "image" ? "Unavailable — tap to retry" : formatFileSize(byteSize)}
            />
          </button>
          {kind === "pdf" && url && (
            <button
              type="button"
              aria-label={`View ${fileName}`}
              onClick={view}
              className="block h-36 w-full cursor-zoom-in overflow-hidden -outline-offset-2"
            >
              <PdfPicture url={url} />
            </button>
          )}
        </div>
      )}
      {kind && (
        <ChatAttachmentViewer
          open={isViewing && (url !== null || hasFailed)}
          fileName={fileName}
          previewUrl={url}
          kind={kind}
          busy={busy}
          onClose={() => setViewing(false)}
          onDownload={download}
        />
      )}
    </>
  );
}

/**
 * A picture without an address, or a file of another type such as a PDF, gets only a row with its
 * name.
 */
export function PendingAttachmentPreview({ fileName, mimeType, previewUrl }: PendingChatAttachment) {
  if (mimeType.startsWith("image/") && previewUrl)
    return <ChatImagePreview fileName={fileName} previewUrl={previewUrl} />;
  return (
    <div className={`${ROW_CLASS} max-w-56 rounded-m border border-line bg-surface`}>
      <FileLabel fileName={fileName} />
    </div>
  );
}
