/** Which events show a desktop notice on this device. The inbox and the toasts tell everything all the same. */

import { isKnownNotificationType, NOTIFICATION_CATEGORIES } from "#lib/notifications/types";
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, ownEntry } from "#lib/values";

export const NOTIFICATION_PREFS_KEY = "kestrova.system-notification-prefs.v1";

export interface NotificationPrefs {
  enabled: boolean;
  /** A type that is missing is on. */
  types: Readonly<Record<string, boolean>>;
}

/**
 * Whatever is stored, usable preferences come out, and doubt means on. Of { enabled: "no", types:
 * { a: false, b: 0 } } it makes enabled true and types { a: false }, as only a real false switches
 * off.
 */
export function normalizeNotificationPrefs(stored: unknown): NotificationPrefs {
  const { enabled, types } = asRecord(stored);
  const switches = Object.entries(asRecord(types)).filter(([, isOn]) => typeof isOn === "boolean");
  return { enabled: enabled !== false, types: Object.fromEntries(switches) as Record<string, boolean> };
}

export function loadNotificationPrefs(storage: KeyValueStorage | null): NotificationPrefs {
  return normalizeNotificationPrefs(readStoredJson(NOTIFICATION_PREFS_KEY, storage));
}

/**
 * The version is written but not read back: normalizeNotificationPrefs picks enabled and types
 * alone.
 */
export function saveNotificationPrefs(prefs: NotificationPrefs, storage: KeyValueStorage | null): void {
  writeStoredJson(NOTIFICATION_PREFS_KEY, { version: 1, ...prefs }, storage);
}

/**
 * The main switch wins over the single ones, which keep their values while it is off.
 */
export function isNotificationTypeEnabled(type: string, { enabled, types }: NotificationPrefs): boolean {
  return enabled && ownEntry(types, type) !== false;
}

/**
 * A type that isn't known shows nothing, although its missing switch would count as on.
 */
export function shouldShowOsNotification(type: string, prefs: NotificationPrefs): boolean {
  return isKnownNotificationType(type) && isNotificationTypeEnabled(type, prefs);
}

/**
 * Answers a changed copy; nothing is stored until saveNotificationPrefs is called with it.
 */
export function setNotificationTypeEnabled(
  prefs: NotificationPrefs,
  type: string,
  isOn: boolean,
): NotificationPrefs {
  return { ...prefs, types: { ...prefs.types, [type]: isOn } };
}

const typesOf = (categoryId: string) =>
  NOTIFICATION_CATEGORIES.find(({ id }) => id === categoryId)?.types.map(({ id }) => id) ?? [];

/**
 * Off as soon as one of its types is off, or the main switch is. A category that isn't found has
 * no types and so counts as on.
 */
export function isNotificationCategoryEnabled(prefs: NotificationPrefs, categoryId: string): boolean {
  return typesOf(categoryId).every((type) => isNotificationTypeEnabled(type, prefs));
}

/**
 * Each step builds on the copy from the one before. The main switch stays as it was, so a category
 * turned on while that is off still reads as off.
 */
export function setNotificationCategoryEnabled(
  prefs: NotificationPrefs,
  categoryId: string,
  isOn: boolean,
): NotificationPrefs {
  return typesOf(categoryId).reduce(
    (changed, type) => setNotificationTypeEnabled(changed, type, isOn),
    prefs,
  );
}
