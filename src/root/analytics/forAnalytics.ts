/*
 * Gives the analytics page its view of the app: stores to read, a way to ask the server, a
 * subscription to its return, and an action that opens a job.
 */
import { canOpenJobsForProfile } from "#lib/profiles/access";
import { derive } from "#lib/store";
import type { AnalyticsInputs } from "../../analytics/analyticsInputs";
import { openJobInKestrova } from "../jobs/actions/opening";
import { subscribeServerReturn } from "../notifications/feed";
import { profiles } from "../profiles/profiles";
import { askWorkspace } from "../session/connection";
import { clientId, session } from "../session/session";
import { workspacePhase } from "../workspace/phase";

export const analyticsInputs: AnalyticsInputs = {
  workspace: derive([session, workspacePhase], (current, { load }) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
    orgId: current?.orgId ?? "",
    ownershipReady: load === "done",
  })),
  profiles,
  ask: askWorkspace,
  onReturn: subscribeServerReturn,
  openJob(jobId, profileId) {
    // A profile may be shared for its numbers alone; the job is the whole group's.
    const profile = profiles.get().find(({ id }) => id === profileId);
    // An unknown profile and one whose jobs this client may not open both end as "", so the job is
    // still opened, only without the profile.
    void openJobInKestrova(jobId, profile && canOpenJobsForProfile(profile, clientId.get()) ? profileId : "");
  },
};
