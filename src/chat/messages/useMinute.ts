import { useEffect, useState } from "react";

/** The present, anew every minute: "just now" and "Today" don't stay true by themselves. */
export function useMinute(): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 60_000);
    return () => clearInterval(timer);
  }, []);
  return now;
}
