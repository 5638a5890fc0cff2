import { createContext, useContext } from "react";
import type { ProfilesInputs } from "./profilesInputs";

/** The one context of the profiles view. Its value never changes: what does is in the stores that it holds. */
export const ProfilesContext = createContext<ProfilesInputs | null>(null);

export function useProfiles(): ProfilesInputs {
  const inputs = useContext(ProfilesContext);
  if (!inputs) throw new Error("Pieces of the profiles view stand inside its ProfilesContext.");
  return inputs;
}
