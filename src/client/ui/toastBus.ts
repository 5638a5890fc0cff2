import { createHub } from "#client/hub";
import { isCancellationNotice } from "#lib/backend/errors";

export type ToastVariant = "info" | "success" | "error";

export interface ToastMessage {
  message: string;
  /** "info" when left out. */
  variant?: ToastVariant;
}

const toastListeners = createHub<ToastMessage>();

/** For code that is no component. Cancellations are not worth a toast. */
export function publishToast(toast: ToastMessage): void {
  if (!isCancellationNotice(toast.message)) toastListeners.publish(toast);
}

export const subscribeToasts = toastListeners.subscribe;
