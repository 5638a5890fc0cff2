/** Locked or unlocked, and dragging. The main process has the last word on both; the page shows them and asks. */
import "../overlayMembers";
import { createStore } from "#lib/store";
import { byId, fill } from "./dom";
import { icon } from "./icons";

export const bridge = window.__answerOverlay;

/** A request that fails changes nothing; the next message of the main process says how things stand. */
export const ask = <Reply>(request: Promise<Reply>) => request.catch(() => undefined);

export const unlocked = createStore(false);

const modes = document.documentElement.classList;
const handle = byId("drag-handle");

export function applyLockUi(isUnlocked: boolean): void {
  unlocked.set(isUnlocked);
  for (const mode of ["overlay-unlocked", "adjust-mode", "interaction-active"])
    modes.toggle(mode, isUnlocked);
  modes.toggle("pass-through", !isUnlocked);
  modes.remove("peek-toolbar");
  handle.ariaHidden = String(!isUnlocked);
  if (!isUnlocked) endDrag();
}

function applyToolbarPeek(isPeeking: boolean): void {
  modes.toggle("peek-toolbar", isPeeking);
  if (!unlocked.get()) modes.toggle("interaction-active", isPeeking);
}

export function applyCodingInteractive(isOn: boolean): void {
  modes.toggle("coding-interactive", isOn);
}

export const engageToolRail = () => bridge.engageToolbar();

export function requestOverlayInteractive(isWanted: boolean): void {
  if (isWanted && !unlocked.get()) engageToolRail();
  else void ask(bridge.setInteractive(isWanted));
}

function endDrag(): void {
  if (!modes.contains("dragging")) return;
  modes.remove("dragging");
  void ask(bridge.setDragActive({ active: false }));
}

function bindOverlayDragHandlers(): void {
  fill(handle, icon("move"), "Drag mode");
  handle.addEventListener("mousedown", (event) => {
    if (!unlocked.get() || event.button !== 0) return;
    event.preventDefault();
    modes.add("dragging");
    void ask(bridge.setDragActive({ active: true, startX: event.screenX, startY: event.screenY }));
  });
  window.addEventListener("mouseup", endDrag, { capture: true });
  window.addEventListener("blur", endDrag);
}

export function followModes(): void {
  bindOverlayDragHandlers();
  applyLockUi(false);
  bridge.onDraggable(applyLockUi);
  bridge.onToolbarPeek(applyToolbarPeek);
  bridge.onInteractive((isOn) => (unlocked.get() ? applyLockUi(true) : applyToolbarPeek(isOn)));
  bridge.onCodingInteractive(applyCodingInteractive);

  byId("pane").addEventListener("mousedown", () => requestOverlayInteractive(true));
  byId("conversation").addEventListener("wheel", () => requestOverlayInteractive(true), { passive: true });
  document.documentElement.addEventListener("mouseleave", () => {
    if (!unlocked.get()) requestOverlayInteractive(false);
  });
}
