/**
 * Who gets the mouse. Locked, the overlay lets it through to the call, but for its tool rail; unlocked, it takes it.
 * A window that lets the mouse through hears nothing of it, so the pointer's place is asked for again and again.
 */
import type { BrowserWindow, Point, Screen } from "electron";
import { send } from "#bridge/main";
import { registerWindowCapturePolicy } from "../utils/captureExclusion";
import { overlayMembers } from "./overlayMembers";
import { IS_LINUX } from "./overlayWindow";
import { isCursorOverToolRail } from "./placement";

const POLL_MS = 16;
const SUPPORTS_MOUSE_FORWARD = !IS_LINUX;

/** Tells where the pointer is, now and with every frame. Returns what ends it. */
export function followCursor(screen: Pick<Screen, "getCursorScreenPoint">, tell: (cursor: Point) => void) {
  const tick = () => tell(screen.getCursorScreenPoint());
  const timer = setInterval(tick, POLL_MS);
  tick();
  return () => clearInterval(timer);
}

type MouseMode = "toolbar" | "pass-through";

const mouseModeFor = (isOverRail: boolean): MouseMode => (isOverRail ? "toolbar" : "pass-through");

export type InputMode = ReturnType<typeof createInputMode>;

export function createInputMode(
  window: BrowserWindow,
  screen: Pick<Screen, "getCursorScreenPoint">,
  isUnlocked: () => boolean,
) {
  const page = window.webContents;
  /** Null until it is first set. */
  let currentInteractiveMode: MouseMode | null = null;
  let isFocusable = true;
  let isEngaged = false;
  let stopHoverPoll = () => {};

  function applyMouseMode(mode: MouseMode): void {
    if (mode !== currentInteractiveMode)
      window.setIgnoreMouseEvents(mode === "pass-through", { forward: SUPPORTS_MOUSE_FORWARD });
    currentInteractiveMode = mode;
    if (isFocusable === isUnlocked()) return;
    isFocusable = isUnlocked();
    window.setFocusable(isFocusable);
    // Windows puts a window back into the task bar when it may take the focus again.
    registerWindowCapturePolicy(window, { skipTaskbar: true });
  }

  function peek(isOn: boolean): void {
    isEngaged = isOn;
    applyMouseMode(mouseModeFor(isOn));
    send(page, overlayMembers.onToolbarPeek, isOn);
    send(page, overlayMembers.onInteractive, isOn);
  }

  function hoverTick(cursor: Point): void {
    const isOver = isCursorOverToolRail(cursor, window.getBounds());
    if (isOver !== isEngaged || currentInteractiveMode !== mouseModeFor(isOver)) peek(isOver);
  }

  function syncWindowInputMode(): void {
    stopHoverPoll();
    isEngaged = false;
    window.setMovable(isUnlocked());
    // First, since the page ends a peek with it.
    send(page, overlayMembers.onDraggable, isUnlocked());
    if (!isUnlocked()) {
      stopHoverPoll = followCursor(screen, hoverTick);
      return;
    }
    applyMouseMode("toolbar");
    send(page, overlayMembers.onToolbarPeek, false);
    send(page, overlayMembers.onInteractive, true);
  }

  return {
    syncWindowInputMode,
    /** While locked it lasts until the pointer is next found away from the rail. */
    engageToolbar: () => peek(true),
    setInteractive(isWanted: boolean): void {
      if (isWanted && !isUnlocked()) peek(true);
      else syncWindowInputMode();
    },
    stop: () => stopHoverPoll(),
  };
}
