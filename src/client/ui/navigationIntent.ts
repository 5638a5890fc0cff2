/**
 * A view opened from a notification wins, for a moment, over the one that a late load would restore.
 * The window has one such intent for all its rooms.
 */
import type { WorkspaceView } from "#lib/records/settings";
import type { KeyValueStorage } from "#lib/storage";
import { patchLocalUiPrefs } from "./localUiState";

export const NAVIGATION_INTENT_WINDOW_MS = 8000;

let intent: { view: WorkspaceView; deadline: number } | null = null;

export function recordNavigationIntent(
  view: WorkspaceView,
  now: number,
  storage: KeyValueStorage | null,
): void {
  intent = { view, deadline: now + NAVIGATION_INTENT_WINDOW_MS };
  patchLocalUiPrefs({ activeTab: view }, storage);
}

export function activeNavigationIntent(now: number): WorkspaceView | null {
  return intent && now < intent.deadline ? intent.view : null;
}

export function hasNavigationIntent(now: number): boolean {
  return activeNavigationIntent(now) !== null;
}
