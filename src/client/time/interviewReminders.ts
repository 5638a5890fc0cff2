/** Which interviews the user was reminded of: once for each interview and start, also after a restart. */
import type { RegisteredInterview } from "#lib/records/interviews";
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { createStore, type Store } from "#lib/store";
import { asRecord, isFiniteNumber } from "#lib/values";

/** How long before the start a reminder becomes due. */
export const REMINDER_LEAD_MS = 600_000;
export const REMINDER_CHECK_INTERVAL_MS = 30_000;

const SENT_REMINDERS_KEY = "kestrova.interview-reminders-sent.v1";

/** By reminder key, when the reminder was given. */
export type SentReminders = Readonly<Record<string, unknown>>;

export function loadSentReminders(storage: KeyValueStorage | null): SentReminders {
  return asRecord(readStoredJson(SENT_REMINDERS_KEY, storage));
}

export function saveSentReminders(sent: SentReminders, storage: KeyValueStorage | null): void {
  writeStoredJson(SENT_REMINDERS_KEY, sent, storage);
}

/** Holds the record for the window's life: where it cannot be saved, nobody is reminded twice before a restart. */
export function createSentReminderStore(storage: KeyValueStorage | null): Store<SentReminders> {
  const store = createStore(loadSentReminders(storage));
  store.subscribe(() => saveSentReminders(store.get(), storage));
  return store;
}

/** An interview that is moved to another time has another key, and is reminded of again. */
export function reminderKey(interviewId: string, startMs: number): string {
  return `${interviewId}:${startMs}`;
}

/** Drops what belongs to deleted or moved interviews. */
export function pruneSentReminders(
  sent: SentReminders,
  interviews: readonly Pick<RegisteredInterview, "id" | "scheduleIso">[],
): SentReminders {
  const keys = new Set(
    interviews
      .filter(({ id, scheduleIso }) => id.trim() && !Number.isNaN(Date.parse(scheduleIso)))
      .map(({ id, scheduleIso }) => reminderKey(id.trim(), Date.parse(scheduleIso))),
  );
  return Object.fromEntries(Object.entries(sent).filter(([key]) => keys.has(key)));
}

/** An interview registered when its reminder was already due gets none: its author knows. */
export function isReminderDue(startMs: number, createdAt: number | undefined, now: number): boolean {
  const dueMs = startMs - REMINDER_LEAD_MS;
  const isRegisteredLate = isFiniteNumber(createdAt) && createdAt > 0 && createdAt >= dueMs;
  return now >= dueMs && now < startMs && !isRegisteredLate;
}
