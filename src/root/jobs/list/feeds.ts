/** The saved searches of the job table. */

import { loadLocalUiPrefs } from "#client/ui/localUiState";
import {
  createJobFeed,
  type JobFeed,
  type JobFilterSnapshot,
  normalizeFeedSnapshot,
  saveJobFeed,
  TOO_MANY_FEEDS_MESSAGE,
} from "#lib/jobs/list/feeds";
import { derive, patchStore } from "#lib/store";
import { outside } from "../../outside";
import { chooseProfile, profileSelection } from "../../profiles/profiles";
import { personStore } from "../../stores";
import { showToast } from "../../toast";
import { jobListPrefs, setShowNewJobsOnly } from "./attention";
import { applyFeedFilters, jobList } from "./jobList";

export const jobFeeds = personStore<JobFeed[]>(
  () => loadLocalUiPrefs(outside.storage).jobFilterFolders ?? [],
);

/** The view as it is shown, in the form in which a feed keeps it. */
export const currentSnapshot = derive(
  [jobList, profileSelection, jobListPrefs],
  (list, { selectedProfileIds }, { showNewJobsOnly }): JobFilterSnapshot => ({
    searchQuery: list.searchQuery,
    columnFilters: list.columnFilters,
    filterExpression: list.jobFilterExpression,
    sort: list.sort,
    sortScopeByKey: list.sortScopeByKey,
    selectedProfileIds,
    showNewJobsOnly,
  }),
);

/**
 * The filters go in together with their rules, then search and order, then the profile, and last
 * the switch for new jobs. That last call also goes to page 1, even where the feed changes nothing
 * else.
 */
function applySnapshot(snapshot: JobFilterSnapshot): void {
  const { searchQuery, sort, sortScopeByKey, selectedProfileIds, showNewJobsOnly } = snapshot;
  // Only the first profile counts: ["p3", "p1"] gives "p3", and an empty list gives "".
  const [profileId = ""] = selectedProfileIds;
  applyFeedFilters(snapshot);
  // Typed and committed text are set alike, or the next commitJobSearch would put the old typed
  // text in force again.
  patchStore(jobList, { searchInput: searchQuery, searchQuery, sort, sortScopeByKey });
  chooseProfile(profileId);
  setShowNewJobsOnly(showNewJobsOnly);
}

/**
 * A blank name is dropped silently. When saveJobFeed yields nothing, the feeds stay as they are
 * and a message tells why.
 */
export function saveFeed(name: string, snapshot: JobFilterSnapshot): void {
  if (!name.trim()) return;
  const saved = saveJobFeed(jobFeeds.get(), createJobFeed(name, snapshot, outside.now()));
  if (saved) jobFeeds.set(saved);
  else showToast(TOO_MANY_FEEDS_MESSAGE, "error");
}

export function applyFeed(id: string): void {
  const feed = jobFeeds.get().find((saved) => saved.id === id);
  if (feed) applySnapshot(feed.snapshot);
}

export function deleteFeed(id: string): void {
  jobFeeds.set((feeds) => feeds.filter((feed) => feed.id !== id));
}

/**
 * Goes the same way as a saved feed, so search, filters, rules and order are all replaced.
 */
export function resetFeed(): void {
  applySnapshot(normalizeFeedSnapshot({}));
}
