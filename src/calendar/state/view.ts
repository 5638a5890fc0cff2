/** Which days the page shows, and how. All but the preferences is forgotten when the page is left. */

import {
  type CalendarPrefs,
  dayKeyInZone,
  displayedTimeZones,
  minutesOfDayInZone,
  readCalendarPrefs,
  saveCalendarPrefs,
} from "#client/time/zones";
import type { KeyValueStorage } from "#lib/storage";
import { createStore, derive, patchStore } from "#lib/store";
import type { CalendarInputs } from "../calendarInputs";
import {
  countedDaysOf,
  type Direction,
  firstOfMonth,
  neighbourMonth,
  shownDaysOf,
  stepFocusDay,
  type ViewMode,
  visibleRangeOf,
} from "../model/days";
import { type LegendVisibility, readLegendVisibility, saveLegendVisibility } from "../model/legend";

/**
 * `today` derives from `now`, so the page may notice midnight up to about 30 seconds late.
 */
const NOW_TICK_MS = 30_000;

interface Place {
  mode: ViewMode;
  focusDay: string;
  /** Where the grid comes from; null when it was not turned there. */
  direction: Direction | null;
  /** A time of the focus day that must be in sight. */
  reveal: { minutes: number } | null;
}

export type CalendarView = ReturnType<typeof createView>;

/**
 * `place` is the centre: the shown days, the counted days and the range derive from it, so a
 * change of mode or focus day moves them together. The legend and the preferences start from what
 * was stored.
 */
export function createView({ workspace }: CalendarInputs, storage: KeyValueStorage | null) {
  const timeZone = derive([workspace], (current) => current.timeZone);
  const now = createStore(Date.now());
  const today = derive([now, timeZone], dayKeyInZone);
  // `today` is read once here. When midnight passes, `today` moves on but the focus day stays
  // where the user left it.
  const place = createStore<Place>({ mode: "week", focusDay: today.get(), direction: null, reveal: null });
  const miniMonth = createStore({ month: firstOfMonth(today.get()), direction: null as Direction | null });
  const prefs = createStore(readCalendarPrefs(storage));
  const legend = createStore(readLegendVisibility(storage));
  const search = createStore("");

  const shownDays = derive([place], ({ mode, focusDay }) => shownDaysOf(mode, focusDay));
  const zones = derive([timeZone, prefs], (zone, current) =>
    displayedTimeZones(zone, current.secondaryTimeZones, current),
  );

  /** The small calendar goes along. */
  function showDay(focusDay: string, how: Partial<Place> = {}): void {
    // `how` comes last and so wins over the nulls before it. Whatever it does not name is cleared:
    // without that, an old direction or time would still hold for the next day shown.
    patchStore(place, { focusDay, direction: null, reveal: null, ...how });
    patchStore(miniMonth, { month: firstOfMonth(focusDay), direction: null });
  }

  // Day and minutes are read in the same zone, as they must be: 23:30 UTC on 1 May is already 2
  // May in a zone two hours ahead. When no day can be told from `iso`, the page stays where it is.
  function showInstant(iso: string): void {
    const day = dayKeyInZone(iso, timeZone.get());
    if (day) showDay(day, { reveal: { minutes: minutesOfDayInZone(iso, timeZone.get()) } });
  }

  // Makes a new list instead of changing the old one, which others may hold: a key that is there
  // goes, one that is not is put last.
  function toggleHidden(list: keyof LegendVisibility, key: string): void {
    const hidden = legend.get()[list];
    patchStore(legend, {
      [list]: hidden.includes(key) ? hidden.filter((other) => other !== key) : [...hidden, key],
    });
    // Only after the patch does `legend.get()` hold the new list, so saving must come second.
    saveLegendVisibility(legend.get(), storage);
  }

  // The workspace's zone is written along each time, and `changes` come last and win. A list among
  // them replaces the old one whole. The store takes what `saveCalendarPrefs` returns.
  function changePrefs(changes: Partial<CalendarPrefs>): void {
    prefs.set((current) => saveCalendarPrefs({ ...current, timeZone: timeZone.get(), ...changes }, storage));
  }

  return {
    timeZone,
    now,
    today,
    place,
    miniMonth,
    prefs,
    legend,
    zones,
    shownDays,
    countedDays: derive([place], ({ mode, focusDay }) => countedDaysOf(mode, focusDay)),
    range: derive([shownDays, timeZone], visibleRangeOf),
    search,
    selectedId: createStore<string | null>(null),

    showDay,
    // Asks the clock itself, since `today` may lag behind by a tick.
    showToday: () => showDay(dayKeyInZone(Date.now(), timeZone.get())),
    showInstant,
    /** Whatever hides it gives way. */
    uncover({ profileKey, scheduleIso }: { profileKey: string; scheduleIso: string }) {
      search.set("");
      // Checked first, because toggling a profile that is already visible would hide it.
      if (legend.get().hiddenProfileKeys.includes(profileKey)) toggleHidden("hiddenProfileKeys", profileKey);
      showInstant(scheduleIso);
    },
    // Unlike `showDay`, leaves the small calendar on its month.
    focusOn: (focusDay: string) => patchStore(place, { focusDay, direction: null, reveal: null }),
    // How far a step goes depends on the mode. The direction is handed to the main grid only; the
    // small calendar goes along without one.
    turn(direction: Direction) {
      const { mode, focusDay } = place.get();
      showDay(stepFocusDay(mode, focusDay, direction), { direction });
    },
    turnMiniMonth: (direction: Direction) =>
      miniMonth.set(({ month }) => ({ month: neighbourMonth(month, direction), direction })),
    // The focus day and a time to reveal stay; only the direction is cleared, as a new mode is not
    // a turn.
    setMode: (mode: ViewMode) => patchStore(place, { mode, direction: null }),

    changePrefs,
    addZone(zone: string) {
      // Compared with all zones on display and not just the added ones, so one that is already
      // there is not put in twice.
      if (zones.get().includes(zone)) return;
      changePrefs({ secondaryTimeZones: [...prefs.get().secondaryTimeZones, zone] });
    },
    removeZone: (zone: string) =>
      changePrefs({ secondaryTimeZones: prefs.get().secondaryTimeZones.filter((other) => other !== zone) }),
    toggleHidden,

    // `now` stands still until this is called, and again once the returned function has stopped
    // the timer.
    followClock(): () => void {
      const timer = setInterval(() => now.set(Date.now()), NOW_TICK_MS);
      return () => clearInterval(timer);
    },
  };
}
