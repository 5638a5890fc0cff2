import { isCancellationNotice, userFacingError } from "../lib/backend/errors";
import type { ToastMessage, ToastVariant } from "../lib/ui/toastBus";
import { endRefusedSession } from "./session/session";
import { windowStore } from "./stores";

/** The one message that the window shows now. */
export const toast = windowStore<ToastMessage | null>(() => null);

export function showToast(message: string, variant: ToastVariant = "info"): void {
  if (!isCancellationNotice(message)) toast.set({ message, variant });
}

export function dismissToast(): void {
  toast.set(null);
}

/**
 * What to tell the person of a failed request; null when it was only cancelled. A server that no longer knows the
 * session ends it here too, so that the sign-in page follows.
 */
export function failureText(error: unknown, fallback: string): string | null {
  endRefusedSession(error);
  return userFacingError(error, fallback);
}

export function showFailure(error: unknown, fallback: string): void {
  const text = failureText(error, fallback);
  if (text) showToast(text, "error");
}
