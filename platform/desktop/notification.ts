/*
 * Shows notifications through the browser and turns its replies into Electron's events. show
 * appends the object to shownNotifications and uses its index as the browser's id; a click comes
 * back with that id, and notificationClicked finds the object by it. Entries must therefore keep
 * their places: removing or reordering them would send clicks to the wrong notification.
 */
import { EventEmitter } from "node:events";
import type { Notification as ElectronNotification, NotificationConstructorOptions } from "electron";
import type { PartOf } from "../partOf";
import { toImage } from "../pictures/nativeImage";
import { getRuntime } from "../runtime";

/** One clear pixel: the browser refuses a notification without an icon. */
const noIcon =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAAC0lEQVR4nGNgAAIAAAUAAXpeqz8AAAAASUVORK5CYII=";

/** All that were shown, oldest first; the place in the list is the browser's name for each. */
export const shownNotifications: Notification[] = [];

export function notificationClicked(id: string): void {
  // An id that matches no entry is ignored.
  shownNotifications[Number(id)]?.emit("click", {});
}

export class Notification extends EventEmitter implements PartOf<ElectronNotification> {
  constructor(readonly options: NotificationConstructorOptions = {}) {
    super();
  }

  static isSupported = () => true;

  show(): void {
    const { title = "", body = "", silent = false, icon } = this.options;
    const image = icon ? toImage(icon) : null;
    // push returns the new length, so the first notification gets "0".
    const id = String(shownNotifications.push(this) - 1);
    const details = {
      type: "basic",
      title,
      message: body,
      silent,
      iconUrl: image && !image.isEmpty() ? image.toDataURL() : noIcon,
    };
    // show returns at once; "show" or "failed" follows when the browser has replied.
    getRuntime()
      .chromium.call("notifications.create", id, details)
      .then(
        () => this.emit("show", {}),
        (error) => this.emit("failed", {}, String(error)),
      );
  }

  close(): void {
    // One that was never shown gives "-1", an id that show never hands out.
    const id = String(shownNotifications.indexOf(this));
    getRuntime()
      .chromium.call("notifications.clear", id)
      .catch(() => {});
  }
}
