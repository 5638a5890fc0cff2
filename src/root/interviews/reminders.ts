import { collectDueInterviewReminders } from "#client/interviews/reminders";
import { publishActivityEvent } from "#client/notifications/activity";
import { createSentReminderStore, REMINDER_CHECK_INTERVAL_MS } from "#client/time/interviewReminders";
import { isInterviewEntry } from "#lib/profiles/access";
import { derive, onChange, together } from "#lib/store";
import { outside } from "../outside";
import { session } from "../session/session";
import { appTimeZone } from "../settings/timeZone";
import { appDataHydrated } from "../workspace/phase";
import { registeredInterviews } from "./interviews";
import { interviewsLoad } from "./loading";

const isWatching = derive([appDataHydrated, interviewsLoad], (isOpen, load) => isOpen && load === "done");

/** Reminds of each interview shortly before it starts, whichever view is shown. */
export function followReminders(): () => void {
  const sent = createSentReminderStore(outside.storage);
  let cancelNext = () => {};

  const remind = () => {
    cancelNext = outside.after(REMINDER_CHECK_INTERVAL_MS, remind);
    const interviews = registeredInterviews.get().filter(isInterviewEntry);
    if (interviews.length === 0) return;
    const now = outside.now();
    for (const reminder of collectDueInterviewReminders(interviews, appTimeZone.get(), now, sent)) {
      const { eventId, message, interviewId, scheduleIso, timeZone } = reminder;
      publishActivityEvent(
        {
          id: eventId,
          tier: "light",
          type: "interview_reminder",
          actorClientId: "system",
          actorDisplayName: "Reminder",
          message,
          // Pressed later, it leads back into this group.
          payload: { interviewId, scheduleIso, timeZone, orgId: session.get()?.orgId },
          createdAt: now,
        },
        now,
      );
    }
  };
  return together(
    onChange(isWatching, (isOn) => (isOn ? remind() : cancelNext())),
    () => cancelNext(),
  );
}
