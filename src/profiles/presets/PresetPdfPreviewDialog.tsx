/*
 * Shows one preset PDF in a modal dialog, loading it through the presets store from the profiles
 * context.
 */
import { useId } from "react";
import { Clipped, ModalDialog, ModalHeader, PdfPreviewFrame } from "#kit";
import type { PresetResume } from "#lib/records/profiles";
import { presetContentCacheKey } from "#lib/resume/presets";
import { useProfiles } from "../context";

interface PresetPdfPreviewDialogProps {
  profileId: string;
  preset: PresetResume;
  onClose(): void;
}

/**
 * The dialog is open as long as it is mounted, so the parent closes it by no longer rendering it
 * when onClose is called.
 */
export function PresetPdfPreviewDialog({ profileId, preset, onClose }: PresetPdfPreviewDialogProps) {
  const { presets } = useProfiles();
  const titleId = useId();
  // An empty tag is filtered out together with its dot: "cv.pdf" tagged "backend" reads "cv.pdf •
  // backend", and untagged just "cv.pdf".
  return (
    <ModalDialog
      open
      onClose={onClose}
      ariaLabelledBy={titleId}
      className="flex h-[calc(100vh-var(--title-bar)-48px)] w-220 flex-col overflow-hidden"
    >
      <ModalHeader
        titleId={titleId}
        title="Preset PDF preview"
        onClose={onClose}
        closeLabel="Close preset preview"
      >
        <Clipped>{[preset.fileName, preset.tag].filter(Boolean).join(" • ")}</Clipped>
      </ModalHeader>
      <PdfPreviewFrame
        fileName={preset.fileName}
        cacheKey={presetContentCacheKey(profileId, preset.id)}
        loadPdf={() => presets.loadPresetPdf(profileId, preset.id)}
      />
    </ModalDialog>
  );
}
