import type { JobFeed } from "../../lib/jobs/list/feeds";
import { loadLocalUiPrefs } from "../../lib/ui/localUiState";
import { outside } from "../outside";
import { windowStore } from "../stores";

/** The saved searches of the job table. */
export const jobFeeds = windowStore<JobFeed[]>(
  () => loadLocalUiPrefs(outside.storage).jobFilterFolders ?? [],
);
