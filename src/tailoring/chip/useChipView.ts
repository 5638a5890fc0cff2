import { useIsSlow, useStore } from "#kit";
import { makeProgressKey } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import { ownEntry } from "#lib/values";
import type { ChipInputs } from "../tailoringInputs";
import { type ChipView, chipView } from "./chipView";

/** Follows the chip's own entries, so that a change draws nothing else. */
export function useChipView(
  { workspace, results, files, generation }: ChipInputs,
  row: JobRow,
  profile: ResumeProfile,
): ChipView {
  const key = makeProgressKey(row.id, profile.id);
  const result = useStore(results, (known) => ownEntry(known, key));
  const running = useStore(generation, (all) => ownEntry(all, key));
  const exporting = useStore(files, ({ exportProgress }) => ownEntry(exportProgress, key));
  // A new page has each of its files written in a moment. Its chips must not lose their buttons for that.
  const isSlow = useIsSlow(Boolean(running ?? exporting));
  return chipView({
    row,
    profile,
    result,
    filePath: useStore(files, ({ exportBlobs }) => ownEntry(exportBlobs, key)?.path ?? ""),
    exporting: isSlow ? exporting : undefined,
    fault: useStore(files, ({ exportFaults }) => ownEntry(exportFaults, key) ?? ""),
    generation: running,
    layout: useStore(workspace, ({ styleOf }) => styleOf(profile, result).selectedExportPreset),
  });
}
