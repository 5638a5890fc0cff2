import { makeProgressKey } from "#lib/jobs/rows";
import type { ResultsByProgressKey } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import { isFilledResult } from "#lib/resume/results";
import { ownEntry } from "#lib/values";

/** One job for one profile. */
export interface ChipRef {
  rowId: string;
  profileId: string;
}

export const keyOfChip = ({ rowId, profileId }: ChipRef) => makeProgressKey(rowId, profileId);

/** The profile that a row works for: the selected one, else its own. None where that is not among the profiles. */
export function resolveRowProfileId(
  row: JobRow,
  selectedProfileIds: readonly string[],
  profiles: readonly ResumeProfile[],
): string | undefined {
  const wanted = selectedProfileIds.find(Boolean) ?? row.profileIdsOverride?.find(Boolean);
  return profiles.find(({ id }) => id === wanted)?.id;
}

export function isChipFilled(results: ResultsByProgressKey, chip: ChipRef): boolean {
  return isFilledResult(ownEntry(results, keyOfChip(chip)));
}
