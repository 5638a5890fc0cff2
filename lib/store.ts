/** State to read and to follow; what changes it is somebody else's. */
export interface Readable<State> {
  get(): State;
  /** Returns what ends the subscription. */
  subscribe(listener: () => void): () => void;
}

/** One concern's shared state: operations read the newest state from here when they run. */
export interface Store<State> extends Readable<State> {
  /** Replaces the state, or derives the next one from the newest. The same value again tells nobody. */
  set(next: State | ((state: State) => State)): void;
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

/** Lists and plain records. The entries of all other objects do not tell what they hold. */
function hasEntries(value: unknown): value is object {
  return Array.isArray(value) || (!!value && Object.getPrototypeOf(value) === Object.prototype);
}

/** Whether two values hold the same, however often the record or list around it was made anew. */
export function sameShallow(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((value, index) => Object.is(value, b[index]));
  }
  if (!hasEntries(a) || !hasEntries(b) || Array.isArray(a) !== Array.isArray(b)) return false;
  const left = Object.entries(a);
  const right = b as Record<string, unknown>;
  return left.length === Object.keys(b).length && left.every(([key, value]) => Object.is(value, right[key]));
}

type StatesOf<Sources extends readonly Readable<unknown>[]> = {
  [Index in keyof Sources]: Sources[Index] extends Readable<infer State> ? State : never;
};

/** What follows from other state. It is worked out anew only when one of its sources has changed. */
export function derive<const Sources extends readonly Readable<unknown>[], Value>(
  sources: Sources,
  compute: (...states: StatesOf<Sources>) => Value,
): Readable<Value> {
  let known: { states: readonly unknown[]; value: Value } | undefined;
  const get = () => {
    const states = sources.map((source) => source.get());
    if (!known || states.some((state, index) => !Object.is(state, known?.states[index]))) {
      const value = compute(...(states as StatesOf<Sources>));
      known = { states, value: known && sameShallow(known.value, value) ? known.value : value };
    }
    return known.value;
  };
  const subscribeToSources = (listener: () => void) =>
    together(...sources.map((source) => source.subscribe(listener)));
  return { get, subscribe: (listener) => onChange({ get, subscribe: subscribeToSources }, listener) };
}

/** Tells of each change what is new and what was before. Returns what ends it. */
export function onChange<State>(
  source: Readable<State>,
  react: (state: State, previous: State) => void,
): () => void {
  let previous = source.get();
  return source.subscribe(() => {
    const before = previous;
    previous = source.get();
    if (!Object.is(previous, before)) react(previous, before);
  });
}

/** Ends several subscriptions at once. One that could not be made is missing. */
export function together(...ends: readonly ((() => void) | undefined)[]): () => void {
  return () => {
    for (const end of ends) end?.();
  };
}
