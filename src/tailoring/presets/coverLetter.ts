import { tailorCoverLetter } from "#client/backend/askAi";
import type { JobRow } from "#lib/records/jobs";
import type { CoverLetter } from "#lib/records/resume";
import { asList, trimmedText } from "#lib/values";

/** A letter for this job, which the server writes from one of the profile's presets. None without a description. */
export async function tailorCoverLetterForRow(
  row: JobRow,
  profileId: string,
  presetId: string,
): Promise<CoverLetter | undefined> {
  if (!row.jobDescription.trim()) return undefined;
  const answer = await tailorCoverLetter({ jobId: row.id, profileId, presetId });
  const paragraphs = asList(answer?.coverLetter?.paragraphs).map(trimmedText).filter(Boolean);
  return paragraphs.length > 0 ? { paragraphs } : undefined;
}
