import { useStore } from "../../kit";
import { makeProgressKey } from "../../lib/jobs/rows";
import type { JobRow } from "../../lib/records/jobs";
import type { ResumeProfile } from "../../lib/records/profiles";
import { ownEntry } from "../../lib/values";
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
  return chipView({
    row,
    profile,
    result,
    filePath: useStore(files, ({ exportBlobs }) => ownEntry(exportBlobs, key)?.path ?? ""),
    exporting: useStore(files, ({ exportProgress }) => ownEntry(exportProgress, key)),
    generation: useStore(generation, (running) => ownEntry(running, key)),
    layout: useStore(workspace, ({ styleOf }) => styleOf(profile, result).selectedExportPreset),
  });
}
