/** Where the things are that a notification tells of. */

import { hasJob, type NotificationPlace, notificationPlace } from "#lib/notifications/types";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { asRecord, firstText, trimmedText } from "#lib/values";
import { notificationOrgId } from "./lists";

export interface NotificationTarget {
  tab: NotificationPlace;
  /** The organisation to go to first; "" stays. */
  orgId: string;
  channelId?: string;
  messageId?: string;
  /** It is about a reply to the message. */
  isReply?: boolean;
  profileId?: string;
  interviewId?: string;
  rowId?: string;
}

function placeOf(type: string, payload: unknown): Omit<NotificationTarget, "orgId"> {
  const about = asRecord(payload);
  const idOf = (name: string) => trimmedText(about[name]) || undefined;
  const tab = notificationPlace(type);
  switch (tab) {
    case "chat": {
      const channelId = idOf("channelId");
      const messageId = channelId && idOf("messageId");
      return { tab, channelId, messageId, ...(about.isReply === true && { isReply: true }) };
    }
    case "profiles":
      return { tab, profileId: idOf("profileId") };
    case "interviews":
      return { tab, interviewId: idOf("interviewId") };
    default:
      return { tab };
  }
}

export function notificationTargetFor(notification: InboxNotification): NotificationTarget {
  const { type, payload } = notification;
  return { ...placeOf(type, payload), orgId: notificationOrgId(notification) };
}

/** An event leads to its very job: it is new, so its row is at hand. */
export function notificationClickTarget({
  type,
  payload,
}: Pick<ActivityEvent, "type" | "payload">): NotificationTarget {
  const { orgId, jobId, rowId } = asRecord(payload);
  const job = hasJob(type) ? firstText(jobId, rowId) : "";
  return { ...placeOf(type, payload), orgId: trimmedText(orgId), rowId: job || undefined };
}
