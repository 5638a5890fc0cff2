import type { CopilotShortcutId } from "#bridge";
import { windowEvents } from "#client/backend/environment";
import { isEditableTarget } from "#client/ui/pointerState";
import { together } from "#lib/store";
import type { CopilotContext } from "../context";
import { isCapturingSession } from "../session/sessionState";
import { shortcutActionForGlobalKey, shortcutActionForKeyEvent } from "../shortcuts/accelerators";

/** A desktop-wide shortcut reaches a focused window twice: from the main process, then as a key. */
const SHORTCUT_ECHO_WINDOW_MS = 150;

/** Runs the shortcuts that are pressed in any view of the window, or in another program. */
export function followShortcutKeys(
  { state, bridge }: CopilotContext,
  runShortcutAction: (action: CopilotShortcutId) => void,
): () => void {
  let lastGlobalShortcutAt = 0;
  const isChoosingKeys = () => state.shortcuts.get().listeningFor !== null;
  /** Outside a call there is nothing to take notes of, and a blank typed with Shift still held is only that. */
  const actsWhileTyping = (action: CopilotShortcutId) =>
    action === "helpMe" || (action === "noteTake" && isCapturingSession(state.session.get()));

  function onKeyDown(event: KeyboardEvent): void {
    const isEcho = Date.now() - lastGlobalShortcutAt < SHORTCUT_ECHO_WINDOW_MS;
    if (event.repeat || isEcho || isChoosingKeys()) return;
    const action = shortcutActionForKeyEvent(event, state.shortcuts.get().settings);
    if (!action || (isEditableTarget(event.target) && !actsWhileTyping(action))) return;
    event.preventDefault();
    runShortcutAction(action);
  }

  const listening = new AbortController();
  windowEvents().addEventListener("keydown", onKeyDown as EventListener, {
    capture: true,
    signal: listening.signal,
  });
  return together(
    () => listening.abort(),
    bridge.onCopilotGlobalShortcut?.(({ key }) => {
      lastGlobalShortcutAt = Date.now();
      const action = shortcutActionForGlobalKey(String(key));
      if (action && !isChoosingKeys()) runShortcutAction(action);
    }),
  );
}
