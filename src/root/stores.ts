import { createStore, type Store } from "../lib/store";

const windowBeginnings = new Set<() => void>();
const workspaceBeginnings = new Set<() => void>();

function beginning<State, Kind extends Store<State>>(
  beginnings: Set<() => void>,
  store: Kind,
  initial: () => State,
): Kind {
  beginnings.add(() => store.set(initial()));
  return store;
}

/** State that lasts as long as the window. It begins with what the device remembers. */
export function windowStore<State>(initial: () => State): Store<State> {
  return beginning(windowBeginnings, createStore(initial()), initial);
}

/** State that belongs to one person in one organisation: another person or organisation never sees it. */
export function workspaceStore<State>(initial: () => State): Store<State> {
  return emptiedWithWorkspace(createStore(initial()), initial);
}

/** The same for a store with operations of its own. */
export function emptiedWithWorkspace<State, Kind extends Store<State>>(
  store: Kind & Store<State>,
  initial: () => State,
): Kind {
  return beginning<State, Kind & Store<State>>(workspaceBeginnings, store, initial);
}

export function emptyWorkspaceStores(): void {
  for (const begin of workspaceBeginnings) begin();
}

export function beginStores(): void {
  for (const begin of windowBeginnings) begin();
  emptyWorkspaceStores();
}
