/*
 * Renders the bar above the calendar grid, where the person moves through time and chooses the
 * view, the clock and the time zones shown. Nothing is held here: each control reads a store of
 * the shared view and calls one of its methods, and the new value comes back through the store.
 * The zone panel opens from the globe button and lists the primary zone with the extra ones, which
 * can be added or removed there.
 */
import { ChevronLeft, ChevronRight, Globe, X } from "lucide-react";
import { deviceTimeZone, shortTimeZoneName, timeZoneCityLabel } from "#client/time/zones";
import { Button, Chip, IconButton, Popover, type Tab, Tabs, TimeZoneSelect, useStore } from "#kit";
import { rangeTitle, type ViewMode } from "./model/days";
import { useCalendar } from "./state/calendar";

/**
 * The ids are the view modes themselves: a pressed tab's id goes straight to view.setMode, and the
 * arrows put it into their labels, as in "Previous week".
 */
const VIEW_TABS: Tab<ViewMode>[] = [
  { id: "day", label: "Day" },
  { id: "week", label: "Week" },
  { id: "month", label: "Month" },
];

/**
 * The sentence at the end of ZonePanel spells this number out as "two", so both have to change
 * together.
 */
const MOST_EXTRA_ZONES = 2;

/**
 * The globe button needs both the time zone labels switched on and a view other than month.
 * Switching TZ off therefore also removes the way into the zone panel.
 */
export function Toolbar() {
  const { view } = useCalendar();
  // One store value carries both, so the title and the arrow labels cannot disagree about the
  // mode.
  const { mode, focusDay } = useStore(view.place);
  // Each toggle sends only its own field to changePrefs, with the opposite of the value rendered
  // here.
  const { showTimezone, use24HourClock } = useStore(view.prefs);
  // Used just in the TZ tooltip, which names the primary zone and says where it is changed.
  const timeZone = useStore(view.timeZone);
  return (
    <div className="flex shrink-0 flex-wrap items-center justify-between gap-x-4 gap-y-2 px-5.5 pb-3 max-[781px]:flex-col max-[781px]:items-stretch">
      <div className="flex items-center gap-1">
        <Button className="mr-1" onClick={view.showToday}>
          Today
        </Button>
        <IconButton label={`Previous ${mode}`} icon={<ChevronLeft />} onClick={() => view.turn("backward")} />
        <IconButton label={`Next ${mode}`} icon={<ChevronRight />} onClick={() => view.turn("forward")} />
        <h2
          aria-live="polite"
          className="ml-2 whitespace-nowrap font-semibold text-m tabular-nums max-[781px]:text-s"
        >
          {rangeTitle(mode, focusDay)}
        </h2>
      </div>
      <div className="flex items-center gap-1">
        {showTimezone && mode !== "month" && (
          <Popover
            label="Calendar time zones"
            placement="bottom-end"
            className="w-88 max-w-[calc(100vw-24px)] p-4"
            trigger={
              <IconButton
                label="Add or remove calendar time zones"
                icon={<Globe />}
                className="aria-expanded:bg-accent-soft aria-expanded:text-accent-strong"
              />
            }
          >
            {(close) => <ZonePanel onClose={close} />}
          </Popover>
        )}
        <Toggle
          label="TZ"
          isOn={showTimezone}
          tooltip={
            showTimezone
              ? `Hide timezone labels (${timeZone})`
              : `Show timezone labels (${timeZone}) - change primary zone in Settings`
          }
          onClick={() => view.changePrefs({ showTimezone: !showTimezone })}
        />
        <Toggle
          label="24h"
          isOn={use24HourClock}
          tooltip={use24HourClock ? "Switch to 12-hour clock" : "Switch to 24-hour clock"}
          onClick={() => view.changePrefs({ use24HourClock: !use24HourClock })}
        />
        <Tabs
          label="Calendar view"
          tabs={VIEW_TABS}
          active={mode}
          onChange={view.setMode}
          className="ml-2 max-[781px]:flex-1"
        />
      </div>
    </div>
  );
}

/**
 * A button that stays pressed. The caller owns the state: isOn comes in as a prop, and a click
 * only reports back through onClick.
 */
function Toggle({
  label,
  isOn,
  ...button
}: {
  label: string;
  isOn: boolean;
  tooltip: string;
  onClick(): void;
}) {
  // The look and aria-pressed come from the same flag, so what is seen and what a screen reader
  // says agree. The rest, tooltip and onClick, passes through unchanged.
  return (
    <Button size="s" kind={isOn ? "selected" : "quiet"} aria-pressed={isOn} {...button}>
      {label}
    </Button>
  );
}

/**
 * The primary zone can be seen here but not removed, because it follows Settings. The "This
 * device" chip appears only on a zone that is not primary, so a row has one chip at most.
 */
function ZonePanel({ onClose }: { onClose(): void }) {
  const { view } = useCalendar();
  const zones = useStore(view.zones);
  const primary = useStore(view.timeZone);
  // Zone names depend on the moment, as daylight saving time can change the abbreviation. Passing
  // the current time gives the name in force today.
  const now = useStore(view.now);
  // The primary zone may also stand among the saved secondary ones, and must not use up a place.
  // With primary A and A and B saved, extras is just B: its length 1 is below 2, so another zone
  // can still be added, and only B gets a remove button.
  const extras = useStore(view.prefs, ({ secondaryTimeZones }) =>
    secondaryTimeZones.filter((zone) => zone !== primary),
  );
  return (
    <div className="flex flex-col gap-3">
      <div>
        <div className="-mt-1.5 -mr-1.5 flex items-center justify-between">
          <h2 className="font-semibold">Calendar time zones</h2>
          <IconButton size="s" label="Close time zone panel" icon={<X />} onClick={onClose} />
        </div>
        <p className="text-muted text-xs">
          Primary zone ({shortTimeZoneName(primary, now)}) follows your Settings. Extra columns appear on the
          left of the schedule, like Google Calendar.
        </p>
      </div>
      <ul>
        {zones.map((zone) => {
          // Serves as both the row's text and the remove button's label, so that each button says
          // which zone it removes.
          const city = timeZoneCityLabel(zone);
          return (
            <li key={zone} className="flex h-9 items-center gap-2">
              <span className="truncate">{city}</span>
              <span className="flex-1 text-faint text-xs">{shortTimeZoneName(zone, now)}</span>
              {zone === primary ? (
                <Chip tone="accent">Primary</Chip>
              ) : (
                zone === deviceTimeZone() && <Chip>This device</Chip>
              )}
              {extras.includes(zone) && (
                <IconButton
                  size="s"
                  label={`Remove ${city}`}
                  icon={<X />}
                  className="-mr-1.5"
                  onClick={() => view.removeZone(zone)}
                />
              )}
            </li>
          );
        })}
      </ul>
      {extras.length < MOST_EXTRA_ZONES ? (
        <TimeZoneSelect
          value=""
          placeholder="Add time zone..."
          ariaLabel="Add calendar time zone"
          onChange={view.addZone}
        />
      ) : (
        <p className="text-faint text-xs">You can add up to two extra time zones.</p>
      )}
    </div>
  );
}
