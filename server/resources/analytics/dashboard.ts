import type { AnalyticsDashboard } from "#lib/analytics/analyticsRecords";
import { inPieces } from "../../frame/pieces";
import type { Facts } from "./facts";
import { FIGURES, SERIES, type Segment, type Series } from "./metrics";

/** In pieces: two years of a busy team are counted in dozens of ways. */
export async function dashboardOf(facts: Facts, serverTime: number): Promise<AnalyticsDashboard> {
  const parts: Record<string, Record<string, unknown>> = { profile: {}, global: {}, series: {} };
  const put = (metric: string, value: unknown) => {
    const [part, name] = metric.split(".");
    parts[part!]![name!] = value;
  };
  await inPieces(Object.entries(FIGURES), ([metric, { select, value }]) => {
    const rows = select(facts);
    put(metric, value ? value(rows, facts) : rows.length);
  });
  await inPieces(Object.entries(SERIES), ([metric, series]) => put(metric, entriesOf(series, facts)));
  return { period: facts.period, serverTime, ...parts } as AnalyticsDashboard;
}

function entriesOf({ counts, segmentsOf, entry, largest }: Series, facts: Facts): object[] {
  const names = Object.keys(counts);
  const tallies = new Map<Segment, number[]>();
  const add = (segment: Segment, place: number) => {
    let tally = tallies.get(segment);
    if (!tally) {
      tally = names.map(() => 0);
      tallies.set(segment, tally);
    }
    tally[place]! += 1;
  };
  for (const [place, name] of names.entries()) {
    for (const row of counts[name]!.select(facts)) {
      const segments = segmentsOf(row, facts);
      if (typeof segments !== "object") add(segments, place);
      else for (const segment of segments) add(segment, place);
    }
  }
  return [...tallies]
    .sort(([a, [countA]], [b, [countB]]) => (largest && countB! - countA!) || (a < b ? -1 : 1))
    .slice(0, largest)
    .map(([segment, tally]) => ({
      ...entry(segment, facts),
      ...Object.fromEntries(names.map((name, place) => [name, tally[place]])),
    }));
}
