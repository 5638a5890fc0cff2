/*
 * Keeps composer heights as text in the device's storage and holds them between 96 and 320 when
 * they are read.
 */
import { deviceStorage, readStoredText, writeStoredText } from "#lib/storage";

export const CHAT_COMPOSER_HEIGHT_KEY = "chat-composer-height";
export const CHAT_THREAD_COMPOSER_HEIGHT_KEY = "chat-thread-composer-height";

export const COMPOSER_MIN_HEIGHT = 96;
export const COMPOSER_MAX_HEIGHT = 320;
const COMPOSER_DEFAULT_HEIGHT = 132;

export const clampComposerHeight = (height: number) =>
  Math.min(COMPOSER_MAX_HEIGHT, Math.max(COMPOSER_MIN_HEIGHT, height));

export function loadComposerHeight(key: string): number {
  // An empty text would become 0 and be clamped to 96; as NaN it leads to the default of 132.
  const height = Number(readStoredText(key, deviceStorage()) || Number.NaN);
  return Number.isFinite(height) ? clampComposerHeight(height) : COMPOSER_DEFAULT_HEIGHT;
}

export function saveComposerHeight(key: string, height: number): void {
  writeStoredText(key, String(height), deviceStorage());
}
