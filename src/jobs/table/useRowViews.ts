import { useEffect, useMemo, useState } from "react";
import { isCreatedWithin24h } from "#client/time/zones";
import { useAppTimeZone, useStore } from "#kit";
import { createStore, derive } from "#lib/store";
import { useJobs } from "../context";
import type { JobRowView } from "./rowView";
import { followRowViews } from "./rowViews";

const MINUTE_MS = 60_000;

/** The rows of the page as they are drawn. Those of the last day count the minutes; without one, no clock runs. */
export function useRowViews(): readonly JobRowView[] {
  const jobs = useJobs();
  const { timeZone } = useAppTimeZone();
  const [clock] = useState(() => createStore(Date.now()));
  const hasRecentJob = useStore(
    useMemo(
      () =>
        derive([jobs.page, clock], ({ pageRows }, now) =>
          pageRows.some((row) => isCreatedWithin24h(row, now)),
        ),
      [jobs, clock],
    ),
  );

  useEffect(() => {
    if (!hasRecentJob) return;
    const tick = () => clock.set(Date.now());
    tick();
    const timer = setInterval(tick, MINUTE_MS);
    return () => clearInterval(timer);
  }, [hasRecentJob, clock]);

  return useStore(useMemo(() => followRowViews(jobs, clock, timeZone), [jobs, clock, timeZone]));
}
