/**
 * Notices of the desktop, each shown once in the window's life: through the main process, where a click brings the
 * window back, else as the page's own notifications, which may have to wait for the person's permission.
 */

import { desktopBridge } from "#client/backend/environment";
import { createId } from "#lib/ids";
import { trimmedText } from "#lib/values";
import { drawNoticeIcon } from "./icons";

export interface SystemNotificationRequest {
  /** One event has one key, whichever way word of it came. */
  dedupeKey: string;
  title: string;
  body: string;
  /** The address of a picture, or what finds one. */
  iconUrl?: string | (() => Promise<string>);
  silent?: boolean;
  onClick?: () => void;
}

type Notice = Omit<SystemNotificationRequest, "iconUrl"> & { iconUrl?: string };

// What was told already

const NOTIFICATION_DEDUPE_LIMIT = 400;
/** Oldest first. */
const deliveredNotificationKeys = new Set<string>();

function rememberKey(key: string): void {
  deliveredNotificationKeys.add(key);
  for (const oldest of deliveredNotificationKeys) {
    if (deliveredNotificationKeys.size <= NOTIFICATION_DEDUPE_LIMIT) break;
    deliveredNotificationKeys.delete(oldest);
  }
}

export function deliverSystemNotification(request: SystemNotificationRequest): void {
  const key = request.dedupeKey.trim();
  if (!key || deliveredNotificationKeys.has(key)) return;
  // Before anything is waited for: an event and its entry in the inbox arrive together.
  rememberKey(key);
  deliver(request)
    .catch(() => false)
    .then((isTold) => isTold || deliveredNotificationKeys.delete(key));
}

/** Answers whether the notice was shown or will be. */
async function deliver({ iconUrl, ...request }: SystemNotificationRequest): Promise<boolean> {
  const notice = { ...request, iconUrl: typeof iconUrl === "function" ? await iconUrl() : iconUrl };
  if (await showMainProcessNotification(notice)) return true;
  const permission = windowPermission();
  if (permission === "granted") showWindowNotification(notice);
  if (permission === "default") {
    pendingSystemNotifications.push(notice);
    if ((await ensureNotificationPermission()) === "granted") flushPendingSystemNotifications();
  }
  return permission === "granted" || permission === "default";
}

// Through the main process

const notificationClickHandlers = new Map<string, () => void>();
let isListening = false;

function listenForClicks(): void {
  if (isListening) return;
  isListening = true;
  desktopBridge().onSystemNotificationClick?.((click) => {
    const token = trimmedText(click.clickToken);
    const handler = notificationClickHandlers.get(token);
    notificationClickHandlers.delete(token);
    handler?.();
  });
}

async function showMainProcessNotification({
  title,
  body,
  silent = false,
  iconUrl,
  onClick,
}: Notice): Promise<boolean> {
  const { getNotificationSupport, showSystemNotification } = desktopBridge();
  if (!showSystemNotification) return false;
  try {
    if (getNotificationSupport && !(await getNotificationSupport()).supported) return false;
    listenForClicks();
    const clickToken = onClick && createId();
    if (clickToken) notificationClickHandlers.set(clickToken, onClick);
    await showSystemNotification({ title, body, silent, iconUrl: await drawNoticeIcon(iconUrl), clickToken });
    return true;
  } catch {
    // The page can still show it.
    return false;
  }
}

// As notifications of the page

const pendingSystemNotifications: Notice[] = [];

/** Undefined where the page has no notifications. */
function windowPermission(): NotificationPermission | undefined {
  return globalThis.Notification?.permission;
}

function showWindowNotification({ title, body, silent = false, iconUrl, onClick }: Notice): void {
  try {
    const notice = new Notification(title.trim() || "Kestrova", {
      body: body.trim() || undefined,
      silent,
      icon: iconUrl,
    });
    notice.onclick = () => {
      window.focus();
      onClick?.();
      notice.close();
    };
  } catch {
    // Some systems forbid them after all. The inbox and the toast tell the same.
  }
}

function flushPendingSystemNotifications(): void {
  if (windowPermission() !== "granted") return;
  for (const notice of pendingSystemNotifications.splice(0)) showWindowNotification(notice);
}

let permissionRequest: Promise<NotificationPermission> | null = null;

/** Asks the person where that is needed and not settled. Whoever asks meanwhile shares the answer. */
export async function ensureNotificationPermission(): Promise<NotificationPermission | "unsupported"> {
  const { getNotificationSupport, showSystemNotification } = desktopBridge();
  if (showSystemNotification) {
    try {
      return (await getNotificationSupport?.())?.supported === false ? "unsupported" : "granted";
    } catch {
      return "denied";
    }
  }
  const permission = windowPermission();
  if (permission !== "default") return permission ?? "unsupported";
  permissionRequest ??= Notification.requestPermission().finally(() => {
    permissionRequest = null;
    flushPendingSystemNotifications();
  });
  return permissionRequest;
}
