/**
 * A session may end while its person fills in a form, which then goes with the workspace. What they have written waits on
 * the device, and is there when they open the same form again.
 */
import { getAuthSession, isSignedIn } from "./backend/session";
import { deviceStorage, readStoredJson, removeStored, scopedStorageKey, writeStoredJson } from "./storage";
import { asRecord } from "./values";

export interface KeptForm<Fields> {
  /** What waited. */
  fields: Partial<Fields>;
  /** For a form that goes. Whoever is still signed in has closed it themselves. */
  leave(fields: Fields): void;
}

export function openKeptForm<Fields extends object>(name: string): KeptForm<Fields> {
  const { clientId = "", orgId = "" } = getAuthSession() ?? {};
  const key = `${scopedStorageKey("form-draft", clientId, orgId)}:${name}`;
  return {
    fields: asRecord(readStoredJson(key, deviceStorage())) as Partial<Fields>,
    leave(fields) {
      if (isSignedIn()) removeStored(key, deviceStorage());
      else writeStoredJson(key, fields, deviceStorage());
    },
  };
}
