import { createStore, type Store } from "#lib/store";

type Beginnings = Set<() => void>;

const ofWindow: Beginnings = new Set();
const ofPerson: Beginnings = new Set();
const ofWorkspace: Beginnings = new Set();

function beginning<State, Kind extends Store<State>>(
  beginnings: Beginnings,
  store: Kind,
  initial: () => State,
): Kind {
  beginnings.add(() => store.set(initial()));
  return store;
}

function begin(beginnings: Beginnings): void {
  for (const beginStore of beginnings) beginStore();
}

/** State that lasts as long as the window, whoever signs in. */
export function windowStore<State>(initial: () => State): Store<State> {
  return beginning(ofWindow, createStore(initial()), initial);
}

/** State that belongs to one person: it is still there when they sign in again, and another never sees it. */
export function personStore<State>(initial: () => State): Store<State> {
  return beginning(ofPerson, createStore(initial()), initial);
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
  return beginning<State, Kind & Store<State>>(ofWorkspace, store, initial);
}

export const emptyWorkspaceStores = () => begin(ofWorkspace);

export const beginPersonStores = () => begin(ofPerson);

export function beginStores(): void {
  begin(ofWindow);
  beginPersonStores();
  emptyWorkspaceStores();
}
