import { isRecord, ownEntry } from "../values";

/** Settings by profile id; a profile that has none has no entry. */
export type SettingsByProfileId<T> = Record<string, T>;

/** Reads a stored map; `read` answers undefined for settings that say nothing. */
export function readProfileSettings<T>(
  value: unknown,
  read: (stored: unknown) => T | undefined,
): SettingsByProfileId<T> {
  const settings = new Map<string, T>();
  for (const [key, stored] of isRecord(value) ? Object.entries(value) : []) {
    const entry = key.trim() ? read(stored) : undefined;
    if (entry !== undefined) settings.set(key.trim(), entry);
  }
  return Object.fromEntries(settings);
}

export function profileSettings<T>(
  map: SettingsByProfileId<T> | null | undefined,
  profileId: string | null | undefined,
): T | undefined {
  return ownEntry(map, (profileId ?? "").trim());
}

/** Undefined settings remove the profile's entry. The same map comes back when nothing changes. */
export function withProfileSettings<T>(
  map: SettingsByProfileId<T>,
  profileId: string | null | undefined,
  settings: T | undefined,
): SettingsByProfileId<T> {
  const id = (profileId ?? "").trim();
  if (!id) return map;
  if (settings !== undefined) return { ...map, [id]: settings };
  if (!Object.hasOwn(map, id)) return map;
  const { [id]: _removed, ...rest } = map;
  return rest;
}
