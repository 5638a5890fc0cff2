import { useState } from "react";

/** What was typed lies over the stored values until it is saved, whatever arrives meanwhile. */
export function useEdits<Form extends object>(stored: Form) {
  const [edits, setEdits] = useState<Partial<Form>>({});
  return {
    form: { ...stored, ...edits },
    edits,
    isEdited: Object.keys(edits).length > 0,
    edit: (changes: Partial<Form>) => setEdits((before) => ({ ...before, ...changes })),
    forgetEdits: () => setEdits({}),
  };
}
