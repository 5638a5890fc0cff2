/** Google's side of the page: the linked accounts, their events in the days that are shown, and word of new mail. */
import { isNotificationTypeEnabled, loadNotificationPrefs } from "#client/notifications/preferences";
import type { GoogleCalendarEvent } from "#lib/records/google";
import type { KeyValueStorage } from "#lib/storage";
import { createStore, derive, onChange, together } from "#lib/store";
import type { CalendarInputs } from "../calendarInputs";
import { googleCalendarKey, groupByDay, placeGoogleEvent } from "../model/entries";
import { googleCalendarColor } from "../model/looks";
import type { CalendarView } from "../state/view";
import { createGoogleAccounts } from "./accounts";
import { fetchGoogleCalendarEvents } from "./client";
import { startGmailUnreadNotifier } from "./notifier";

interface GoogleAccountMeta {
  id: string;
  /** What its calendar is hidden by. */
  key: string;
  email: string;
  eventCount: number;
}

export function createGoogle(
  { workspace }: CalendarInputs,
  view: CalendarView,
  storage: KeyValueStorage | null,
) {
  const accounts = createGoogleAccounts(workspace);
  const { status } = accounts;
  const events = createStore<readonly GoogleCalendarEvent[]>([]);

  const items = derive([events, status, view.timeZone, view.shownDays], (loaded, linked, timeZone, days) =>
    loaded.flatMap((event) => {
      const index = linked.accounts.findIndex(({ id }) => id === event.integrationId);
      return placeGoogleEvent(event, googleCalendarColor(event.googleEmail, index), timeZone, days);
    }),
  );
  const hiddenKeys = derive([view.legend], ({ hiddenGoogleCalendarKeys }) => hiddenGoogleCalendarKeys);
  const visible = derive([items, hiddenKeys], (all, hidden) =>
    all.filter(({ calendarKey }) => !hidden.includes(calendarKey)),
  );

  /** A hidden calendar counts its events too. */
  const accountMeta = derive([status, items, view.countedDays], (linked, all, days) =>
    linked.accounts.map(({ id, googleEmail: email }): GoogleAccountMeta => {
      const key = googleCalendarKey(id);
      const counted = all.filter(({ calendarKey, dayKey }) => calendarKey === key && days.includes(dayKey));
      return { id, key, email, eventCount: new Set(counted.map(({ event }) => event)).size };
    }),
  );

  function followEvents(): () => void {
    let latest: object | null = null;
    const load = async () => {
      const run = {};
      latest = run;
      const { startIso: timeMin, endIso: timeMax } = view.range.get();
      // The calendar works without Google. What is wrong with an account, its card says when it is asked.
      const loaded = status.get().connected
        ? await fetchGoogleCalendarEvents(workspace.get().serverUrl, { timeMin, timeMax }).catch(() => [])
        : [];
      if (latest === run) events.set(loaded);
    };
    void load();
    return together(onChange(view.range, load), onChange(status, load), () => {
      latest = null;
    });
  }

  /** It begins anew with every account, so that what waits in a new one is not told as news. */
  function followMail(): () => void {
    const accountIds = derive([status], (linked) => linked.accounts.map(({ id }) => id));
    let stop: (() => void) | undefined;
    const restart = () => {
      stop?.();
      const isWanted = isNotificationTypeEnabled("gmail_unread", loadNotificationPrefs(storage));
      stop = isWanted && status.get().connected ? startGmailUnreadNotifier(workspace.get()) : undefined;
    };
    restart();
    return together(onChange(accountIds, restart), () => stop?.());
  }

  /**
   * What is remembered stands there until the answer comes: Google may have cut an account off since. After a failure the
   * next turn of the page asks again.
   */
  function followStatus(): () => void {
    let mustAsk = true;
    const ask = () => {
      if (!mustAsk) return;
      mustAsk = false;
      accounts.loadStatus().catch(() => {
        mustAsk = true;
      });
    };
    ask();
    return onChange(view.range, ask);
  }

  function follow(): () => void {
    return together(followStatus(), followEvents(), followMail(), accounts.stop);
  }

  return { accounts, accountMeta, byDay: derive([visible], groupByDay), follow };
}
