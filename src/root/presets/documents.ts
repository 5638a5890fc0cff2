import type { PresetResume } from "../../lib/records/profiles";
import { EMPTY_RESUME } from "../../lib/resume/content";
import { presetHasContent } from "../../lib/resume/presets";
import { firstText } from "../../lib/values";
import { type PresetDocument, readPresetPdf } from "../../tailoring/presets/files";
import { extractPdfText, resumeFromPdfText } from "../../tailoring/presets/pdfText";
import { exportSettings } from "../exports/exportSettings";
import { profiles } from "../profiles/profiles";
import {
  fetchAndMergeRemotePresetDetail,
  findPreset,
  presetContents,
  presetFileAccess,
  presetResumeFromServer,
} from "./library";

/** The preset's PDF: from this device, from the server, or at last drawn from its content. */
export async function loadPresetDocument(
  profileId: string,
  presetId: string,
): Promise<PresetDocument | null> {
  const known = findPreset(profileId, presetId);
  if (!known || !presetHasContent(known)) {
    // Without the details the server may still give the document, by its id.
    await fetchAndMergeRemotePresetDetail(profileId, presetId).catch(() => {});
  }
  const preset =
    findPreset(profileId, presetId) ?? presetResumeFromServer({ id: presetId, resumeJson: EMPTY_RESUME });
  const document = await readPresetPdf(presetFileAccess(), { profileId, preset });
  if (!document) return presetHasContent(preset) ? renderPreset(profileId, preset).catch(() => null) : null;
  if (!presetHasContent(preset)) await learnContent(profileId, presetId, document);
  return document;
}

/** For previews. */
export async function loadPresetPdf(profileId: string, presetId: string): Promise<Blob | null> {
  const document = await loadPresetDocument(profileId, presetId);
  return document && new Blob([document.arrayBuffer], { type: "application/pdf" });
}

async function learnContent(
  profileId: string,
  presetId: string,
  { arrayBuffer }: PresetDocument,
): Promise<void> {
  // A PDF whose text can't be read can still be shown and sent.
  const text = await extractPdfText(arrayBuffer).catch(() => "");
  if (text) presetContents.get().remember(profileId, presetId, resumeFromPdfText(text));
}

async function renderPreset(
  profileId: string,
  { resumeJson, fileName }: PresetResume,
): Promise<PresetDocument> {
  const { renderResumePdf } = await import("../../rendering");
  const profile = profiles.get().find(({ id }) => id === profileId);
  const title = firstText(profile?.fullName, profile?.name, "resume");
  const pdf = await renderResumePdf({ resumeJson }, title, exportSettings.get().selectedExportPreset);
  return { arrayBuffer: await pdf.arrayBuffer(), mimeType: "application/pdf", fileName };
}
