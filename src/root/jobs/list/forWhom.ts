/** For whom the job table is: whoever looks at it knows, also when somebody else than them has chosen. */
import { isolated } from "#lib/isolated";
import { labelWithPerson } from "#lib/profiles/names";
import { derive, onChange } from "#lib/store";
import { shownView } from "../../navigation/navigation";
import { activeProfile, selectProfiles } from "../../profiles/profiles";
import { workspaceStore } from "../../stores";
import { showToast } from "../../toast";
import { appDataHydrated } from "../../workspace/phase";

/** As it was last seen; "" before that. */
const seenProfileId = workspaceStore(() => "");

/** With the picker, which shows the choice. */
export function pickProfiles(selectedProfileIds: string[]): void {
  seenProfileId.set(selectedProfileIds[0] ?? "");
  selectProfiles({ selectedProfileIds });
}

/**
 * A share that ended, a feed, a call or a link may have turned the table to somebody else. Then that is the choice from
 * here on, whatever comes back meanwhile.
 */
export function followTableProfile(): () => void {
  const inSight = derive([appDataHydrated, shownView, activeProfile], (isOpen, view, profile) =>
    isOpen && view === "jobs" ? profile : undefined,
  );
  return onChange(inSight, (profile) => {
    const seen = seenProfileId.get();
    if (!profile || profile.id === seen) return;
    pickProfiles([profile.id]);
    if (seen) showToast(`The jobs table now shows ${isolated(labelWithPerson(profile))}.`);
  });
}
