/*
 * Keeps the profiles in a store that starts with one default entry, and adds operations to append,
 * patch and remove. Each operation passes the store a function from the current list to the next,
 * which copies the array instead of changing it in place.
 */
import { createId } from "#lib/ids";
import {
  createDefaultProfile,
  createNewProfile,
  type ProfilePatch,
  patchProfile,
} from "#lib/profiles/record";
import type { ResumeProfile } from "#lib/records/profiles";
import { createStore, type Store } from "#lib/store";

/** The workspace's profiles in memory. Removing never empties the list; setting it may. */
interface ProfilesStore extends Store<ResumeProfile[]> {
  addProfile(): ResumeProfile;
  updateProfile(id: string, patch: ProfilePatch): void;
  removeProfile(id: string): void;
}

export function createProfilesStore(newId: () => string = createId): ProfilesStore {
  const store = createStore([createDefaultProfile(newId)]);
  return {
    ...store,
    addProfile() {
      const profile = createNewProfile(newId);
      store.set((profiles) => [...profiles, profile]);
      return profile;
    },
    updateProfile(id, patch) {
      store.set((profiles) => {
        const index = profiles.findIndex((profile) => profile.id === id);
        // An unknown id returns the same array, so a patch for a removed profile is dropped
        // without an error.
        return index < 0 ? profiles : profiles.with(index, patchProfile(profiles[index]!, patch));
      });
    },
    removeProfile(id) {
      store.set((profiles) =>
        profiles.length > 1 ? profiles.filter((profile) => profile.id !== id) : profiles,
      );
    },
  };
}
