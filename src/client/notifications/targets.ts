/** Where the things are that a notification tells of. */

import { notificationCategoryId } from "../../lib/notifications/types";
import type { ActivityEvent, InboxNotification } from "../../lib/records/notifications";
import type { WorkspaceView } from "../../lib/records/settings";
import { asRecord, firstText, trimmedText } from "../../lib/values";
import { notificationOrgId } from "./lists";

export interface NotificationTarget {
  /** "groups" is the group manager. */
  tab: WorkspaceView | "groups";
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

const GROUP_TYPES = ["org_role_changed", "org_allocation_changed", "org_caps_changed"];
const JOB_TYPES = ["job_submitted", "resume_generated"];

function placeOf(type: string, payload: unknown): Omit<NotificationTarget, "orgId"> {
  const about = asRecord(payload);
  const idOf = (name: string) => trimmedText(about[name]) || undefined;
  switch (notificationCategoryId(type)) {
    case "chat": {
      const channelId = idOf("channelId");
      const messageId = channelId && idOf("messageId");
      return { tab: "chat", channelId, messageId, ...(about.isReply === true && { isReply: true }) };
    }
    case "profiles":
      return { tab: "profiles", profileId: idOf("profileId") };
    case "interviews":
      return { tab: "interviews", interviewId: idOf("interviewId") };
    default:
      return { tab: GROUP_TYPES.includes(type) ? "groups" : "jobs" };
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
  const job = JOB_TYPES.includes(type) ? firstText(jobId, rowId) : "";
  return { ...placeOf(type, payload), orgId: trimmedText(orgId), rowId: job || undefined };
}
