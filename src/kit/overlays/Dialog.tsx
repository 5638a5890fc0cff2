import { type FormEvent, type ReactNode, useId } from "react";
import { Button } from "../actions/Button";
import { LAYER } from "./layers";
import { ModalDialog } from "./ModalDialog";
import { ModalFooter, ModalHeader } from "./ModalLayer";

interface DialogProps {
  open: boolean;
  title: string;
  description?: ReactNode;
  children?: ReactNode;
  /** The buttons at the foot, the primary one last. */
  actions?: ReactNode;
  onClose?: () => void;
  /** Names the button that closes it, where "Close" says too little. */
  closeLabel?: string;
  /** For long forms: a press beside the dialog leaves it open. */
  keepsOnPress?: boolean;
  /** Makes the dialog a form: Enter does what its submit button does. */
  onSubmit?: () => void;
  className?: string;
  zIndexClass?: string;
}

/** A titled dialog whose content scrolls between its head and its buttons. */
export function Dialog({
  title,
  description,
  children,
  actions,
  onClose,
  closeLabel,
  onSubmit,
  className = "w-120",
  ...dialog
}: DialogProps) {
  const titleId = useId();
  const Frame = onSubmit ? "form" : "div";
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The form of a dialog inside another form would otherwise submit that one too.
    event.stopPropagation();
    onSubmit?.();
  };

  return (
    <ModalDialog {...dialog} onClose={onClose} className={className} ariaLabelledBy={titleId}>
      <Frame
        className="flex max-h-[calc(100vh-var(--title-bar)-48px)] flex-col"
        onSubmit={onSubmit && submit}
      >
        <ModalHeader titleId={titleId} title={title} onClose={onClose} closeLabel={closeLabel}>
          {description}
        </ModalHeader>
        {children && <div className="min-h-0 flex-1 overflow-y-auto px-6 pb-5">{children}</div>}
        {actions && <ModalFooter>{actions}</ModalFooter>}
      </Frame>
    </ModalDialog>
  );
}

interface ConfirmDialogProps {
  open: boolean;
  /** The question: "Delete this profile?" */
  title: string;
  /** What happens then. */
  children?: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  /** For what cannot be undone. */
  danger?: boolean;
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

export function ConfirmDialog({
  title,
  children,
  confirmLabel,
  cancelLabel = "Cancel",
  danger = false,
  busy = false,
  onConfirm,
  onCancel,
  open,
}: ConfirmDialogProps) {
  return (
    <Dialog
      open={open}
      title={title}
      description={children}
      onClose={busy ? undefined : onCancel}
      zIndexClass={LAYER.question}
      className="w-105"
      actions={
        <>
          <Button kind="quiet" onClick={onCancel} disabled={busy} data-autofocus={danger || undefined}>
            {cancelLabel}
          </Button>
          <Button
            kind={danger ? "danger" : "primary"}
            onClick={onConfirm}
            busy={busy}
            data-autofocus={!danger || undefined}
          >
            {confirmLabel}
          </Button>
        </>
      }
    />
  );
}
