import { useState } from "react";
import type { Edits } from "#lib/mergeEdits";

/** What was typed lies over the stored values until it is saved, whatever arrives meanwhile. */
export function useEdits<Form extends object>(stored: Form) {
  const [changes, setChanges] = useState<Edits<Partial<Form>>>({ base: {}, edited: {} });
  const edits: Edits<Form> = {
    base: { ...stored, ...changes.base },
    edited: { ...stored, ...changes.edited },
  };
  return {
    form: edits.edited,
    edits,
    isEdited: Object.keys(changes.edited).length > 0,
    edit: (fields: Partial<Form>) =>
      setChanges(({ base, edited }) => ({
        // As the person first saw it, for whoever else changes it meanwhile.
        base: { ...pick(stored, fields), ...base },
        edited: { ...edited, ...fields },
      })),
    forgetEdits: () => setChanges({ base: {}, edited: {} }),
  };
}

function pick<Form extends object>(form: Form, fields: Partial<Form>): Partial<Form> {
  const names = Object.keys(fields) as (keyof Form)[];
  return Object.fromEntries(names.map((name) => [name, form[name]])) as Partial<Form>;
}
