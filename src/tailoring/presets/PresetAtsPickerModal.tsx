/*
 * Shows a dialog with a list of scored presets on one side and the PDF of one of them on the
 * other. The scores, the loading of PDFs and the applying of a choice come from the caller; the
 * only state kept here is the id of the row last clicked. Clicking a row changes the preview
 * alone, while its Select button hands the preset's id to the caller. While `selecting` is set,
 * the dialog can be neither closed nor used to select again, though other presets can still be
 * previewed.
 */
import { FileText, Tag, X } from "lucide-react";
import { useId, useState } from "react";
import { Button, Clipped, classNames, IconButton, ModalDialog, PdfPreviewFrame, Spinner } from "#kit";
import { counted } from "#lib/counted";
import { labelWithPerson } from "#lib/profiles/names";
import type { ResumeProfile } from "#lib/records/profiles";
import { presetContentCacheKey } from "#lib/resume/presets";
import { PresetAtsScoreRing } from "../score/AtsScoreRing";
import type { PresetMatch } from "./ranking";

interface PresetAtsPickerModalProps {
  rowTitle: string;
  profile: ResumeProfile;
  /** The best first; null while they are being scored. */
  candidates: readonly PresetMatch[] | null;
  /**
   * Only picks the text for an empty list: a missing description or a profile without presets.
   */
  hasDescription: boolean;
  /**
   * The caller is applying a choice. It holds back closing and further choices until that is over.
   */
  selecting: boolean;
  onClose(): void;
  onSelect(presetId: string): void;
  /**
   * Called through the preview frame for the preset on show, whose cache key is made of the
   * profile's and the preset's id.
   */
  loadPresetPdf(presetId: string): Promise<Blob | null>;
}

/** A profile's presets as they would score on one job, each to look at and to take. */
export function PresetAtsPickerModal({
  rowTitle,
  profile,
  candidates,
  hasDescription,
  selecting,
  onClose,
  onSelect,
  loadPresetPdf,
}: PresetAtsPickerModalProps) {
  const titleId = useId();
  // Holds an id and not the preset, so the choice outlives a new list of candidates.
  const [previewedId, setPreviewedId] = useState("");
  // Worked out at each render: the clicked preset while it is listed, else the first, which is the
  // best. So a preview is there as soon as scores arrive, and nothing is previewed while the list
  // is null or empty.
  const previewed = (candidates?.find(({ preset }) => preset.id === previewedId) ?? candidates?.[0])?.preset;
  // Parts without a value are dropped when joined. The count gives undefined for null and 0 for an
  // empty list, so neither leaves a stray separator.
  const subtitle = [
    labelWithPerson(profile) || "Profile",
    rowTitle,
    candidates?.length && counted(candidates.length, "preset"),
  ];

  // `open` is constant, so the caller shows and hides the dialog by rendering it or not. The list
  // has three states without rows: null is still loading, and an empty one is explained by
  // `hasDescription`. The status element in the footer stays in place while its content changes,
  // so that screen readers can announce it.
  return (
    <ModalDialog
      open
      onClose={selecting ? undefined : onClose}
      ariaLabelledBy={titleId}
      zIndexClass="z-[125]"
      className="flex h-[min(82vh,720px)] w-256 flex-col overflow-hidden"
    >
      <header className="flex items-start gap-3 px-6 pt-5 pb-4">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="font-semibold font-title text-[18px] leading-tight">
            Suggested preset resumes by ATS
          </h2>
          <Clipped className="mt-1.5 text-muted">{subtitle.filter(Boolean).join(" • ")}</Clipped>
        </div>
        <IconButton
          label="Close preset picker"
          icon={<X />}
          size="s"
          disabled={selecting}
          onClick={onClose}
        />
      </header>
      <div className="flex min-h-0 flex-1 border-line border-y max-md:flex-col">
        <div className="flex shrink-0 flex-col gap-2 overflow-y-auto p-3 max-md:max-h-52 md:w-80">
          {candidates?.map((candidate) => (
            <PresetCandidateRow
              key={candidate.preset.id}
              candidate={candidate}
              selecting={selecting}
              active={candidate.preset === previewed}
              onSelect={onSelect}
              onPreview={setPreviewedId}
            />
          ))}
          {!candidates?.length && (
            <p className="m-auto flex flex-col items-center gap-2 px-4 text-center text-muted">
              {!candidates && <Spinner />}
              {!candidates
                ? "Loading ATS scores..."
                : hasDescription
                  ? "This profile has no uploaded preset PDFs."
                  : "Add the job's description first: presets are ranked by it."}
            </p>
          )}
        </div>
        <div className="flex min-h-0 min-w-0 flex-1 flex-col bg-window">
          {previewed ? (
            <PdfPreviewFrame
              fileName={previewed.fileName}
              cacheKey={presetContentCacheKey(profile.id, previewed.id)}
              loadPdf={() => loadPresetPdf(previewed.id)}
            />
          ) : (
            <p className="m-auto text-muted">Select a preset to preview</p>
          )}
        </div>
      </div>
      <footer className="flex items-center justify-between gap-4 px-6 py-3 text-muted text-xs">
        Hover ATS ring for breakdown. Click a row to preview. Select to apply.
        <span role="status" className="flex items-center gap-2">
          {selecting && <Spinner />}
          {selecting && "Applying..."}
        </span>
      </footer>
    </ModalDialog>
  );
}

interface PresetCandidateRowProps {
  candidate: PresetMatch;
  selecting: boolean;
  /**
   * This preset is the one on show, which does not mean that it was applied.
   */
  active: boolean;
  onSelect(presetId: string): void;
  onPreview(presetId: string): void;
}

function PresetCandidateRow({ candidate, selecting, active, onSelect, onPreview }: PresetCandidateRowProps) {
  const { id, fileName, tag } = candidate.preset;
  // The button with the file name has no handler of its own. Its click, also one made with Enter
  // or Space, bubbles up to the outer element, which sets the preview; stopping it there would
  // leave the keyboard without a way to preview.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has the button with the preset's name
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div
      onClick={() => onPreview(id)}
      className={classNames(
        "flex cursor-pointer items-center gap-2.5 rounded-m border p-2.5 transition-colors",
        active ? "border-accent bg-accent-soft" : "border-line hover:border-accent",
      )}
    >
      <PresetAtsScoreRing score={candidate.score} breakdown={candidate.breakdown} />
      <button
        type="button"
        aria-label={`Preview ${fileName}`}
        aria-pressed={active}
        className="min-w-0 flex-1 rounded-s text-left [&_svg]:size-3.5!"
      >
        <span className="flex items-center gap-1.5 font-[550]">
          <FileText className="text-muted" />
          <Clipped>{fileName}</Clipped>
        </span>
        <span className="flex items-center gap-1.5 text-muted text-xs">
          <Tag />
          <Clipped>{tag.trim() || "Preset"}</Clipped>
        </span>
      </button>
      <Button
        size="s"
        kind={active ? "primary" : "plain"}
        aria-label={`Select ${fileName}`}
        disabled={selecting}
        onClick={(press) => {
          // Without this the click would also reach the row and change the preview along with the
          // choice.
          press.stopPropagation();
          onSelect(id);
        }}
      >
        Select
      </Button>
    </div>
  );
}
