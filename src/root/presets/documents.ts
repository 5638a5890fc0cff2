import type { PresetResume } from "#lib/records/profiles";
import { EMPTY_RESUME } from "#lib/resume/content";
import { forAnyJob, presetHasContent } from "#lib/resume/presets";
import { firstText } from "#lib/values";
import { type PresetDocument, readPresetPdf } from "../../tailoring/presets/files";
import { readResumePdf } from "../../tailoring/presets/pdfText";
import { exportSettings, styleOf } from "../exports/exportSettings";
import { profiles } from "../profiles/profiles";
import {
  fetchAndMergeRemotePresetDetail,
  findPreset,
  presetContents,
  presetFileAccess,
  presetResumeFromServer,
} from "./library";

/**
 * The preset's PDF: one that was uploaded as it is, from this device or the server. A saved resume is drawn from its
 * content, as it will be for the job that it goes to.
 */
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
  const drawn = async () =>
    presetHasContent(preset) ? renderPreset(profileId, preset).catch(() => null) : null;
  const stored = () => readPresetPdf(presetFileAccess(), { profileId, preset });
  const [best, other] = preset.kind === "uploaded_pdf" ? [stored, drawn] : [drawn, stored];
  const document = (await best()) ?? (await other());
  if (document && !presetHasContent(preset)) await learnContent(profileId, presetId, document);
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
  const content = await readResumePdf(arrayBuffer).catch(() => null);
  if (content) presetContents.get().remember(profileId, presetId, content);
}

async function renderPreset(
  profileId: string,
  { resumeJson, fileName }: PresetResume,
): Promise<PresetDocument> {
  const { renderResumePdf } = await import("../../rendering");
  const profile = profiles.get().find(({ id }) => id === profileId);
  const title = firstText(profile?.fullName, profile?.name, "resume");
  const style = styleOf(exportSettings.get(), profile ?? { id: profileId });
  const pdf = await renderResumePdf(
    { resumeJson: forAnyJob(resumeJson) },
    title,
    style.selectedExportPreset,
    style.hiddenSections,
    style.styleOverrides,
  );
  return { arrayBuffer: await pdf.arrayBuffer(), mimeType: "application/pdf", fileName };
}
