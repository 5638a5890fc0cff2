import { type ReactNode, useRef } from "react";
import { createPortal } from "react-dom";
import { classNames } from "../classNames";
import { LAYER, useLayer } from "./layers";
import { useDialogFocus, useScrollLock } from "./useDialogBehavior";

export interface ModalDialogProps {
  open: boolean;
  children: ReactNode;
  /** Leave it out while the dialog must stay: neither Escape nor the backdrop closes it then. */
  onClose?: () => void;
  /** The size of the panel, and what else it needs. */
  className?: string;
  zIndexClass?: string;
  ariaLabelledBy?: string;
}

/** The bare frame: a panel in the middle of a dimmed window. `Dialog` adds a title and buttons. */
export function ModalDialog(props: ModalDialogProps) {
  return props.open ? createPortal(<OpenDialog {...props} />, document.body) : null;
}

function OpenDialog({
  children,
  onClose,
  className = "w-110",
  zIndexClass = LAYER.dialog,
  ariaLabelledBy,
}: ModalDialogProps) {
  const panel = useRef<HTMLDivElement>(null);
  const isTopLayer = useLayer(true, onClose);
  useDialogFocus(panel);
  useScrollLock();

  return (
    // The keyboard's way out is Escape, which closes the top layer.
    <div
      className={classNames(
        "modal-backdrop fixed inset-0 grid animate-appear place-items-center overflow-y-auto bg-scrim p-6",
        zIndexClass,
      )}
      onPointerDown={(event) => {
        if (event.target === event.currentTarget && isTopLayer()) onClose?.();
      }}
    >
      <div
        ref={panel}
        role="dialog"
        aria-modal="true"
        aria-labelledby={ariaLabelledBy}
        tabIndex={-1}
        className={classNames(
          "max-w-full animate-rise rounded-l bg-panel shadow-float outline-none",
          className,
        )}
      >
        {children}
      </div>
    </div>
  );
}
