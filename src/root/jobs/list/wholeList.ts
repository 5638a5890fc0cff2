/** Reads all jobs that the server finds, for what only this window can tell of them. */
import { DEFAULT_JOB_SORT } from "#lib/jobs/list/sorting";
import { fetchJobsPage, type JobsPageQuery, type JobsPageReply } from "./jobsPage";

/** As many as a server gives at once. One that gives fewer says how many pieces there are. */
const PIECE_SIZE = 5000;

/** While others remove jobs without a pause, what slips through three times is let go. */
const MOST_READINGS = 3;

let removals = 0;

/** When a job goes, those behind it move up: one of them may then stand in no piece. */
export function noteRemoval(): void {
  removals += 1;
}

export type WholeListQuery = Omit<JobsPageQuery, "page" | "pageSize" | "sort">;

/** Hands over piece by piece; a job may come twice. Answers the ids of all. */
export async function readWholeList(
  query: WholeListQuery,
  takePiece: (piece: JobsPageReply) => void,
  signal?: AbortSignal,
): Promise<ReadonlySet<string>> {
  const ids = new Set<string>();
  // By the day of their creation: no change of a job moves it to another place.
  const fetchPiece = (page: number) =>
    fetchJobsPage({ ...query, sort: DEFAULT_JOB_SORT, page, pageSize: PIECE_SIZE }, signal);
  for (let reading = 0; reading < MOST_READINGS; reading++) {
    const before = removals;
    let isShorter = false;
    let next = fetchPiece(1);
    for (let page = 1, pages = 1, total = 0; page <= pages; page++) {
      const piece = await next;
      if (signal?.aborted) return ids;
      isShorter ||= (piece.total ?? 0) < total;
      ({ total = 0, totalPages: pages = 1 } = piece);
      // The server works on the next one while this one is taken over. Whoever waits for it hears of its failure.
      if (page < pages) next = fetchPiece(page + 1);
      next.catch(() => {});
      for (const { id } of piece.jobs ?? []) ids.add(id);
      takePiece(piece);
    }
    if (removals === before && !isShorter) break;
  }
  return ids;
}
