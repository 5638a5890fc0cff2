import { isCancellationNotice } from "../backend/errors";
import { createHub } from "../hub";

export type ToastVariant = "info" | "success" | "error";

export interface ToastMessage {
  message: string;
  /** "info" when left out. */
  variant?: ToastVariant;
}

const toasts = createHub<ToastMessage>();

/** For code that is no component. Cancellations are not worth a toast. */
export function publishToast(toast: ToastMessage): void {
  if (!isCancellationNotice(toast.message)) toasts.publish(toast);
}

export const subscribeToasts = toasts.subscribe;
