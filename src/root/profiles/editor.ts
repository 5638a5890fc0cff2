import { derive, type Store } from "../../lib/store";
import { CLOSED_EDITOR, type ProfileEditorState } from "../../profiles/editing";
import { workspaceIdentity } from "../session/session";
import { windowStore } from "../stores";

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
