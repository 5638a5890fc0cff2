import type { ReactNode } from "react";
import { classNames } from "../classNames";
import { ModalLayer } from "./ModalLayer";

interface ModalDialogProps {
  open: boolean;
  children: ReactNode;
  /** Leave it out while the dialog must stay: neither Escape nor the backdrop closes it then. */
  onClose?: () => void;
  /** Where Escape does less than closing in the other ways. */
  onEscape?: () => void;
  /** Then a press on the backdrop does not close it. */
  keepsOnPress?: boolean;
  /** The size of the panel, and what else it needs. */
  className?: string;
  zIndexClass?: string;
  ariaLabelledBy?: string;
}

/** The bare frame: a panel in the middle of a dimmed window. `Dialog` adds a title and buttons. */
export function ModalDialog({ open, className = "w-110", ariaLabelledBy, ...layer }: ModalDialogProps) {
  if (!open) return null;
  return (
    <ModalLayer
      {...layer}
      labelledBy={ariaLabelledBy}
      backdropClass="grid grid-cols-1 place-items-center overflow-y-auto p-6"
      panelClass={classNames("animate-rise rounded-l", className)}
    />
  );
}
