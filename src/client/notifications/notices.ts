/** What a desktop notice says of an event, and of an entry of the inbox. */

import { isChatNotificationType, notificationTypeTitle } from "#lib/notifications/types";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { deviceStorage } from "#lib/storage";
import { asRecord, firstText, trimmedText } from "#lib/values";
import { activityActorLabel, notificationActorLine, SYSTEM_ACTOR } from "./actors";
import { deliverSystemNotification, type SystemNotificationRequest } from "./desktop";
import { loadNotificationIcon } from "./icons";
import { loadNotificationPrefs, shouldShowOsNotification } from "./preferences";

/**
 * Words and key alone; the notify functions add the click, and for inbox entries the picture, on
 * delivery.
 */
type Notice = Pick<SystemNotificationRequest, "dedupeKey" | "title" | "body">;

/** Of a resume, whether the server or this window reports it. */
const resumeNoticeKey = (jobId: string, profileId: string) => `resume-generated:${jobId}:${profileId}`;

/**
 * "" for everything else, so that callers fall through to their next key. Events and inbox entries
 * both ask here first or nearly so: two reports for 2026-01-02 share
 * "credits_refreshed:2026-01-02", and the second is dropped on delivery.
 */
function refreshKey(type: string, payload: unknown): string {
  const dateKey = trimmedText(asRecord(payload).dateKey);
  return type === "credits_refreshed" && dateKey ? `credits_refreshed:${dateKey}` : "";
}

/**
 * The order goes from the thing itself to the mere report. A notificationId gives the same key as
 * inboxNotice gives that entry, so an event and its entry show one notice; the event's own id is
 * the last resort. A resume needs both ids, else it is keyed like the rest.
 */
function activityKey({ id, type, notificationId, payload }: ActivityEvent): string {
  const jobId = trimmedText(asRecord(payload).jobId);
  const profileId = trimmedText(asRecord(payload).profileId);
  if (type === "resume_generated" && jobId && profileId) return resumeNoticeKey(jobId, profileId);
  return refreshKey(type, payload) || (notificationId ? `notification:${notificationId}` : `activity:${id}`);
}

/**
 * The actor is named once: in the title if the type has none, else before the message. A reminder
 * leaves the actor out.
 */
export function activityNotice(event: ActivityEvent): Notice {
  const typeTitle = notificationTypeTitle(event.type);
  const actor = activityActorLabel(event);
  const message = event.message.trim();
  return {
    dedupeKey: activityKey(event),
    title: typeTitle ?? actor,
    body: typeTitle && event.type !== "interview_reminder" ? `${actor}: ${message}` : message,
  };
}

export function inboxNotice(notification: InboxNotification): Notice {
  const { id, type, payload } = notification;
  const title = trimmedText(notification.title);
  const orgName = trimmedText(notification.orgName);
  const actorLine = notificationActorLine(notification);
  // Dropping the system here lets the body, or failing that the title, stand alone.
  const actor = actorLine.toLowerCase() === SYSTEM_ACTOR ? "" : actorLine;
  const body = trimmedText(notification.body);
  // With actor "ann", body "Hi" and organisation "Harbour", a type outside chat ends as "Harbour:
  // ann", then "Hi" on the next line.
  const text = actor && body ? `${actor}\n${body}` : firstText(body, actor, title, "Notification");
  return {
    dedupeKey: refreshKey(type, payload) || `notification:${id}`,
    title: title || (orgName ? `${orgName} notification` : "Notification"),
    body: orgName && !isChatNotificationType(type) ? `${orgName}: ${text}` : text,
  };
}

/**
 * Preferences are loaded for each notice and not kept, so a changed switch counts from the next
 * one on.
 */
const isWanted = (type: string) => shouldShowOsNotification(type, loadNotificationPrefs(deviceStorage()));

export function notifyActivityEvent(event: ActivityEvent, onClick?: () => void): void {
  if (!event.message.trim() || !isWanted(event.type)) return;
  deliverSystemNotification({ ...activityNotice(event), onClick });
}

export function notifyInboxItem(notification: InboxNotification, onClick?: () => void): void {
  if (!notification.id || !isWanted(notification.type)) return;
  // A function, not a picture: delivery calls it after the key has proved new, so a repeated entry
  // costs no lookup.
  const iconUrl = () => loadNotificationIcon(notification);
  deliverSystemNotification({ ...inboxNotice(notification), iconUrl, onClick });
}
