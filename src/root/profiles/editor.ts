import { openDraft } from "#client/drafts";
import { createStore, derive, patchStore, type Store } from "#lib/store";
import type { ProfileEditorState } from "../../profiles/editing";
import { workspaceStore } from "../stores";

type ProfilesDraft = Pick<ProfileEditorState, "open" | "profiles">;

function openEditor(): Store<ProfileEditorState> {
  const draft = openDraft<ProfilesDraft>("profiles", { open: null, profiles: {} });
  // Whoever typed nothing begins with all profiles; everybody else with the one that they were at work on.
  if (Object.keys(draft.get().profiles).length === 0) draft.end();

  /** Who may use a profile is no draft: others may have changed that by the time its person comes back. */
  const others = createStore<Omit<ProfileEditorState, keyof ProfilesDraft>>({ shares: {} });
  const editor = derive([draft, others], (typed, rest): ProfileEditorState => ({ ...typed, ...rest }));
  return {
    ...editor,
    set(next) {
      const state = typeof next === "function" ? next(editor.get()) : next;
      const { open, profiles, ...rest } = state;
      patchStore(others, rest);
      patchStore(draft, { open, profiles });
    },
  };
}

/** Of the workspace that is open: which profile is open in it, and what is unsaved. */
export const profileEditor = workspaceStore(openEditor);
