/*
 * Draws a picture under its file name, in one of two forms chosen by `actions`. With them the name
 * opens a menu to enlarge or download, and a press on the picture enlarges it; without them the
 * name is plain text and the picture's button is disabled. Until there is an address, a
 * placeholder holds the picture's place.
 */
import { ChevronDown, Download, Maximize2 } from "lucide-react";
import { Clipped, classNames, Menu } from "#kit";

interface ChatImagePreviewProps {
  fileName: string;
  /** Null while it loads. */
  previewUrl: string | null;
  /** A picture that waits in the composer has none, and is drawn smaller. */
  actions?: { busy: boolean; onExpand(): void; onDownload(): void; onBroken(): void };
}

export function ChatImagePreview({ fileName, previewUrl, actions }: ChatImagePreviewProps) {
  // Shared by the menu's button and the plain name, so that line is equally high in both forms.
  const head = "flex h-7 max-w-full items-center gap-1 rounded-s text-faint text-xs";
  // Of one height, loaded or not: nothing jumps while one reads.
  const frame = classNames(
    "overflow-hidden rounded-m border border-line bg-surface",
    actions ? "h-48" : "h-16",
  );
  // `busy` disables the menu and the picture alike. An address that turns out not to be a drawable
  // picture is reported through `onBroken`, and the caller decides what to show instead.
  return (
    <div className={classNames("flex max-w-full flex-col items-start", actions ? "max-w-100" : "w-32")}>
      {actions ? (
        <Menu
          label={fileName}
          trigger={
            <button type="button" disabled={actions.busy} className={`${head} hover:text-text`}>
              <Clipped>{fileName}</Clipped>
              <ChevronDown className="size-3.5!" />
            </button>
          }
          entries={[
            { label: "View full size", icon: <Maximize2 />, onSelect: actions.onExpand },
            { label: "Download", icon: <Download />, onSelect: actions.onDownload },
          ]}
        />
      ) : (
        <span className={head}>
          <Clipped>{fileName}</Clipped>
        </span>
      )}
      {previewUrl ? (
        <button
          type="button"
          aria-label={`View ${fileName}`}
          disabled={!actions || actions.busy}
          onClick={actions?.onExpand}
          className={classNames(frame, "max-w-full enabled:cursor-zoom-in", actions ? "min-w-48" : "w-full")}
        >
          <img
            src={previewUrl}
            alt={fileName}
            onError={actions?.onBroken}
            className={classNames("size-full", actions ? "object-scale-down" : "object-cover")}
          />
        </button>
      ) : (
        <span className={`${frame} grid w-64 max-w-full place-items-center text-faint text-xs`}>
          Loading preview…
        </span>
      )}
    </div>
  );
}
