/** A drag that ends outside the window leaves its cursor and its hold on the pointer behind. This takes them back. */

/** What may hold the pointer, beside the document itself. */
export const POINTER_CAPTURE_SELECTORS = ".chat-deck__composer-resize, [data-pointer-capture-handle]";
const MOST_POINTERS = 20;

export function clearBodyDragStyles(): void {
  for (const property of ["cursor", "user-select"]) document.body.style.removeProperty(property);
}

export function releasePointerCaptures(element: Element): void {
  for (let pointer = 1; pointer <= MOST_POINTERS; pointer++) {
    if (element.hasPointerCapture(pointer)) element.releasePointerCapture(pointer);
  }
}

export function releaseAllPointerCaptures(): void {
  const holders = document.querySelectorAll(POINTER_CAPTURE_SELECTORS);
  for (const element of [document.documentElement, ...holders]) releasePointerCaptures(element);
}

/** The marks of an animated change of view or theme. */
export function clearTransitionMarkers(): void {
  for (const mark of ["data-tab-slide", "data-theme-toggle"]) document.documentElement.removeAttribute(mark);
}

export function resetPointerState({ clearTabSlide = false } = {}): void {
  clearBodyDragStyles();
  releaseAllPointerCaptures();
  if (clearTabSlide) clearTransitionMarkers();
}

export function isEditableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.closest("input, textarea, select") !== null;
}

let isInstalled = false;

/** Once for the window, and for as long as it lives. */
export function installPointerCaptureCleanup(): void {
  if (isInstalled) return;
  isInstalled = true;
  const reset = () => resetPointerState();
  const resetAll = () => resetPointerState({ clearTabSlide: true });
  const capture = { capture: true };
  window.addEventListener("blur", resetAll);
  document.addEventListener("visibilitychange", () => document.hidden && resetAll());
  window.addEventListener("pointerup", reset, capture);
  window.addEventListener("pointercancel", reset, capture);
  document.addEventListener("pointerdown", ({ target }) => isEditableTarget(target) && resetAll(), capture);
  document.addEventListener("focusin", ({ target }) => isEditableTarget(target) && reset(), capture);
}
