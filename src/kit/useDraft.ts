import { useState } from "react";
import { type Draft, openDraft } from "#client/drafts";
import { useStore } from "./useStore";

/** The draft of a form in a component, with its fields. Another name needs another `key`. */
export function useDraft<Fields extends object>(
  name: string,
  present: () => Fields,
): Draft<Fields> & { fields: Fields } {
  const [draft] = useState(() => openDraft(name, present()));
  return { ...draft, fields: useStore(draft) };
}
