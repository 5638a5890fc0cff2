const FOCUSABLE = "a[href], button, input, select, textarea, iframe, [tabindex]";

/** What the Tab key reaches inside an element, in its order. */
export function focusableIn(container: Element): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && element.checkVisibility(),
  );
}

/** The Enter that moved the focus may still be down. What gets the focus then is not meant by it. */
export function ignoreHeldEnter(element: HTMLElement): void {
  const ignore = (event: KeyboardEvent) => {
    if (event.repeat && event.key === "Enter") event.preventDefault();
  };
  element.addEventListener("keydown", ignore);
  window.addEventListener("keyup", () => element.removeEventListener("keydown", ignore), { once: true });
}

/**
 * The field that somebody writes in: a text area from the moment that they are in it, a line from its first key. Escape, a
 * press elsewhere or the Enter of a line may be meant to end that. In a text area Enter sends at most, and they write on.
 */
let written: Element | null = null;

/** It was taken away in mid-sentence: what got the focus now would get the rest, and the next space would press it. */
export const isCutShort = () => written?.isConnected === false;

let covered: HTMLElement | null = null;
let isReturning = false;

/** Nobody has gone to the element that gets the focus now: it had it before. */
export const isFocusReturning = () => isReturning;

/** Gives the focus back to where it was before a layer. Under a cover it can't be taken: then it waits for that to go. */
export function returnFocus(element: HTMLElement): void {
  if (isCutShort()) return;
  isReturning = true;
  element.focus({ preventScroll: true });
  isReturning = false;
  ignoreHeldEnter(element);
  covered = element.closest("[inert]") && element;
}

/** For whoever takes the cover away. */
export function takeCoveredFocus(): HTMLElement | null {
  const element = covered;
  covered = null;
  return element;
}

/** What has places of its own: the focus doesn't stray out of it. */
const AREA = "main, nav, header, [role=dialog], [role=menu]";

/** Where a view says that it begins, also while that is off for a moment. */
function markedIn(view: Element): HTMLElement | undefined {
  const marked = [...view.querySelectorAll<HTMLElement>("[data-autofocus]")];
  return marked.find((element) => element.checkVisibility());
}

/** Nobody chose to stand there, so the next key must not destroy anything. */
const harmlessIn = (container: Element) =>
  focusableIn(container).filter((element) => !element.matches("[data-danger]"));

const beginningOf = (view: Element | null) =>
  view?.isConnected ? (markedIn(view) ?? harmlessIn(view)[0]) : undefined;

/** Remembers where an element stands. Once it is gone, the answer is its nearest neighbour, else the view's beginning. */
function rememberPlace(element: Element): () => HTMLElement | undefined {
  const area = element.closest(AREA);
  const branches: { parent: Element; next: Element | null; previous: Element | null }[] = [];
  for (let at = element; area && at.parentElement && at.parentElement !== area; at = at.parentElement) {
    branches.push({
      parent: at.parentElement,
      next: at.nextElementSibling,
      previous: at.previousElementSibling,
    });
  }
  return () => {
    for (const { parent, next, previous } of branches) {
      const controls = parent.isConnected ? harmlessIn(parent) : [];
      const isFurtherOn = (control: Element) =>
        next?.contains(control) ||
        next?.compareDocumentPosition(control) === Node.DOCUMENT_POSITION_FOLLOWING;
      const nearest =
        (next?.isConnected && controls.find(isFurtherOn)) ||
        markedIn(parent) ||
        controls.at(previous?.isConnected ? -1 : 0);
      if (nearest) return nearest;
    }
    // A header that loses its buttons has nothing left to begin with.
    return beginningOf(area) ?? beginningOf(document.querySelector("main"));
  };
}

/**
 * Whoever works with the keyboard goes on where they were, though what had the focus has been removed, or was off for as
 * long as it took. Returns what ends it.
 */
export function followFocus(): () => void {
  if (!globalThis.document) return () => {};
  let isSeen = false;
  let isTabbed = false;
  let goOn = () => {};
  const changes = new MutationObserver(() => goOn());

  /** A press counts by itself: an option of a list leaves the focus in its search field. */
  const onElsewhere = ({ type, target }: Event) => {
    if (type === "focusin" && target instanceof HTMLTextAreaElement) written = target;
    else if (target !== written) written = null;
  };
  const onFocusIn = ({ target }: FocusEvent) => {
    changes.disconnect();
    isSeen = (target as Element).matches(":focus-visible");
    // The browser is content when a part is in sight, and counts what lies under a head or column that stays.
    if (isTabbed) (target as Element).scrollIntoView({ block: "nearest", inline: "nearest" });
    isTabbed = false;
  };
  // Whoever came with the pointer may go on with the keyboard: the Enter that closes a dialog is the first key of many.
  const onKeyDown = ({ key, isComposing }: KeyboardEvent) => {
    isTabbed = key === "Tab";
    isSeen = document.activeElement?.matches(":focus-visible") ?? false;
    const isEnd = key === "Escape" || (key === "Enter" && !(written instanceof HTMLTextAreaElement));
    // While an input method composes a word, the keys are its own.
    if (isEnd && !isComposing) written = null;
  };
  // It follows the key: an Enter that makes a new line is writing. Check boxes and sliders tell of another event.
  const onInput = (event: Event) => {
    if (event instanceof InputEvent) written = event.target as Element;
  };
  // The browser tells it just before an element is removed, so its place can still be seen.
  const onFocusOut = ({ target }: FocusEvent) => {
    if (!isSeen) return;
    const element = target as HTMLElement;
    const findNearest = rememberPlace(element);
    // By the next frame a quick save is over, and its button on again.
    const wasOff = element.matches(":disabled");
    goOn = () => {
      if (isCutShort()) return changes.disconnect();
      const next = element.isConnected ? element : findNearest();
      if (!next || next.matches(":disabled") || document.activeElement !== document.body) return;
      next.focus();
      ignoreHeldEnter(next);
    };
    requestAnimationFrame(() => {
      const wasLeft = element.isConnected && !wasOff && !element.matches(":disabled");
      if (wasLeft || document.activeElement !== document.body) return;
      changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ["disabled"] });
      goOn();
    });
  };

  const following = new AbortController();
  const { signal } = following;
  document.addEventListener("focusin", onFocusIn, { signal });
  document.addEventListener("focusout", onFocusOut, { signal });
  document.addEventListener("keydown", onKeyDown, { signal, capture: true });
  document.addEventListener("input", onInput, { signal, capture: true });
  for (const name of ["focusin", "pointerdown", "click"])
    document.addEventListener(name, onElsewhere, { signal, capture: true });
  return () => {
    changes.disconnect();
    following.abort();
  };
}
