import { isApplicationNotFoundError } from "#client/jobs/refusals";
import { isForbiddenError, userFacingError } from "#lib/backend/errors";
import { canOpenGeneratedResume } from "#lib/profiles/access";
import type { ApplicationResult } from "#lib/records/applications";
import { resumeHasContent } from "#lib/resume/content";
import { isDocumentBackedResult, withResumeContent } from "#lib/resume/results";
import { readResumePdf } from "../../tailoring/presets/pdfText";
import { loadApplicationDocumentFromServer, loadApplicationFromServer } from "../jobs/records/results";
import { loadPresetDocument } from "../presets/documents";
import { getProfilePresets } from "../presets/library";
import { profiles } from "../profiles/profiles";
import { clientId, orgRole } from "../session/session";
import { showToast } from "../toast";
import { findResult } from "./saving";

/**
 * The result with its resume, or the best that is known of it; a failure is told here. The server is asked before
 * anything is rebuilt from a document, for it alone has the cover letter.
 */
export async function loadFullResult(rowId: string, profileId: string): Promise<ApplicationResult | null> {
  const profile = profiles.get().find(({ id }) => id === profileId);
  const { allowed, message } = canOpenGeneratedResume(profile, clientId.get(), orgRole.get());
  if (message) showToast(message, "info");
  if (!allowed) return null;

  const known = findResult(rowId, profileId);
  if (known && resumeHasContent(known)) return known;
  const result = (await told(loadApplicationFromServer(rowId, profileId))) ?? known;
  if (!result || resumeHasContent(result)) return result ?? null;

  const presetId = result.source === "preset" ? result.presetResumeId : undefined;
  const fromDocument = async (load: Promise<{ arrayBuffer: ArrayBuffer } | null>) => {
    const document = await load;
    return document && readResumePdf(document.arrayBuffer);
  };
  const content =
    (isDocumentBackedResult(result) &&
      (await told(fromDocument(loadApplicationDocumentFromServer(rowId, profileId))))) ||
    getProfilePresets(profileId).find((preset) => preset.id === presetId && resumeHasContent(preset))
      ?.resumeJson ||
    (presetId && (await told(fromDocument(loadPresetDocument(profileId, presetId)))));
  return content ? withResumeContent(result, content) : result;
}

/** A step that fails has found nothing. That a chip has no result is no failure. */
async function told<Found>(step: Promise<Found>): Promise<Found | null> {
  try {
    return await step;
  } catch (error) {
    const text =
      !isApplicationNotFoundError(error) && userFacingError(error, "Could not load this application.");
    if (text) showToast(text, isForbiddenError(error) ? "info" : "error");
    return null;
  }
}
