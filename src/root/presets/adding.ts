/** What goes into a profile's preset library, and what leaves it. */
import { sendAcrossBreaks } from "#client/backend/retry";
import { bytesToBase64 } from "#client/base64";
import { createId } from "#lib/ids";
import { isolated } from "#lib/isolated";
import { canAddProfilePresets, canRemoveProfilePresets } from "#lib/profiles/shares";
import type { ApplicationResult, DocumentFile } from "#lib/records/applications";
import type { PresetResume, ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { resumeHasContent } from "#lib/resume/content";
import { findDuplicatePreset, forAnyJob, presetDisplayLabel, safeFileStem } from "#lib/resume/presets";
import { blankResumeSections } from "#lib/resume/sections";
import { patchStore } from "#lib/store";
import { firstText } from "#lib/values";
import { warmPresetFileCache } from "../../tailoring/presets/files";
import { readResumePdf } from "../../tailoring/presets/pdfText";
import { exportSettings, styleOf } from "../exports/exportSettings";
import { outside } from "../outside";
import { profiles } from "../profiles/profiles";
import { askPerson } from "../question";
import { askWorkspace } from "../session/connection";
import { clientId } from "../session/session";
import { workspaceStore } from "../stores";
import { showFailure, showToast } from "../toast";
import {
  dropPreset,
  fetchAndMergeRemotePresets,
  getHydratedProfilePresetsForScoring,
  presetFileAccess,
  presetResumeFromServer,
  takePresets,
} from "./library";

/** The profiles into whose library something is being put. */
export const presetWork = workspaceStore<{
  presetUploadBusyProfileId: string | null;
  presetLibrarySaveBusyProfileId: string | null;
}>(() => ({ presetUploadBusyProfileId: null, presetLibrarySaveBusyProfileId: null }));

const findProfile = (profileId: string) => profiles.get().find(({ id }) => id === profileId);

function profileToAddTo(profileId: string, verb: "upload" | "save"): ResumeProfile {
  const profile = findProfile(profileId);
  if (!profile) throw new Error("Profile not found.");
  if (canAddProfilePresets(profile, clientId.get())) return profile;
  throw new Error(`You do not have permission to ${verb} presets for this profile.`);
}

/** Whether to go on: the content is new to the library, or is wanted there once more. */
async function confirmDuplicatePresetSave(profileId: string, content: ResumeContent): Promise<boolean> {
  const listPresets = () => getHydratedProfilePresetsForScoring(profileId);
  const duplicate = findDuplicatePreset(await sendAcrossBreaks(listPresets, { hasFile: true }), content);
  if (!duplicate) return true;
  const label = presetDisplayLabel(duplicate);
  const isWanted = await askPerson({
    title: "Save another copy anyway?",
    text: `The same content already appears in your preset library as "${label}".`,
    confirmLabel: "Save another copy",
  });
  if (!isWanted) showToast(`Same content is already saved as "${label}" in the preset library.`);
  return isWanted;
}

async function storePreset(
  profileId: string,
  { tag, ...fields }: Pick<PresetResume, "kind" | "tag" | "resumeJson">,
  { data, ...document }: DocumentFile,
): Promise<void> {
  const preset = { ...fields, id: createId(), tag: firstText(tag, "General"), uploadedAt: outside.now() };
  const body = { ...document, base64: bytesToBase64(data), preset };
  const answer = await sendAcrossBreaks(
    () => askWorkspace("PUT /api/profiles/:profileId/presets", { profileId, body }),
    { hasFile: true },
  );
  const stored = presetResumeFromServer(answer.preset ?? preset);
  // This device keeps its copy, so that it need not come back over the line.
  const download = async () => ({ ...document, arrayBuffer: new Uint8Array(data).buffer });
  await warmPresetFileCache({ ...presetFileAccess(), download }, [{ profileId, preset: stored }]);
  takePresets(profileId, [stored]);
  // The preset is stored and in the list, whatever becomes of this.
  await fetchAndMergeRemotePresets([profileId]).catch(() => {});
}

/** By the name that the PDF reader gives it. */
const UNREADABLE_PDF: Readonly<Record<string, string>> = {
  PasswordException: "This PDF asks for a password. Upload a copy without one.",
  InvalidPDFException: "This PDF is damaged. Save it anew, and upload that copy.",
};

export async function uploadPresetResume(profileId: string, file: File, tag: string): Promise<void> {
  patchStore(presetWork, { presetUploadBusyProfileId: profileId });
  try {
    const profile = profileToAddTo(profileId, "upload");
    if (!/\.pdf$/i.test(file.name) && file.type !== "application/pdf") {
      throw new Error("Only PDF files are supported for preset resumes.");
    }
    const bytes = await file.arrayBuffer();
    const resumeJson = await readResumePdf(bytes).catch((error: Error) => {
      const reason = UNREADABLE_PDF[error.name];
      throw reason ? new Error(reason) : error;
    });
    if (!resumeJson) throw new Error("This PDF did not contain readable text.");
    if (!(await confirmDuplicatePresetSave(profileId, resumeJson))) return;
    const document = { fileName: file.name, mimeType: "application/pdf", data: new Uint8Array(bytes) };
    await storePreset(profileId, { kind: "uploaded_pdf", tag, resumeJson }, document);
    showToast(`Uploaded preset PDF for ${isolated(profile.name)}.`, "success");
  } catch (error) {
    showFailure(error, "Failed to upload preset PDF.");
  } finally {
    patchStore(presetWork, { presetUploadBusyProfileId: null });
  }
}

/** `fileBase` names the preset's PDF: the job that the resume was written for. */
export async function saveGeneratedResumeAsPreset(
  profileId: string,
  result: ApplicationResult,
  tag: string,
  { fileBase }: { fileBase?: string },
): Promise<void> {
  patchStore(presetWork, { presetLibrarySaveBusyProfileId: profileId });
  try {
    const profile = profileToAddTo(profileId, "save");
    if (!resumeHasContent(result)) throw new Error("Resume content is not available to save as a preset.");
    const style = styleOf(exportSettings.get(), profile, result);
    // What is hidden now was never meant to go out, whoever sends the preset and whatever they show.
    const resumeJson = blankResumeSections(forAnyJob(result.resumeJson), style.hiddenSections);
    if (!(await confirmDuplicatePresetSave(profileId, resumeJson))) return;
    const base = firstText(fileBase, profile.fullName, profile.name, "resume");
    const { renderResumePdf } = await import("../../rendering");
    const pdf = await renderResumePdf(
      { resumeJson },
      base,
      style.selectedExportPreset,
      [],
      style.styleOverrides,
    );
    await storePreset(
      profileId,
      { kind: "kestrova_json", tag, resumeJson },
      {
        fileName: `${safeFileStem(base, "resume")}.pdf`,
        mimeType: "application/pdf",
        data: new Uint8Array(await pdf.arrayBuffer()),
      },
    );
    showToast(`Saved to ${isolated(profile.name)} preset library.`, "success");
  } catch (error) {
    showFailure(error, "Failed to save preset resume.");
  } finally {
    patchStore(presetWork, { presetLibrarySaveBusyProfileId: null });
  }
}

export async function removePresetResume(profileId: string, presetId: string): Promise<void> {
  const profile = findProfile(profileId);
  if (!profile) return;
  try {
    if (!canRemoveProfilePresets(profile, clientId.get())) {
      throw new Error("Only the profile owner can remove presets from this library.");
    }
    await askWorkspace("DELETE /api/profiles/:profileId/presets/:presetId", { profileId, presetId });
    dropPreset(profileId, presetId);
    showToast(`Removed preset PDF from ${isolated(profile.name)}.`, "success");
  } catch (error) {
    showFailure(error, "Failed to remove preset PDF.");
  }
}
