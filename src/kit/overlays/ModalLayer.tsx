import { X } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { createPortal } from "react-dom";
import { IconButton } from "../actions/Button";
import { classNames } from "../classNames";
import { LAYER, useLayer } from "./layers";
import { useDialogFocus, useScrollLock } from "./useDialogBehavior";

interface ModalLayerProps {
  children: ReactNode;
  /** Without it neither Escape nor a press on the backdrop closes the layer. */
  onClose?: () => void;
  /** Where Escape does less than closing in the other ways. */
  onEscape?: () => void;
  /** For what took long to type: a press on the backdrop, which is soon made by accident, leaves the layer open. */
  keepsOnPress?: boolean;
  labelledBy?: string;
  /** In place of `labelledBy`. */
  label?: string;
  zIndexClass?: string;
  /** Places the panel. */
  backdropClass: string;
  panelClass: string;
}

/** A dimmed window with one panel on it, which holds the focus for as long as it is there. */
export function ModalLayer({
  children,
  onClose,
  onEscape = onClose,
  keepsOnPress = false,
  labelledBy,
  label,
  zIndexClass = LAYER.dialog,
  backdropClass,
  panelClass,
}: ModalLayerProps) {
  const panel = useRef<HTMLDivElement>(null);
  const isPressMeant = useRef(false);
  const isTopLayer = useLayer(true, onEscape);
  useDialogFocus(panel);
  useScrollLock();

  return createPortal(
    <div
      role="dialog"
      aria-modal="true"
      aria-label={label}
      aria-labelledby={label ? undefined : labelledBy}
      className={classNames(
        "modal-backdrop fixed inset-0 top-(--title-bar) animate-appear bg-scrim",
        zIndexClass,
        backdropClass,
      )}
      onPointerDown={(event) => {
        // Asked before the press closes a menu that lies over the dialog: then it is meant for that one alone.
        isPressMeant.current = event.target === event.currentTarget && isTopLayer();
      }}
      onMouseDown={(event) => {
        if (!isPressMeant.current) return;
        // The press itself would take the focus, which stays in the panel or returns to its place.
        event.preventDefault();
        // With a double click on what opens the layer, the second press lands here.
        if (!keepsOnPress && event.detail < 2) onClose?.();
      }}
    >
      <div
        ref={panel}
        tabIndex={-1}
        className={classNames("max-w-full bg-panel shadow-float outline-none", panelClass)}
      >
        {children}
      </div>
    </div>,
    document.body,
  );
}

interface ModalHeaderProps {
  titleId: string;
  title: string;
  children?: ReactNode;
  onClose?: () => void;
  closeLabel?: string;
}

export function ModalHeader({ titleId, title, children, onClose, closeLabel = "Close" }: ModalHeaderProps) {
  return (
    <div className="flex items-start gap-3 px-6 pt-5 pb-4">
      <div className="min-w-0 flex-1">
        <h2 id={titleId} className="break-words font-semibold font-title text-[18px] leading-tight">
          {title}
        </h2>
        {children && <div className="mt-1.5 text-muted">{children}</div>}
      </div>
      {onClose && (
        <IconButton label={closeLabel} icon={<X />} size="s" onClick={onClose} className="-mt-1 -mr-2" />
      )}
    </div>
  );
}

export function ModalFooter({ children }: { children: ReactNode }) {
  return <div className="flex justify-end gap-2 border-line border-t px-6 py-4">{children}</div>;
}
