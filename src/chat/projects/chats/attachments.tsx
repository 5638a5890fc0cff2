import { FileText } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Clipped, classNames, PdfPicture, ProgressRing } from "#kit";
import type { ProjectChatAttachment } from "#lib/records/projects";
import { ChatAttachmentViewer } from "../../attachments/ChatAttachmentViewer";
import { type PreviewKind, saveAttachment } from "../../attachments/files";
import { useFilePreview } from "../../attachments/useFilePreview";
import {
  FIRST_PROGRESS,
  inlinePreviewKind,
  type PendingProjectAttachment,
  UNREADABLE_FILE,
} from "../model/files";
import { useProjectsPage } from "../page/projectsPage";

interface TileProps {
  fileName: string;
  /** With both, the file is shown; else only named. */
  kind?: PreviewKind;
  url?: string;
  /** Lies over the picture while the file is on its way. */
  progress?: ReactNode;
  error?: string;
  /** In the composer it is smaller, and leaves room for the button that removes it. */
  isPending?: boolean;
  onOpen?(): void;
}

function Tile({ fileName, kind, url, progress, error, isPending, onOpen }: TileProps) {
  // Not every picture can be drawn by the window.
  const [brokenUrl, setBrokenUrl] = useState("");
  const shown = url && url !== brokenUrl ? kind : undefined;
  return (
    <div
      className={classNames(
        "relative overflow-hidden rounded-m border bg-surface",
        isPending ? "w-43" : "w-56",
        error ? "border-danger" : "border-line",
      )}
    >
      <p
        className={classNames(
          "flex h-9 items-center gap-2 pl-2.5 font-[520] text-xs",
          isPending ? "pr-9" : "pr-2.5",
        )}
      >
        {!shown && <FileText className="size-4! text-accent-strong" />}
        <Clipped>{fileName}</Clipped>
      </p>
      {(shown || progress) && (
        <div className={classNames("relative overflow-hidden", isPending ? "h-22" : "h-36")}>
          {shown === "image" && (
            <img
              src={url}
              alt={fileName}
              onError={() => setBrokenUrl(url ?? "")}
              className="size-full object-cover"
            />
          )}
          {shown === "pdf" && url && <PdfPicture url={url} />}
          {progress && (
            <div
              role="status"
              className="absolute inset-0 flex flex-col items-center justify-center gap-1 bg-surface/85 text-muted text-xs"
            >
              {progress}
            </div>
          )}
        </div>
      )}
      {error && <p className="px-2.5 py-1.5 text-danger text-xs">{error}</p>}
      {onOpen && (
        <button
          type="button"
          aria-label={`Open ${fileName}`}
          onClick={onOpen}
          className="absolute inset-0 rounded-m -outline-offset-2"
        />
      )}
    </div>
  );
}

export function ProjectComposerAttachment({ attachment }: { attachment: PendingProjectAttachment }) {
  const { fileName, previewUrl, status, progress, error } = attachment;
  return (
    <Tile
      isPending
      fileName={fileName}
      kind={inlinePreviewKind(attachment)}
      url={previewUrl}
      error={status === "error" ? error || UNREADABLE_FILE : undefined}
      progress={
        status === "loading" && (
          <>
            <ProgressRing value={Math.max(FIRST_PROGRESS, progress)} size={48} strokeWidth={4} />
            Reading…
          </>
        )
      }
    />
  );
}

/** Pictures and PDFs open in the viewer. Everything else is fetched when it is asked for, and downloaded. */
function ProjectMessageAttachment({ attachment }: { attachment: ProjectChatAttachment }) {
  const { fetchAsset } = useProjectsPage().chats;
  const { assetId, fileName } = attachment;
  const kind = inlinePreviewKind(attachment);
  const { url, hasFailed, retry } = useFilePreview(fetchAsset, assetId, kind);
  const [isViewing, setViewing] = useState(false);

  // When nothing arrives, the next press tries again.
  const download = () =>
    fetchAsset(assetId).then(
      (file) => saveAttachment(file, fileName),
      () => {},
    );
  function open(): void {
    if (!kind) return void download();
    if (hasFailed) retry();
    setViewing(true);
  }

  const isLoading = kind && !url && !hasFailed;
  return (
    <>
      <Tile
        fileName={fileName}
        kind={kind}
        url={url ?? undefined}
        progress={isLoading && <ProgressRing value={72} size={44} strokeWidth={3.5} showLabel={false} />}
        onOpen={isLoading ? undefined : open}
      />
      {kind && url && (
        <ChatAttachmentViewer
          open={isViewing}
          fileName={fileName}
          previewUrl={url}
          kind={kind}
          onClose={() => setViewing(false)}
          onDownload={download}
        />
      )}
    </>
  );
}

export function ProjectMessageAttachments({
  attachments,
}: {
  attachments: readonly ProjectChatAttachment[];
}) {
  if (attachments.length === 0) return null;
  return (
    <div className="flex flex-wrap items-end justify-end gap-2">
      {attachments.map((attachment) => {
        const { id, assetId, fileName, previewUrl } = attachment;
        if (assetId && !previewUrl) return <ProjectMessageAttachment key={id} attachment={attachment} />;
        const isPicture = inlinePreviewKind(attachment) === "image";
        return <Tile key={id} fileName={fileName} kind="image" url={isPicture ? previewUrl : undefined} />;
      })}
    </div>
  );
}
