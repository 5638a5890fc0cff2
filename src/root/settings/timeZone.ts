import { windowEvents } from "#client/backend/environment";
import { getAppTimeZone, setAppTimeZone, subscribeAppTimeZone, todayKeyInZone } from "#client/time/zones";
import { outside } from "../outside";
import { windowStore } from "../stores";

/** The zone in which every date and time is shown. */
export const appTimeZone = windowStore(() => getAppTimeZone(outside.storage));

export function todayKeyInAppZone(): string {
  return todayKeyInZone(appTimeZone.get(), outside.now());
}

export function changeAppTimeZone(timeZone: string): void {
  setAppTimeZone(timeZone, outside.storage, windowEvents());
}

/** The zone is also chosen elsewhere, by the settings panel for one. */
export function followTimeZone(): () => void {
  return subscribeAppTimeZone(appTimeZone.set, outside.storage, windowEvents());
}
