import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from "react";
import { deviceStorage } from "../lib/storage";
import { getAppTimeZone, setAppTimeZone, USER_TIMEZONE_CHANGED_EVENT } from "../lib/time/zones";
import { trimmedText } from "../lib/values";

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

  useEffect(() => {
    // Whoever sets the zone tells the window, and so this provider too.
    const follow = (event: Event) => {
      const told = trimmedText((event as CustomEvent<{ timeZone?: unknown }>).detail?.timeZone);
      setTimeZone(told || currentTimeZone());
    };
    window.addEventListener(USER_TIMEZONE_CHANGED_EVENT, follow);
    return () => window.removeEventListener(USER_TIMEZONE_CHANGED_EVENT, follow);
  }, []);

  const value = useMemo(() => ({ timeZone, applyTimeZoneFromServer: changeTimeZone }), [timeZone]);
  return <TimeZoneContext value={value}>{children}</TimeZoneContext>;
}

/** Works without the provider too, in a window that shows a single piece. */
export function useAppTimeZone(): AppTimeZone {
  const provided = useContext(TimeZoneContext);
  return provided ?? { timeZone: currentTimeZone(), applyTimeZoneFromServer: changeTimeZone };
}
