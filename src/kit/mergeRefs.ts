import type { Ref } from "react";

/** One callback that hands an element to every reference given. */
export function mergeRefs<Element>(...refs: (Ref<Element> | undefined)[]): (element: Element | null) => void {
  return (element) => {
    for (const ref of refs) {
      if (typeof ref === "function") ref(element);
      else if (ref) ref.current = element;
    }
  };
}

/** Calls the handler that was there before, when there is one, and then the added one. */
export function chainHandlers<Args extends unknown[]>(
  existing: ((...args: Args) => void) | undefined,
  added: (...args: Args) => void,
): (...args: Args) => void {
  return (...args) => {
    existing?.(...args);
    added(...args);
  };
}
