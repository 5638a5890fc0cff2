import { Globe, LocateFixed } from "lucide-react";
import { useMemo } from "react";
import {
  deviceTimeZone,
  formatUtcOffset,
  shortTimeZoneName,
  type TimeZoneOption,
  timeZoneCityLabel,
  timeZoneOptions,
} from "#client/time/zones";
import { classNames } from "../classNames";
import { LAYER } from "../overlays/layers";
import { usePlaceBeside } from "../overlays/usePlaceBeside";
import { OptionList, OptionRow, OptionSearch, useOptionKeys } from "./optionList";
import { placeOptionPanel } from "./optionPanel";
import { OptionPanel, SelectTrigger } from "./selectParts";
import { useSearchPanel } from "./useSearchPanel";

interface TimeZoneSelectProps {
  value: string;
  onChange: (timeZone: string) => void;
  placeholder?: string;
  className?: string;
  /** Size and shape of the trigger, in place of the usual ones. */
  triggerClassName?: string;
  panelMinWidth?: number;
  disabled?: boolean;
  title?: string;
  ariaLabel?: string;
}

function deviceZoneShortcut(zone: string, now: number): TimeZoneOption {
  const abbreviation = formatUtcOffset(zone, now);
  const helper = [abbreviation, timeZoneCityLabel(zone), shortTimeZoneName(zone, now)].join(" · ");
  return { value: zone, label: "Use device timezone", abbreviation, helper };
}

export function TimeZoneSelect({
  value,
  onChange,
  placeholder = "Select timezone",
  className,
  triggerClassName,
  panelMinWidth = 360,
  disabled = false,
  title,
  ariaLabel,
}: TimeZoneSelectProps) {
  const { open, query, search, trigger, goBack, inside, toggle } = useSearchPanel();
  const deviceZone = deviceTimeZone();
  const now = Date.now();
  // The offsets of a hundred zones take a moment: worked out when the list is seen, not with every drawing.
  const zones = useMemo(
    () => (open ? timeZoneOptions(deviceZone, query, Date.now()) : []),
    [open, deviceZone, query],
  );
  const offersDeviceZone = open && query.trim() === "" && deviceZone !== value;
  const choices = offersDeviceZone ? [deviceZoneShortcut(deviceZone, now), ...zones] : zones;
  const estimatedHeight = Math.min(360, 52 * zones.length + 96);
  const city = value && timeZoneCityLabel(value);

  const place = usePlaceBeside(open, trigger, (box, view) =>
    placeOptionPanel(box, view, estimatedHeight, { minWidth: panelMinWidth }),
  );
  const keys = useOptionKeys(choices.length, (index) => {
    goBack();
    onChange(choices[index]!.value);
  });

  return (
    <div data-timezone-select-root="" className={classNames("min-w-0", className)} {...inside}>
      <SelectTrigger
        ref={trigger}
        open={open}
        disabled={disabled}
        title={title ?? (value ? `${city} (${formatUtcOffset(value, now)})` : undefined)}
        ariaLabel={ariaLabel}
        className={triggerClassName}
        onClick={() => toggle(keys)}
      >
        <Globe className="size-4! text-faint" />
        <span className={classNames("min-w-0 flex-1 truncate", !value && "text-faint")}>
          {city || placeholder}
        </span>
        {value && (
          <span className="rounded-full bg-hover px-2 py-0.5 text-[12px] text-muted tabular-nums">
            {formatUtcOffset(value, now)}
          </span>
        )}
      </SelectTrigger>
      {place && (
        <OptionPanel place={place} className={LAYER.timeZones}>
          <div data-timezone-select-panel="">
            <div className="border-line border-b px-2 pt-2 pb-1.5">
              <OptionSearch keys={keys} {...search} placeholder="Search city or region…" />
              <p className="px-1 pt-1 text-[12px] text-faint">
                Type 2+ characters to search all IANA timezones.
              </p>
            </div>
            <OptionList
              // Away from home, the way back to the device's zone is what has to be seen.
              opensAtSelected={!offersDeviceZone}
              id={keys.listId}
              aria-label={ariaLabel ?? placeholder}
              className="max-h-72 p-1"
            >
              {choices.map((zone, index) => {
                const isShortcut = offersDeviceZone && index === 0;
                return (
                  <OptionRow
                    key={isShortcut ? "device" : zone.value}
                    selected={zone.value === value}
                    mark={isShortcut && <LocateFixed className="size-4! text-accent-strong" />}
                    className={classNames("min-h-13", zone.value === value && "bg-accent-soft")}
                    {...keys.rowProps(index)}
                  >
                    {!isShortcut && (
                      <span className="w-19 shrink-0 text-muted text-xs tabular-nums">
                        {zone.abbreviation}
                      </span>
                    )}
                    <span className="min-w-0 flex-1">
                      <span className="block truncate">{zone.label}</span>
                      <span className="block truncate text-[12px] text-faint">{zone.helper}</span>
                    </span>
                  </OptionRow>
                );
              })}
              {zones.length === 0 && (
                <p className="px-3 py-4 text-center text-faint">No matching timezones.</p>
              )}
            </OptionList>
          </div>
        </OptionPanel>
      )}
    </div>
  );
}
