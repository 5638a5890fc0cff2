import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from "react";
import { getAppTimeZone, setAppTimeZone, subscribeAppTimeZone } from "#client/time/zones";
import { deviceStorage } from "#lib/storage";

interface AppTimeZone {
  /** The zone in which every view shows its dates and times. */
  timeZone: string;
  applyTimeZoneFromServer(timeZone: string): void;
}

export const TimeZoneContext = createContext<AppTimeZone | null>(null);

function currentTimeZone(): string {
  return getAppTimeZone(deviceStorage());
}

function changeTimeZone(timeZone: string): void {
  setAppTimeZone(timeZone, deviceStorage(), window);
}

export function TimeZoneProvider({ children }: { children: ReactNode }) {
  const [timeZone, setTimeZone] = useState(currentTimeZone);

  // Whoever sets the zone tells the window, and so this provider too.
  useEffect(() => subscribeAppTimeZone(setTimeZone, deviceStorage(), window), []);

  const value = useMemo(() => ({ timeZone, applyTimeZoneFromServer: changeTimeZone }), [timeZone]);
  return <TimeZoneContext value={value}>{children}</TimeZoneContext>;
}

/** Works without the provider too, in a window that shows a single piece. */
export function useAppTimeZone(): AppTimeZone {
  const provided = useContext(TimeZoneContext);
  return provided ?? { timeZone: currentTimeZone(), applyTimeZoneFromServer: changeTimeZone };
}
