/** What a device remembers of how empty chips are filled: on request, and by themselves on new jobs. */

import {
  type ColumnFilters,
  columnFiltersToExpression,
  type FilterExpression,
  isFilterExpressionEmpty,
  normalizeColumnFilters,
  normalizeFilterExpression,
} from "#lib/jobs/list/filterRules";
import { readProfileSettings } from "#lib/resume/profileSettings";
import { type KeyValueStorage, readStoredJson, readStoredText, writeStoredJson } from "#lib/storage";
import { asRecord, asText, isRecord, ownEntry } from "#lib/values";

const SMART_FILL_KEY = "kestrova.kestrova-smart-fill.v1";
const AUTO_FILL_KEY = "kestrova.profile-auto-fill.v3";
const OLDER_AUTO_FILL_KEY = "kestrova.profile-auto-fill.v2";

const DEFAULT_THRESHOLD = 70;

/** The least score at which a preset is taken in the place of a tailored resume. */
export function clampAutoFillThreshold(value: unknown): number {
  const threshold = Number(value);
  return Number.isFinite(threshold) ? Math.min(100, Math.max(0, Math.round(threshold))) : DEFAULT_THRESHOLD;
}

// On request

export interface SmartFillSettings {
  presetAtsThreshold: number;
  /** Only kept. */
  autoSuggestOnNewJobs: boolean;
}

export function loadSmartFillSettings(storage: KeyValueStorage | null): SmartFillSettings {
  const stored = asRecord(readStoredJson(SMART_FILL_KEY, storage));
  return {
    presetAtsThreshold: clampAutoFillThreshold(stored.presetAtsThreshold),
    autoSuggestOnNewJobs: stored.autoSuggestOnNewJobs === true,
  };
}

export function saveSmartFillSettings(settings: SmartFillSettings, storage: KeyValueStorage | null): void {
  writeStoredJson(SMART_FILL_KEY, { version: 1, ...settings }, storage);
}

// On new jobs

export interface ProfileAutoFillSettings {
  enabled: boolean;
  presetAtsThreshold: number;
  searchQuery: string;
  /** Count only while there are no rules. */
  columnFilters: ColumnFilters;
  filterExpression: FilterExpression;
  /** Only kept. */
  showNewJobsOnly: boolean;
}

export interface ProfileAutoFillStore {
  byProfileId: Readonly<Record<string, ProfileAutoFillSettings>>;
}

function normalizeProfileAutoFill(stored: Record<string, unknown>): ProfileAutoFillSettings {
  const columnFilters = normalizeColumnFilters(stored.columnFilters);
  const rules = normalizeFilterExpression(stored.filterExpression);
  return {
    enabled: stored.enabled === true,
    presetAtsThreshold: clampAutoFillThreshold(stored.presetAtsThreshold),
    searchQuery: asText(stored.searchQuery),
    columnFilters,
    filterExpression: isFilterExpressionEmpty(rules) ? columnFiltersToExpression(columnFilters) : rules,
    showNewJobsOnly: stored.showNewJobsOnly === true,
  };
}

const defaultProfileAutoFillSettings = () => normalizeProfileAutoFill({});

/** What the device has under the former key is taken over once, and left where it is. */
export function loadProfileAutoFillStore(storage: KeyValueStorage | null): ProfileAutoFillStore {
  const isOlder = readStoredText(AUTO_FILL_KEY, storage) === null;
  const stored = readStoredJson(isOlder ? OLDER_AUTO_FILL_KEY : AUTO_FILL_KEY, storage);
  const byProfileId = readProfileSettings(asRecord(stored).byProfileId, (entry) =>
    isRecord(entry) ? normalizeProfileAutoFill(entry) : undefined,
  );
  if (isOlder && isRecord(stored)) saveProfileAutoFillStore({ byProfileId }, storage);
  return { byProfileId };
}

export function saveProfileAutoFillStore(store: ProfileAutoFillStore, storage: KeyValueStorage | null): void {
  writeStoredJson(AUTO_FILL_KEY, { version: 3, ...store }, storage);
}

export function getProfileAutoFillSettings(
  store: ProfileAutoFillStore,
  profileId: string,
): ProfileAutoFillSettings {
  return ownEntry(store.byProfileId, profileId) ?? defaultProfileAutoFillSettings();
}

export function patchProfileAutoFill(
  store: ProfileAutoFillStore,
  profileId: string,
  patch: Partial<ProfileAutoFillSettings>,
): ProfileAutoFillStore {
  const settings = { ...getProfileAutoFillSettings(store, profileId), ...patch };
  settings.presetAtsThreshold = clampAutoFillThreshold(settings.presetAtsThreshold);
  return { byProfileId: { ...store.byProfileId, [profileId]: settings } };
}

/** The device keeps the settings of all groups, and of profiles that are gone: those don't count. */
export function countEnabledAutoFillProfiles(
  store: ProfileAutoFillStore,
  profiles: readonly { id: string }[],
): number {
  return profiles.filter(({ id }) => getProfileAutoFillSettings(store, id).enabled).length;
}
