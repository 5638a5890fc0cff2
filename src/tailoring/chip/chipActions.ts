/** What a chip does with its resume and letter. Nothing here throws: what came of it is told. */

import type { DownloadReply } from "#bridge";
import { desktopBridge } from "#client/backend/environment";
import { publishToast, type ToastVariant } from "#client/ui/toastBus";
import { userFacingError } from "#lib/backend/errors";
import type { Edits } from "#lib/mergeEdits";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { resumeHasContent } from "#lib/resume/content";
import { cleanResumeTextList } from "#lib/resume/text";
import type { ChipInputs } from "../tailoringInputs";
import type { ChipView } from "./chipView";

/**
 * Follows what chipActions returns, so an action added to or removed from the returned object
 * changes this type with it.
 */
export type ChipActions = ReturnType<typeof chipActions>;

const report = (message: string, variant: ToastVariant = "info") => publishToast({ message, variant });

/**
 * Returns null so that it can stand directly in a catch: the failed step then yields null, as one
 * that found nothing does. When userFacingError gives no text the failure is passed over without a
 * toast.
 */
function reportFailure(lead: string, error: unknown): null {
  const reason = userFacingError(error, "Unknown error");
  if (reason) report(`${lead}: ${reason}`, "error");
  return null;
}

/** Where the download lies. */
function pathOf(reply: DownloadReply | undefined): string {
  // The bridge methods are called with `?.`, so an undefined reply means that the method is
  // missing. Throwing sends both cases to the caller's own failure toast.
  if (!reply?.ok) throw new Error(reply ? reply.error : "it needs the desktop application");
  return reply.filePath ?? "";
}

/**
 * Counts the paragraphs left after cleaning, so a letter that cleans down to nothing is treated as
 * no letter.
 */
export function hasCoverLetter(content: ResumeContent | undefined): boolean {
  return cleanResumeTextList(content?.coverLetter?.paragraphs).length > 0;
}

/**
 * Imported on demand, so the renderers are loaded when a letter is first rendered or copied; later
 * calls get the same module.
 */
const letterRenderers = () => import("../../rendering/coverLetter/render");

/** Two people of one name have a folder each. */
function folderNameOf({ profile, profileName }: ChipView, profiles: readonly ResumeProfile[]): string {
  const isNamesake = ({ id, fullName }: ResumeProfile) =>
    id !== profile.id && fullName.trim() === profileName;
  // With two profiles of the full name "Ann Lee", the one labelled "Backend" gets "Ann Lee
  // (Backend)". A label that is empty or equals the name tells nothing apart, so the plain name is
  // kept.
  const label = profile.name.trim();
  if (!profileName) return "Unknown Profile";
  return label && label !== profileName && profiles.some(isNamesake)
    ? `${profileName} (${label})`
    : profileName;
}

export function chipActions({ workspace, results, files }: ChipInputs, chip: ChipView) {
  const ids = [chip.row.id, chip.profile.id] as const;
  // Worked out once, when the actions are made; profiles changed later do not alter the folder of
  // these actions.
  const folderName = folderNameOf(chip, workspace.get().profiles);

  /** `missing` is said where there is no content to be had. */
  async function loadContent(missing?: string): Promise<ResumeContent | null> {
    try {
      // The result at hand may lack its content, and only then is the full one loaded.
      const result = resumeHasContent(chip.result) ? chip.result : await results.loadFullResult(...ids);
      if (result && resumeHasContent(result)) return result.resumeJson;
      if (missing) report(missing);
      return null;
    } catch (error) {
      return reportFailure("Result hydrate failed", error);
    }
  }

  // Runs `use` only with a letter that has text, and toasts the sentence it resolves to. `use` may
  // therefore throw freely: the rejection is told under `failure`.
  async function withLetter(
    failure: string,
    use: (content: ResumeContent) => Promise<string>,
  ): Promise<void> {
    const content = await loadContent("Cover letter is empty");
    if (!content) return;
    // Checked apart from loadContent, since a resume can have content and still no letter.
    if (!hasCoverLetter(content)) return report("Cover letter is empty");
    await use(content).then(
      (done) => report(done, "success"),
      (error) => reportFailure(failure, error),
    );
  }

  // Any format but "pdf" is rendered as DOCX. For downloadCoverLetter, withLetter reports a
  // rejection from here.
  async function renderLetter(content: ResumeContent): Promise<Blob> {
    const { renderCoverLetterPdf, renderCoverLetterDocx } = await letterRenderers();
    const render = chip.format === "pdf" ? renderCoverLetterPdf : renderCoverLetterDocx;
    return render(content, chip.profileName || "cover-letter", chip.layout);
  }

  async function readExportFile(): Promise<Blob | null> {
    const path = await files
      .ensureExportFile(...ids)
      .catch((error) => reportFailure("Export file could not be prepared", error));
    // Null covers both a failure, already reported by the catch, and a file that is simply not
    // there, which is not told.
    if (!path) return null;
    // Without readFile the `?.` skips the catch as well, and `bytes` is undefined rather than an
    // error.
    const bytes = await desktopBridge()
      .readFile?.(path)
      .catch((error) => reportFailure("Preview unavailable", error));
    return bytes ? new Blob([new Uint8Array(bytes)]) : null;
  }

  return {
    loadContent,
    renderLetter,

    /** The very file that would be sent; where that can't be had, what it would be made of. */
    async loadResumePreview(): Promise<Blob | null> {
      // Both ways of failing in readExportFile end in null, which is what lets `??` go on to the
      // fetched document. The person may thus see a toast about the file and still get a preview.
      return (
        (await readExportFile()) ??
        files.fetchPreviewDocument(...ids).catch((error) => reportFailure("Preview download failed", error))
      );
    },

    async downloadResume(): Promise<void> {
      try {
        const path = await files.ensureExportFile(...ids);
        // Here a missing path must be told, because the person asked for the file; readExportFile
        // has a fallback and stays quiet.
        if (!path) throw new Error("file data not available");
        const reply = await desktopBridge().downloadFromPath?.(path, folderName, chip.cleanFileName);
        report(`Resume downloaded: ${pathOf(reply)}`, "success");
      } catch (error) {
        reportFailure("Download failed", error);
      }
    },

    downloadCoverLetter: () =>
      withLetter("Cover letter download failed", async (content) => {
        const bytes = await (await renderLetter(content)).arrayBuffer();
        const reply = await desktopBridge().downloadToProfileFolder?.(bytes, folderName, chip.letterFileName);
        return `Cover letter downloaded: ${pathOf(reply)}`;
      }),

    copyCoverLetter: () =>
      withLetter("Copy failed", async (content) => {
        const { writeClipboardText } = desktopBridge();
        // Tested before the renderers are loaded, so no work is done for text that could not be
        // copied.
        if (!writeClipboardText) throw new Error("clipboard bridge unavailable");
        await writeClipboardText((await letterRenderers()).coverLetterTextFor(content, chip.layout));
        return "Cover letter copied to clipboard";
      }),

    /** Answers whether they were saved. */
    async saveEdits(edits: Edits<ResumeContent>, generatedAt: number | undefined): Promise<boolean> {
      try {
        await results.saveEditedChipResume(...ids, edits, generatedAt);
        report("Chip edits saved", "success");
        return true;
      } catch (error) {
        reportFailure("Chip edits could not be saved", error);
        return false;
      }
    },
  };
}
