import type { AnalyticsInputs } from "../../analytics/analyticsInputs";
import { canOpenJobsForProfile } from "../../lib/profiles/access";
import { derive, onChange } from "../../lib/store";
import { openJobInKestrova } from "../jobs/actions/opening";
import { profiles } from "../profiles/profiles";
import { askWorkspace, connection } from "../session/connection";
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
  onReturn: (listener) =>
    onChange(connection, ({ isLost }, before) => before.isLost && !isLost && listener()),
  openJob(jobId, profileId) {
    // A profile may be shared for its numbers alone; the job is the whole group's.
    const profile = profiles.get().find(({ id }) => id === profileId);
    void openJobInKestrova(jobId, profile && canOpenJobsForProfile(profile, clientId.get()) ? profileId : "");
  },
};
