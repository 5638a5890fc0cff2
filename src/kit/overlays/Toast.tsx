import { X } from "lucide-react";
import { type FocusEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { ToastVariant } from "#client/ui/toastBus";
import { IconButton } from "../actions/Button";
import { classNames } from "../classNames";
import { LAYER } from "./layers";

const TOAST_MS = 3000;

export const TOAST_SURFACE_CLASSES: Readonly<Record<ToastVariant, string>> = {
  info: "toast-surface--info",
  success: "toast-surface--success",
  error: "toast-surface--error",
};

export const TOAST_PROGRESS_CLASSES: Readonly<Record<ToastVariant, string>> = {
  info: "bg-accent",
  success: "bg-success",
  error: "bg-danger",
};

interface ToastProps {
  /** Null between two messages: only what comes into a region that is there already is read out. */
  message: string | null;
  variant?: ToastVariant;
  onDismiss: () => void;
}

/**
 * Above the buttons at the foot of a view, which bears the name "--view-foot" as an anchor. A dialog covers these. Where
 * it fills the window, a narrow message leaves its buttons on the right free: whoever could not save tries again there.
 */
const PLACE_CLASS =
  "bottom-[calc(anchor(--view-foot_top,8px)+16px)] w-[min(92vw,480px)] [[data-dialog-open]>&]:bottom-6 [[data-dialog-open]>&]:w-[min(92vw,320px)]";

/** A short message that goes by itself, but not from under a pointer or the focus. Another text starts its time anew. */
export function Toast({ message, variant = "info", onDismiss }: ToastProps) {
  const dismiss = useEffectEvent(onDismiss);
  const [isHeld, setHeld] = useState(false);
  const before = useRef<EventTarget>(null);
  const holders = {
    onPointerEnter: () => setHeld(true),
    onPointerLeave: () => setHeld(false),
    onFocus: ({ relatedTarget }: FocusEvent) => {
      before.current = relatedTarget;
      setHeld(true);
    },
    onBlur: () => setHeld(false),
  };
  const close = () => {
    if (before.current instanceof HTMLElement) before.current.focus({ preventScroll: true });
    onDismiss();
  };

  useEffect(() => {
    if (message === null) setHeld(false);
    if (message === null || isHeld) return;
    const timer = setTimeout(() => dismiss(), TOAST_MS);
    return () => clearTimeout(timer);
  }, [message, isHeld]);

  return createPortal(
    <div
      role="status"
      aria-live="polite"
      className={classNames("fixed left-1/2 -translate-x-1/2", PLACE_CLASS, LAYER.notice)}
    >
      {message !== null && (
        <div
          {...holders}
          className={classNames(
            "relative flex animate-rise items-center gap-3 overflow-hidden rounded-[12px] py-2 pr-2 pl-4 shadow-float",
            TOAST_SURFACE_CLASSES[variant],
          )}
        >
          <span className={classNames("size-2 shrink-0 rounded-full", TOAST_PROGRESS_CLASSES[variant])} />
          <p className="min-w-0 flex-1 break-words py-1.5 font-[520]">{message}</p>
          <IconButton label="Dismiss notification" icon={<X />} size="s" onClick={close} />
          {!isHeld && (
            <span
              key={message}
              className={classNames(
                "absolute inset-x-0 bottom-0 h-0.5 origin-left animate-run-out",
                TOAST_PROGRESS_CLASSES[variant],
              )}
            />
          )}
        </div>
      )}
    </div>,
    document.body,
  );
}
