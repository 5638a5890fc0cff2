import { useRef, useSyncExternalStore } from "react";
import type { Store } from "../lib/store";

/** Shallow comparison, so that a selector may build a small record or list each time. */
export function sameShallow(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== "object" || typeof b !== "object" || !a || !b || Array.isArray(a) !== Array.isArray(b)) {
    return false;
  }
  const left = Object.entries(a);
  const right = b as Record<string, unknown>;
  return left.length === Object.keys(b).length && left.every(([key, value]) => Object.is(value, right[key]));
}

/** Reads what a view needs of a store and draws it again only when that part changed. */
export function useStore<State>(store: Store<State>): State;
export function useStore<State, Part>(store: Store<State>, select: (state: State) => Part): Part;
export function useStore<State, Part>(store: Store<State>, select?: (state: State) => Part) {
  const last = useRef<{ value: unknown } | null>(null);
  return useSyncExternalStore(store.subscribe, () => {
    const value = select ? select(store.get()) : store.get();
    if (last.current && sameShallow(last.current.value, value)) return last.current.value;
    last.current = { value };
    return value;
  });
}
