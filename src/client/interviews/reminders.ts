/*
 * Finds the interviews whose reminder is due, words a message for each and notes in a store that
 * it was given. The collector works on a copy of the sent reminders, adds to it as it walks the
 * list, and writes it back once at the end.
 */
import {
  isReminderDue,
  pruneSentReminders,
  reminderKey,
  type SentReminders,
} from "#client/time/interviewReminders";
import { counted } from "#lib/counted";
import { isolated } from "#lib/isolated";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { Store } from "#lib/store";
import { firstText, trimmedText } from "#lib/values";

export interface InterviewReminder {
  reminderKey: string;
  interviewId: string;
  scheduleIso: string;
  timeZone: string;
  message: string;
  eventId: string;
}

function formatInterviewReminderMessage(
  { title, companyName }: Pick<RegisteredInterview, "title" | "companyName">,
  startMs: number,
  now: number,
): string {
  const subject = [firstText(title, "Interview"), trimmedText(companyName)]
    .map(isolated)
    .filter(Boolean)
    .join(" at ");
  // 14 minutes 40 seconds become 15. Less than half a minute, or a start already past, still reads
  // as 1.
  const minutes = Math.max(1, Math.round((startMs - now) / 60_000));
  return `${subject} starts in about ${counted(minutes, "minute")}.`;
}

/** The reminders to give now. They count as given from here on. */
export function collectDueInterviewReminders(
  interviews: readonly RegisteredInterview[],
  timeZone: string,
  now: number,
  sentReminders: Store<SentReminders>,
): InterviewReminder[] {
  // The loop below writes into this object, so it must not be the one that the store holds.
  const sent = { ...pruneSentReminders(sentReminders.get(), interviews) };
  const due = interviews.flatMap((interview) => {
    const { scheduleIso, createdAt } = interview;
    const interviewId = interview.id.trim();
    const startMs = Date.parse(scheduleIso);
    const key = reminderKey(interviewId, startMs);
    if (!interviewId || key in sent || !isReminderDue(startMs, createdAt, now)) return [];
    // Entered at once, so that a second record with the same key in this list is skipped.
    sent[key] = now;
    const message = formatInterviewReminderMessage(interview, startMs, now);
    return {
      reminderKey: key,
      interviewId,
      scheduleIso,
      timeZone,
      message,
      eventId: `local-reminder:${key}`,
    };
  });
  // Also written when nothing is due, which is how pruned entries leave the store.
  sentReminders.set(sent);
  return due;
}
