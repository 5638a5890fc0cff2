/** What the rest of the root sees of tailoring. The work itself is loaded with the workspace. */
import { createHub } from "#client/hub";
import type { TailorCreditsState } from "#lib/records/credits";
import type { ProgressByKey } from "#lib/records/tailoring";
import { createStore, derive } from "#lib/store";
import { DAILY_TAILOR_CREDIT_LIMIT } from "#lib/tailorCredits";
import type { ViewBadge } from "../navigation/views";
import { workspaceStore } from "../stores";

export const tailorCredits = workspaceStore<TailorCreditsState>(() => ({
  remaining: -1,
  limit: DAILY_TAILOR_CREDIT_LIMIT,
  dateKey: "",
  nextRefreshAt: 0,
}));

export const genProgress = workspaceStore<ProgressByKey>(() => ({}));

/** The row whose tailor button was pressed last, until its file is written. */
export const generatingRowId = workspaceStore<string | null>(() => null);

/** Each of them ends by itself, also when its workspace is left. */
export const runningFills = createStore({ smart: 0, auto: 0 });

export const smartFillBusy = derive([runningFills], ({ smart }) => smart > 0);
const autoFillBusy = derive([runningFills], ({ auto }) => auto > 0);

/** Meanwhile the list is not loaded anew, and no resume raises a notice of its own. */
export const isFilling = derive([smartFillBusy, autoFillBusy], (smart, auto) => smart || auto);

export const isTailoring = derive(
  [smartFillBusy, generatingRowId, genProgress],
  (isBusy, rowId, progress) => isBusy || rowId !== null || Object.keys(progress).length > 0,
);

export const tailoringBadge = derive([isTailoring], (isBusy): ViewBadge | null =>
  isBusy ? { tone: "success", title: "Tailoring resumes" } : null,
);

/** The ids of jobs that are gone. Their runs and files go with them. */
export const removedJobs = createHub<readonly string[]>();
