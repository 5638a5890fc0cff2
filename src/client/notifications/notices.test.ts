/*
 * Checks the key, title and body that events and inbox entries get, and whom a payload names as
 * the actor. The cases call the wording functions directly, so preferences and delivery play no
 * part. Keys matter as much as words here, since two reports of one thing are told once just when
 * their keys are equal.
 */
import { expect, it } from "vitest";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { notificationActor } from "./actors";
import { activityNotice, inboxNotice } from "./notices";

const ann = { actorClientId: "c1", actorUsername: "ann", actorEmail: "ann@example.com" };
const event = (fields: Partial<ActivityEvent>): ActivityEvent => ({
  id: "a1",
  type: "chat_mention",
  message: " Hello ",
  createdAt: 0,
  ...ann,
  ...fields,
});

// An email that equals the username but for its case is left out. A reminder goes without its
// actor, and a type without a title of its own has the actor's label as title and the bare message
// as body. The last two cases show that the date or the resume decides the key even where a
// notificationId is given.
it.each<[fields: Partial<ActivityEvent>, key: string, title: string, body: string]>([
  [{ notificationId: "n1" }, "notification:n1", "Mentioned in chat", "ann · ann@example.com: Hello"],
  [{ actorEmail: "ANN" }, "activity:a1", "Mentioned in chat", "ann: Hello"],
  [{ type: "interview_reminder" }, "activity:a1", "Interview reminder", "Hello"],
  [{ type: "gmail_unread", actorUsername: "" }, "activity:a1", "Kestrova", "Hello"],
  [
    { type: "credits_refreshed", notificationId: "n1", payload: { dateKey: "2026-01-02" } },
    "credits_refreshed:2026-01-02",
    "Credits refreshed",
    "ann · ann@example.com: Hello",
  ],
  [
    { type: "resume_generated", notificationId: "n1", payload: { jobId: "j", profileId: "p" } },
    "resume-generated:j:p",
    "Resume generated",
    "ann · ann@example.com: Hello",
  ],
])("the event %j is told with key %j", (fields, dedupeKey, title, body) => {
  expect(activityNotice(event(fields))).toEqual({ dedupeKey, title, body });
});

// Chat entries go without the organisation's name in front. Where the payload names nobody, the
// actor can be read out of the body's "by" line, up to the dot. The system is no actor worth
// naming, so the title fills the body.
it.each<[fields: Partial<InboxNotification>, title: string, body: string]>([
  [
    {
      type: "profile_share_granted",
      title: "Profile shared",
      body: "Backend",
      payload: ann,
      orgName: "Harbour",
    },
    "Profile shared",
    "Harbour: ann · ann@example.com\nBackend",
  ],
  [{ type: "chat_dm_message", title: "New", body: "Hi", orgName: "Harbour" }, "New", "Hi"],
  [{ body: "Shared BY Bo Hale · Harbour" }, "Notification", "Bo Hale\nShared BY Bo Hale · Harbour"],
  [{ payload: { actorUsername: "System" }, title: "Quota" }, "Quota", "Quota"],
  [{}, "Notification", "Notification"],
  [{ orgName: "Harbour" }, "Harbour notification", "Harbour: Notification"],
])("the entry %j is told as %j, %j", (fields, title, body) => {
  const notice = inboxNotice({ id: "n1", type: "org_role_changed", ...fields });
  expect(notice).toEqual({ dedupeKey: "notification:n1", title, body });
});

// The owner stands in where no actor is given, but not where the actor is the system. The
// application's own name is no actor either, and an array is no payload.
it.each([
  [{ ownerClientId: "c2" }, "c2"],
  [{ actorClientId: "system", ownerClientId: "c2" }, undefined],
  [{ ...ann, actorUsername: "Kestrova" }, undefined],
  [[ann], undefined],
])("the actor of %j is %j", (payload, name) => {
  expect(notificationActor(payload)?.fullName).toBe(name);
});
