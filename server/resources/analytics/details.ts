import type { AnalyticsDetailResult } from "#lib/analytics/analyticsRecords";
import type { DetailQuery } from "#lib/api/analytics";
import { ownEntry, toCount } from "#lib/values";
import { refuse } from "../../frame/refusals";
import { describeColumn, detailRow } from "./columns";
import type { Fact, Facts } from "./facts";
import { FIGURES, SERIES, type Selection } from "./metrics";

const USUAL_PAGE_SIZE = 200;
const LARGEST_PAGE = 500;

type DetailTexts = { readonly [Name in keyof DetailQuery | "page" | "pageSize"]?: string };

/** One page of the rows behind a number. */
export function detailsOf(facts: Facts, query: DetailTexts): AnalyticsDetailResult {
  const selection = ownEntry(FIGURES, query.metric ?? "") ?? segmentSelection(query);
  if (!selection) return { supported: false, total: 0, rows: [], columns: [] };
  const { select, columns } = selection;
  const rows = select(facts).toSorted(oldestFirst);
  const pageSize = Math.min(toCount(query.pageSize) || USUAL_PAGE_SIZE, LARGEST_PAGE);
  const start = ((toCount(query.page) || 1) - 1) * pageSize;
  return {
    supported: true,
    total: rows.length,
    rows: rows.slice(start, start + pageSize).map((row) => detailRow(row, columns, facts.profileNames)),
    columns: columns.map(describeColumn),
  };
}

/** Without a segment, the rows of all. */
function segmentSelection({ metric = "", segment, series: name }: DetailTexts): Selection | undefined {
  const series = ownEntry(SERIES, metric);
  if (!series) return undefined;
  const counted = name ? ownEntry(series.counts, name) : Object.values(series.counts)[0];
  if (!counted) throw refuse(400, "This metric has no such series.");
  const isWanted = (found: unknown) => !segment || String(found) === segment;
  return {
    columns: counted.columns,
    select: (facts) =>
      counted.select(facts).filter((row) => {
        const segments = series.segmentsOf(row, facts);
        return typeof segments === "object" ? segments.some(isWanted) : isWanted(segments);
      }),
  };
}

/** No two rows are equal, and what happens while the pages are fetched comes after all of them. */
function oldestFirst(a: Fact, b: Fact): number {
  return a.at - b.at || (idOf(a) < idOf(b) ? -1 : 1);
}

const idOf = ({ job, profileId, interview }: Fact) => `${job.id} ${profileId} ${interview?.id}`;
