/**
 * Notices of the desktop, each shown once in the window's life: through the main process, where a click brings the
 * window back, else as the page's own notifications, which may have to wait for the person's permission.
 */
import { desktopBridge } from "../backend/environment";
import { createId } from "../ids";
import { trimmedText } from "../values";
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
const deliveredKeys = new Set<string>();

function rememberKey(key: string): void {
  deliveredKeys.add(key);
  for (const oldest of deliveredKeys) {
    if (deliveredKeys.size <= NOTIFICATION_DEDUPE_LIMIT) break;
    deliveredKeys.delete(oldest);
  }
}

export function deliverSystemNotification(request: SystemNotificationRequest): void {
  const key = request.dedupeKey.trim();
  if (!key || deliveredKeys.has(key)) return;
  // Before anything is waited for: an event and its entry in the inbox arrive together.
  rememberKey(key);
  deliver(request)
    .catch(() => false)
    .then((isTold) => isTold || deliveredKeys.delete(key));
}

/** Answers whether the notice was shown or will be. */
async function deliver({ iconUrl, ...request }: SystemNotificationRequest): Promise<boolean> {
  const notice = { ...request, iconUrl: typeof iconUrl === "function" ? await iconUrl() : iconUrl };
  if (await showThroughDesktop(notice)) return true;
  const permission = windowPermission();
  if (permission === "granted") showInWindow(notice);
  if (permission === "default") {
    waitingNotices.push(notice);
    if ((await ensureNotificationPermission()) === "granted") showWaitingNotices();
  }
  return permission === "granted" || permission === "default";
}

// Through the main process

const clickHandlers = new Map<string, () => void>();
let isListening = false;

function listenForClicks(): void {
  if (isListening) return;
  isListening = true;
  desktopBridge().onSystemNotificationClick?.((click) => {
    const token = trimmedText(click.clickToken);
    const handler = clickHandlers.get(token);
    clickHandlers.delete(token);
    handler?.();
  });
}

async function showThroughDesktop({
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
    if (clickToken) clickHandlers.set(clickToken, onClick);
    await showSystemNotification({ title, body, silent, iconUrl: await drawNoticeIcon(iconUrl), clickToken });
    return true;
  } catch {
    // The page can still show it.
    return false;
  }
}

// As notifications of the page

const waitingNotices: Notice[] = [];

/** Undefined where the page has no notifications. */
function windowPermission(): NotificationPermission | undefined {
  return globalThis.Notification?.permission;
}

function showInWindow({ title, body, silent = false, iconUrl, onClick }: Notice): void {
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

function showWaitingNotices(): void {
  if (windowPermission() !== "granted") return;
  for (const notice of waitingNotices.splice(0)) showInWindow(notice);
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
    showWaitingNotices();
  });
  return permissionRequest;
}
