/** One concern's shared state: operations read the newest state from here when they run. */
export interface Store<State> {
  get(): State;
  /** Replaces the state, or derives the next one from the newest. The same value again tells nobody. */
  set(next: State | ((state: State) => State)): void;
  subscribe(listener: () => void): () => void;
}

export function createStore<State>(initial: State): Store<State> {
  let state = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => state,
    set(next) {
      const value = typeof next === "function" ? (next as (state: State) => State)(state) : next;
      if (Object.is(value, state)) return;
      state = value;
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/** Lays fields over a record store's state; without a change nobody is told. */
export function patchStore<State extends object>(store: Store<State>, patch: Partial<State>): void {
  store.set((state) => {
    const changed = (Object.keys(patch) as (keyof State)[]).some((key) => !Object.is(state[key], patch[key]));
    return changed ? { ...state, ...patch } : state;
  });
}
