import type { ToastMessage, ToastVariant } from "#client/ui/toastBus";
import { isCancellationNotice, userFacingError } from "#lib/backend/errors";
import { windowStore } from "./stores";

/** The one message that the window shows now. */
export const toast = windowStore<ToastMessage | null>(() => null);

export function showToast(message: string, variant: ToastVariant = "info"): void {
  if (!isCancellationNotice(message)) toast.set({ message, variant });
}

export function dismissToast(): void {
  toast.set(null);
}

/** Says why something failed; a request that was only cancelled is not worth a word. */
export function showFailure(error: unknown, fallback: string): void {
  const text = userFacingError(error, fallback);
  if (text) showToast(text, "error");
}
