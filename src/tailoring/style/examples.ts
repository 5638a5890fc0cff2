import { parseProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult } from "#lib/records/applications";
import type { ResumeProfile } from "#lib/records/profiles";
import { isFilledResult, isPresetPdfCopy } from "#lib/resume/results";
import { firstText } from "#lib/values";
import type { PreviewSourcesState } from "./styleInputs";

export interface StylePreviewExample {
  key: string;
  label: string;
  detail: string;
  rowId: string;
  profile: ResumeProfile;
  result: ApplicationResult;
}

/** The active profile's resumes, the newest first. */
export function previewExamples({
  results,
  rows,
  profiles,
  activeProfile,
}: PreviewSourcesState): StylePreviewExample[] {
  const rowsById = new Map(rows.map((row) => [row.id, row]));
  return Object.entries(results)
    .flatMap(([key, result]) => {
      const ids = parseProgressKey(key);
      const profile = (activeProfile ? [activeProfile] : profiles).find(({ id }) => id === ids?.profileId);
      if (!ids || !profile || !isFilledResult(result)) return [];
      const row = rowsById.get(ids.rowId);
      const label = `${firstText(row?.jobTitle, "Resume")} @ ${firstText(row?.companyName, "Unknown company")}`;
      const detail = firstText(profile.fullName, profile.name, "Unnamed profile");
      return { key, label, detail, rowId: ids.rowId, profile, result };
    })
    .sort((a, b) => (b.result.generatedAt ?? 0) - (a.result.generatedAt ?? 0));
}

/** The chosen one while it is there, else that of the job in focus, else the newest on which a style shows. */
export function shownExample(
  examples: readonly StylePreviewExample[],
  chosenKey: string,
  kestrovaFocusedJobId: string | null,
): StylePreviewExample | undefined {
  return (
    examples.find(({ key }) => key === chosenKey) ??
    examples.find(({ rowId }) => rowId === kestrovaFocusedJobId) ??
    examples.find(({ result }) => !isPresetPdfCopy(result)) ??
    examples[0]
  );
}
