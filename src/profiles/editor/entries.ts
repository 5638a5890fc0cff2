import { createProfileEntry, type EntryList, type ProfilePatch } from "#lib/profiles/record";
import type { ResumeProfile } from "#lib/records/profiles";
import { asList } from "#lib/values";

/** An entry of any of the profile's lists, which are edited alike: an id, and texts by name. */
export type Entry = { id: string } & Readonly<Record<string, string | undefined>>;

/** Profiles fresh from the constructor lack some of the lists. */
export function entriesOf(profile: ResumeProfile, list: EntryList): readonly Entry[] {
  return asList(profile[list]) as Entry[];
}

// Changes are told as operations, so that they apply to the newest state of the profile.

function changeList(list: EntryList, change: (entries: readonly Entry[]) => readonly Entry[]): ProfilePatch {
  return (profile) => ({ [list]: change(entriesOf(profile, list)) });
}

export function appendEntry(list: EntryList): ProfilePatch {
  const entry = createProfileEntry(list) as unknown as Entry;
  return changeList(list, (entries) => [...entries, entry]);
}

export const changeEntry = (list: EntryList, id: string, fields: Record<string, string>) =>
  changeList(list, (entries) => entries.map((entry) => (entry.id === id ? { ...entry, ...fields } : entry)));

export const removeEntry = (list: EntryList, id: string) =>
  changeList(list, (entries) => entries.filter((entry) => entry.id !== id));
