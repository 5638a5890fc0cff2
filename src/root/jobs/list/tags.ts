import { fetchJobTags } from "../../../lib/backend/requests/jobs";
import { dedupeCaseInsensitive } from "../../../lib/jobs/rows";
import { derive, onChange, together } from "../../../lib/store";
import { workspaceTarget } from "../../session/connection";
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
  let request = new AbortController();
  const load = async () => {
    request.abort();
    request = new AbortController();
    const { signal } = request;
    const target = workspaceTarget();
    if (!target || !appDataHydrated.get()) return;
    // Without the list, people type their tags.
    const tags = await fetchJobTags(target.serverUrl, target.clientId, { signal }).catch(() => null);
    if (tags && !signal.aborted) remoteJobTags.set(tags);
  };
  return together(onChange(appDataHydrated, load), onChange(reloads, load), () => request.abort());
}
