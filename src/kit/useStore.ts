import { useRef, useSyncExternalStore } from "react";
import { type Readable, sameShallow } from "#lib/store";

/** Reads what a view needs of a store and draws it again only when that part changed. */
export function useStore<State>(store: Readable<State>): State;
export function useStore<State, Part>(store: Readable<State>, select: (state: State) => Part): Part;
export function useStore<State, Part>(store: Readable<State>, select?: (state: State) => Part) {
  const last = useRef<{ value: unknown } | null>(null);
  return useSyncExternalStore(store.subscribe, () => {
    const value = select ? select(store.get()) : store.get();
    if (last.current && sameShallow(last.current.value, value)) return last.current.value;
    last.current = { value };
    return value;
  });
}
