import { type JobFilterSnapshot, normalizeFeedSnapshot, sameFeedSnapshot } from "#lib/jobs/list/feeds";

/** Every job, the newest first. For which profile does not matter: one is always selected. */
export function showsAllJobs(snapshot: JobFilterSnapshot): boolean {
  const { sortScopeByKey, selectedProfileIds } = snapshot;
  return sameFeedSnapshot(snapshot, normalizeFeedSnapshot({ sortScopeByKey, selectedProfileIds }));
}

/** A view that is narrowed by nothing, not even by a profile, is no feed. */
export function canBeFeed(snapshot: JobFilterSnapshot): boolean {
  return snapshot.selectedProfileIds.length > 0 || !showsAllJobs(snapshot);
}
