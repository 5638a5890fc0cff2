/** What a chip shows, worked out from what is known of its job and profile. */
import { makeProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ExportFormat, ExportPresetId } from "#lib/records/renderConfig";
import type { GenerationProgress } from "#lib/records/tailoring";
import { isFilledResult, resolveResultFormat } from "#lib/resume/results";
import { firstText } from "#lib/values";
import { buildExportFileName, chipFileSuffix } from "../../rendering/exportFiles";

type ChipState = "building" | "ready" | "saved" | "staged";

interface ChipFacts {
  row: JobRow;
  profile: ResumeProfile;
  result: ApplicationResult | undefined;
  /** Of the chip's file on this device; "" while there is none. */
  filePath: string;
  /** Why there is none, if one was tried. */
  fault: string;
  generation: GenerationProgress | undefined;
  exporting: GenerationProgress | undefined;
  layout: ExportPresetId;
}

export interface ChipView extends ChipFacts {
  key: string;
  state: ChipState;
  format: ExportFormat;
  profileName: string;
  fileName: string;
  /** As an employer gets it. */
  cleanFileName: string;
  letterFileName: string;
}

function chipState({ result, filePath, generation, exporting }: ChipFacts): ChipState {
  const hasResult = isFilledResult(result);
  // A resume that is tailored anew shows that, though the file of the one before is still there.
  const build = generation ?? (filePath ? undefined : exporting);
  if (build && (build.progress < 100 || !hasResult)) return "building";
  if (!hasResult) return "staged";
  return filePath ? "ready" : "saved";
}

export function chipView(facts: ChipFacts): ChipView {
  const { row, profile, result, layout } = facts;
  const format = resolveResultFormat(result, row.exportFormat);
  const profileName = firstText(profile.fullName, profile.name);
  const key = makeProgressKey(row.id, profile.id);
  return {
    ...facts,
    key,
    state: chipState(facts),
    format,
    profileName,
    fileName: buildExportFileName(profileName, format, chipFileSuffix(key, result, layout)),
    cleanFileName: buildExportFileName(profileName, format),
    letterFileName: buildExportFileName(profileName, format, "cover-letter"),
  };
}
