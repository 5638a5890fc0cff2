/*
 * Finds a picture for an inbox entry and turns a picture's address into a small PNG that can leave
 * the page. The lookup goes from the actor to the group to a built-in drawing, and a later source
 * is tried when the one before gives null or undefined. The drawing step works apart from the
 * lookup: it takes any address, such as one the lookup found, and answers undefined where it
 * fails, so that a bad picture does not stop a notice.
 */
import { fetchMemberAvatar } from "#client/avatars";
import { getAuthSession } from "#client/backend/session";
import {
  groupAvatarCacheKey,
  loadCachedImageFromUrl,
  loadCachedImageUrl,
  memberAvatarCacheKey,
} from "#client/imageCache";
import type { InboxNotification } from "#lib/records/notifications";
import { notificationActor } from "./actors";
import { notificationOrgId } from "./lists";

const DRAWING = `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 64 64">
<rect width="64" height="64" rx="14" fill="#0ea5e9"/>
<path d="M12 36c7-12 13-12 20 0s13 12 20 0" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round"/>
</svg>`;
/**
 * The escaping is needed: a bare # from the colours would begin the address's fragment and cut the
 * drawing short.
 */
export const DEFAULT_NOTIFICATION_ICON = `data:image/svg+xml,${encodeURIComponent(DRAWING)}`;

async function loadActorPicture({ payload }: InboxNotification, orgId: string): Promise<string | null> {
  const actor = notificationActor(payload);
  const serverUrl = getAuthSession()?.serverUrl;
  // Null here sends loadNotificationIcon on to the group's picture.
  if (!actor?.hasAvatar || !serverUrl || !orgId) return null;
  const { clientId, avatarUpdatedAt } = actor;
  return loadCachedImageUrl(memberAvatarCacheKey(orgId, clientId, avatarUpdatedAt), () =>
    fetchMemberAvatar(serverUrl, orgId, clientId, avatarUpdatedAt),
  );
}

/** The picture of whoever did it, else of the group, else the application's own sign. */
export async function loadNotificationIcon(notification: InboxNotification): Promise<string> {
  const orgId = notificationOrgId(notification);
  const { orgAvatarUrl } = notification;
  return (
    (await loadActorPicture(notification, orgId)) ??
    (await loadCachedImageFromUrl(groupAvatarCacheKey(orgId, null, orgAvatarUrl), orgAvatarUrl)) ??
    DEFAULT_NOTIFICATION_ICON
  );
}

const ICON_SIZE = 128;

/** The main process reads neither the page's own addresses nor drawings, so it is handed a finished picture. */
export async function drawNoticeIcon(url: string | undefined): Promise<string | undefined> {
  if (!url) return undefined;
  try {
    const image = new Image();
    image.src = url;
    // Waits until the pixels are ready to be drawn; a picture that can't be loaded rejects here
    // and ends in the catch.
    await image.decode();
    const canvas = document.createElement("canvas");
    canvas.width = ICON_SIZE;
    canvas.height = ICON_SIZE;
    const { naturalWidth: width, naturalHeight: height } = image;
    const side = Math.min(width, height);
    // Cuts the largest centred square, so nothing is stretched: of 200 by 100 it takes side 100
    // from x 50, y 0, and scales that to 128 by 128.
    canvas
      .getContext("2d")
      ?.drawImage(image, (width - side) / 2, (height - side) / 2, side, side, 0, 0, ICON_SIZE, ICON_SIZE);
    // Throws when a picture of another origin, loaded without its leave, has tainted the canvas.
    return canvas.toDataURL("image/png");
  } catch {
    // The notice then has the application's icon.
    return undefined;
  }
}
