/*
 * Joins the page's stores and the clock into one list of row views, in the order of the page.
 * Whenever a source changes, the inputs of every row are gathered again, but a view is derived
 * anew only if its row or one of those inputs differs from the last pass. The views of the last
 * pass are kept between runs for that comparison.
 */
import { isCreatedWithin24h } from "#client/time/zones";
import { parseProgressKey } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { derive, type Readable, sameShallow } from "#lib/store";
import { ownEntry } from "#lib/values";
import type { JobsInputs } from "../jobsInputs";
import {
  deriveJobRowView,
  deriveRowGenerationState,
  type JobRowView,
  type JobRowViewInputs,
  resolveActiveProfileIds,
} from "./rowView";

/**
 * The inputs are kept beside the view, because the view mixes them with derived fields and could
 * not be compared with fresh inputs as a whole.
 */
interface KnownView {
  view: JobRowView;
  inputs: JobRowViewInputs;
}

/**
 * The views of the page's rows. A view stays the very same record until its row, or something around it that it shows,
 * changes: that is how a row knows that there is nothing to draw.
 */
export function followRowViews(
  jobs: JobsInputs,
  clock: Readable<number>,
  timeZone: string,
): Readable<readonly JobRowView[]> {
  let known = new Map<string, KnownView>();
  return derive(
    [
      jobs.page,
      jobs.workspace,
      jobs.profiles,
      jobs.rows,
      jobs.newJobs,
      clock,
      jobs.interviews,
      jobs.generation,
      jobs.credits,
    ],
    (page, workspace, profiles, rows, newJobs, now, interviewActions, generation, credits) => {
      const memberByClientId = new Map(workspace.orgMembers.map((member) => [member.clientId, member]));
      const activeProfileIds = resolveActiveProfileIds(profiles.selectedProfileIds, profiles.profiles);
      const generating = generatingProfileIdsByRow(generation.generatingKeys);
      // Below zero the credits are not known yet.
      const tailorCreditsOut = credits.remaining === 0;

      // Values here must stay identical while nothing changes: an object built anew for a field
      // would redraw its row on each pass. So the generation state is spread into single fields,
      // and older rows get an infinite `nowMs`, which is equal to itself at every tick.
      const inputsOf = (row: JobRow): JobRowViewInputs => ({
        currentClientId: workspace.clientId,
        serverUrl: workspace.serverUrl,
        orgId: workspace.orgId,
        timeZone,
        nowMs: isCreatedWithin24h(row, now) ? now : Number.POSITIVE_INFINITY,
        isUnseen: newJobs.unseenJobIds.has(row.id),
        jdInsightsLoading: ownEntry(page.jdAnalyzingJobIds, row.id) === true,
        owner: memberByClientId.get(row.ownerClientId ?? ""),
        activity: ownEntry(rows.jobProfileActivityByRowId, row.id) ?? undefined,
        statusAccess: rows.applicationStatusAccess,
        interviewAction: ownEntry(interviewActions, row.id) ?? "register",
        rebuildLocked: ownEntry(generation.rowGenerateLocked, row.id) === true,
        tailorCreditsOut,
        ...deriveRowGenerationState(generating.get(row.id) ?? [], activeProfileIds),
      });

      // Filled from nothing on each pass, so rows that left the page are forgotten.
      const views = new Map<string, KnownView>();
      for (const row of page.pageRows) {
        const inputs = inputsOf(row);
        const last = known.get(row.id);
        // The row is compared by identity, so a row changed in place would keep its old view. For
        // a row not seen before, `last` is undefined and the first half already fails.
        const isSame = last?.view.row === row && sameShallow(last.inputs, inputs);
        views.set(row.id, isSame ? last : { inputs, view: deriveJobRowView(row, inputs) });
      }
      known = views;
      // A map keeps the order of insertion, so the views follow the page. Two rows with one id
      // would yield a single view.
      return [...views.values()].map(({ view }) => view);
    },
  );
}

/**
 * Gathers the profiles at work under their row: "old::p1" and "old::p2" give "old" the list p1,
 * p2. Keys that cannot be parsed are passed over.
 */
function generatingProfileIdsByRow(progressKeys: readonly string[]) {
  const byRow = new Map<string, string[]>();
  for (const progressKey of progressKeys) {
    const key = parseProgressKey(progressKey);
    if (key) byRow.set(key.rowId, [...(byRow.get(key.rowId) ?? []), key.profileId]);
  }
  return byRow;
}
