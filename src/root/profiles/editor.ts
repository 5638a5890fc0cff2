import { derive, type Store } from "../../lib/store";
import { CLOSED_EDITOR, type ProfileEditorState } from "../../profiles/editing";
import { workspaceIdentity } from "../session/session";
import { windowStore } from "../stores";
import { keepUnsaved, takeUnsaved } from "../unsaved";

/** Of each workspace, so that what somebody typed is still there after they had to sign in again. */
const editors = windowStore<Readonly<Record<string, ProfileEditorState>>>(() => ({}));

const editorOf = (all: Readonly<Record<string, ProfileEditorState>>, identity: string) =>
  all[identity] ?? CLOSED_EDITOR;

/** Which profile is open, and what is unsaved. */
export const profileEditor: Store<ProfileEditorState> = {
  ...derive([editors, workspaceIdentity], editorOf),
  set(next) {
    const identity = workspaceIdentity.get();
    editors.set((all) => {
      const state = editorOf(all, identity);
      const value = typeof next === "function" ? next(state) : next;
      return value === state ? all : { ...all, [identity]: value };
    });
  },
};

const keptFor = (identity: string) => `${identity} profiles`;

/** For a window that is about to go. Who may use a profile is not kept: others may have changed that by then. */
export function keepUnsavedProfiles(): void {
  for (const [identity, { open, profiles }] of Object.entries(editors.get())) {
    if (Object.keys(profiles).length > 0) keepUnsaved(keptFor(identity), { open, profiles });
  }
}

/** Whoever comes back finds the profile open that they were at work on. */
export function takeUnsavedProfiles(): void {
  const kept = takeUnsaved(keptFor(workspaceIdentity.get())) as Partial<ProfileEditorState> | null;
  if (kept) profileEditor.set((state) => ({ ...state, ...kept }));
}
