/**
 * A session may end while its person fills in a form, which then goes with the workspace, or they may quit. What they have
 * written waits on the device, and is there when they open the same form again.
 */

import { type Edits, isSame, rebaseEdits } from "../lib/mergeEdits";
import {
  deviceStorage,
  readStoredJson,
  removeStored,
  scopedStorageKey,
  writeStoredJson,
} from "../lib/storage";
import { asRecord } from "../lib/values";
import { getAuthSession, isSignedIn } from "./backend/session";

/** What waited, laid over what the form would show now: others may have changed that since. */
export interface KeptForm<Fields> extends Edits<Fields> {
  /** For a form that goes. Whoever is still signed in has closed it themselves. */
  leave(fields: Fields): void;
  /** For a window that goes with the form still open. */
  keep(fields: Fields): void;
}

export function openKeptForm<Fields extends object>(name: string, shown: Fields): KeptForm<Fields> {
  const { clientId = "", orgId = "" } = getAuthSession() ?? {};
  const key = `${scopedStorageKey("form-draft", clientId, orgId)}:${name}`;
  const kept = asRecord(readStoredJson(key, deviceStorage())) as Partial<Edits<Fields>>;
  const edits = rebaseEdits({ base: shown, edited: shown, ...kept }, shown);
  // Nothing waits for a form that was only looked at: there is one for each interview and each job.
  const keep = (fields: Fields) => {
    if (isSame(fields, edits.base)) removeStored(key, deviceStorage());
    else writeStoredJson(key, { base: edits.base, edited: fields }, deviceStorage());
  };
  return {
    ...edits,
    keep,
    leave(fields) {
      if (isSignedIn()) removeStored(key, deviceStorage());
      else keep(fields);
    },
  };
}
