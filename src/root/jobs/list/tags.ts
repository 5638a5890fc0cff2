import { latest } from "#client/latest";
import { dedupeCaseInsensitive } from "#lib/jobs/rows";
import { derive, onChange, together } from "#lib/store";
import { askWorkspace, workspaceTarget } from "../../session/connection";
import { workspaceStore } from "../../stores";
import { appDataHydrated } from "../../workspace/phase";
import { rows } from "../records/workingCopies";
import { reloads } from "./loading";

const remoteJobTags = workspaceStore<string[]>(() => []);

/** The tags in use. What was just given to a job can be given to the next. */
export const availableTags = derive([remoteJobTags, rows], (known, held) =>
  dedupeCaseInsensitive([...new Set([...known, ...held.flatMap(({ tags = [] }) => tags)])]).sort((a, b) =>
    a.localeCompare(b),
  ),
);

export function followJobTags(): () => void {
  const request = latest();
  const load = async () => {
    const signal = request.begin();
    if (!workspaceTarget() || !appDataHydrated.get()) return;
    // Without the list, people type their tags.
    const reply = await askWorkspace("GET /api/jobs/tags", { signal }).catch(() => null);
    if (reply && !signal.aborted) remoteJobTags.set(reply.tags ?? []);
  };
  return together(onChange(appDataHydrated, load), onChange(reloads, load), request.end);
}
